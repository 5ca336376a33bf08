/** A task has begun, ended or gone on, here in this window: whoever counts the work under way asks again at once. */
const CHANGED = 'velmorine:background-work-changed'

export const notifyBackgroundWorkChanged = (): boolean => window.dispatchEvent(new Event(CHANGED))

export function subscribeBackgroundWorkChanged(listener: () => void): () => void {
  window.addEventListener(CHANGED, listener)
  return () => window.removeEventListener(CHANGED, listener)
}
