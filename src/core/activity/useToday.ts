import { useSyncExternalStore } from 'react'
import { toLocalDateKey } from '@/core/text/dateTexts'

const listeners = new Set<() => void>()
let timer: ReturnType<typeof setInterval> | undefined

const notifyAll = () => listeners.forEach((onChange) => onChange())

/** All components share one timer. */
function subscribe(onChange: () => void): () => void {
  listeners.add(onChange)
  if (listeners.size === 1) {
    timer = setInterval(notifyAll, 15_000)
    document.addEventListener('visibilitychange', notifyAll)
  }
  return () => {
    listeners.delete(onChange)
    if (listeners.size) return
    clearInterval(timer)
    document.removeEventListener('visibilitychange', notifyAll)
  }
}

/**
 * Today's date, which changes at midnight on an open screen. Don't call `toLocalDateKey()` while rendering: the React
 * Compiler caches its first result.
 */
export const useToday = (): string => useSyncExternalStore(subscribe, () => toLocalDateKey())
