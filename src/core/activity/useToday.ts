import { useSyncExternalStore } from 'react'
import { toLocalDateKey } from '@/core/text/dateTexts'

const screens = new Set<() => void>()
let timer: ReturnType<typeof setInterval> | undefined

const lookAgain = () => screens.forEach((onChange) => onChange())

/** One timer for all the days of a calendar. */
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
 * Today's date, also on a screen left open past midnight. Don't call `toLocalDateKey()` while drawing:
 * the React Compiler keeps its first answer.
 */
export const useToday = (): string => useSyncExternalStore(subscribe, () => toLocalDateKey())
