import { earlyToast } from './earlyToast'

const ID = 'reload'

/**
 * Tells the user that the app has to be reloaded. It doesn't reload by itself, because the user may be writing
 * something. Returns a function that removes the message.
 */
export function offerReload(message = '应用已更新，请刷新'): () => void {
  earlyToast.info(message, {
    id: ID,
    duration: Infinity,
    closeButton: true,
    action: { label: '刷新', onClick: () => window.location.reload() },
  })
  return () => earlyToast.dismiss(ID)
}
