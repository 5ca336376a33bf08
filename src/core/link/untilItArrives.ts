import { whenServerReturns } from './whenServerReturns'

const FIRST_PAUSE_MS = 1_500
const LONGEST_PAUSE_MS = 60_000

/**
 * Asks until it succeeds: after pauses that grow, and at once when the server, the link or the user returns. Nothing but
 * the missing answer tells of a link that was gone for seconds. Gives back how to stop.
 */
export function untilItArrives(ask: () => Promise<unknown>): () => void {
  let pause = FIRST_PAUSE_MS
  let timer: ReturnType<typeof setTimeout> | undefined
  let isAsking = false
  let isOver = false

  const askNow = async () => {
    if (isAsking || isOver) return
    isAsking = true
    clearTimeout(timer)
    try {
      await ask()
      stop()
    } catch {
      if (!isOver) wait()
    } finally {
      isAsking = false
    }
  }
  const wait = () => {
    timer = setTimeout(() => void askNow(), pause)
    pause = Math.min(pause * 2, LONGEST_PAUSE_MS)
  }
  const askIfShown = () => {
    if (!document.hidden) void askNow()
  }
  const stopWatching = whenServerReturns(() => void askNow())
  const stop = () => {
    isOver = true
    clearTimeout(timer)
    stopWatching()
    window.removeEventListener('online', askNow)
    document.removeEventListener('visibilitychange', askIfShown)
  }
  window.addEventListener('online', askNow)
  document.addEventListener('visibilitychange', askIfShown)
  void askNow()
  return stop
}
