import type { ExternalToast, toast as sonnerToast } from 'sonner'

type Say = (message: string, options?: ExternalToast) => void

let showNotices: (toast: typeof sonnerToast) => void
const notices = new Promise<typeof sonnerToast>((show) => (showNotices = show))

/** Called once the component that shows toasts has been loaded. */
export const startToasts = (toast: typeof sonnerToast): void => showNotices(toast)

/**
 * An option for toasts that tell a signed-out user something. After a sign-out, the login page shows no other toasts,
 * because they could only be late responses for the previous user.
 */
export const FOR_SIGNED_OUT = { toasterId: 'signed-out' }

const whenShown = (say: (toast: typeof sonnerToast) => unknown): void => void notices.then(say)

/**
 * Toasts for code of the first bundle, which can run before sonner is loaded. They are shown when sonner is ready. Code
 * that loads later uses sonner's own `toast`.
 */
export const earlyToast = {
  message: ((...notice) => whenShown((toast) => toast.message(...notice))) as Say,
  info: ((...notice) => whenShown((toast) => toast.info(...notice))) as Say,
  success: ((...notice) => whenShown((toast) => toast.success(...notice))) as Say,
  warning: ((...notice) => whenShown((toast) => toast.warning(...notice))) as Say,
  loading: ((...notice) => whenShown((toast) => toast.loading(...notice))) as Say,
  error: ((...notice) => whenShown((toast) => toast.error(...notice))) as Say,
  dismiss: (id: string): void => whenShown((toast) => toast.dismiss(id)),
}
