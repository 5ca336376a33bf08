/** A task has begun, ended or gone on, here in this window: the count of the work under way is read again at once. */
const CHANGED = 'velmorine:background-work-changed'

export const notifyBackgroundWorkChanged = (): boolean => window.dispatchEvent(new Event(CHANGED))

export function subscribeBackgroundWorkChanged(listener: () => void): () => void {
  window.addEventListener(CHANGED, listener)
  return () => window.removeEventListener(CHANGED, listener)
}
