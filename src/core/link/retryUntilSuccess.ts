import { whenServerReturns } from './whenServerReturns'

const FIRST_DELAY_MS = 1_500
const MAX_DELAY_MS = 60_000

/**
 * Calls `ask` until it succeeds: with growing delays, and at once when the server, the connection or the user is back.
 * Waiting only for these events isn't enough: a connection that was lost for a few seconds may cause none. Returns a
 * function that stops the calls.
 */
export function retryUntilSuccess(ask: () => Promise<unknown>): () => void {
  let delay = FIRST_DELAY_MS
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
    timer = setTimeout(() => void askNow(), delay)
    delay = Math.min(delay * 2, MAX_DELAY_MS)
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
