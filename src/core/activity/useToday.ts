import { useSyncExternalStore } from 'react'
import { toLocalDateKey } from '@/core/text/dateTexts'

const screens = new Set<() => void>()
let timer: ReturnType<typeof setInterval> | undefined

const lookAgain = () => screens.forEach((onChange) => onChange())

/** All components share one timer. */
function subscribe(onChange: () => void): () => void {
  screens.add(onChange)
  if (screens.size === 1) {
    timer = setInterval(lookAgain, 15_000)
    document.addEventListener('visibilitychange', lookAgain)
  }
  return () => {
    screens.delete(onChange)
    if (screens.size) return
    clearInterval(timer)
    document.removeEventListener('visibilitychange', lookAgain)
  }
}

/**
 * Today's date, which changes at midnight on an open screen. Don't call `toLocalDateKey()` while rendering: the React
 * Compiler caches its first result.
 */
export const useToday = (): string => useSyncExternalStore(subscribe, () => toLocalDateKey())
