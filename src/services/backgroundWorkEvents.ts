/** Fired when a task was started, resumed or ended in this window: the number of running tasks is then read again. */
const CHANGED = 'velmorine:background-work-changed'

export const notifyBackgroundWorkChanged = (): boolean => window.dispatchEvent(new Event(CHANGED))

export function subscribeBackgroundWorkChanged(listener: () => void): () => void {
  window.addEventListener(CHANGED, listener)
  return () => window.removeEventListener(CHANGED, listener)
}
