import { earlyToast } from './earlyToast'

const ID = 'reload'

/**
 * Says that the app has to be loaded anew, and leaves the moment to the user: something may be half written. Gives back
 * how to take that back.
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
