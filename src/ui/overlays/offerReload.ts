import { earlyToast } from './earlyToast'

/** Says that the app has to be loaded anew, and leaves the moment to the user: something may be half written. */
export const offerReload = (message = '应用已更新，刷新后可见'): void =>
  earlyToast.info(message, {
    id: 'reload',
    duration: Infinity,
    closeButton: true,
    action: { label: '刷新', onClick: () => window.location.reload() },
  })
