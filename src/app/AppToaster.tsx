import { CircleCheck, CircleX, Info, LoaderCircle, TriangleAlert } from 'lucide-react'
import { useEffect } from 'react'
import { toast, Toaster } from 'sonner'
import { useLocation } from 'wouter'
import { useAuth } from '@/auth/useAuth'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { FOR_SIGNED_OUT, startToasts } from '@/ui/overlays/earlyToast'

/** Short notices at the top of the window, below the header. */
export function AppToaster() {
  // Shows the notices that were created before the `Toaster` below was mounted.
  useEffect(() => startToasts(toast), [])
  const { sessionStatus } = useAuth()
  const [path] = useLocation()
  const isSignedOut = path === '/login' && sessionStatus === 'first-run'
  return (
    <Toaster
      id={isSignedOut ? FOR_SIGNED_OUT.toasterId : undefined}
      ref={leaveNoMouse}
      position="top-center"
      customAriaLabel="通知"
      closeButton
      duration={2_500}
      offset={{ top: 'calc(var(--header-height, 64px) + var(--safe-area-top))' }}
      mobileOffset={{ top: 'calc(var(--header-height, 64px) + var(--safe-area-top))' }}
      toastOptions={{
        duration: 2_500,
        closeButtonAriaLabel: '关闭通知',
        unstyled: true,
        classNames: {
          toast:
            'flex w-(--width) items-center gap-2.5 rounded-card px-4 py-3 text-sm shadow-overlay border border-(--surface-overlay-border) bg-popover text-popover-foreground',
          content: 'min-w-0 flex-1',
          title: 'font-medium',
          description: 'max-h-32 overflow-y-auto text-xs text-muted-foreground',
          // The loading spinner is positioned absolutely. Without this size, it would cover the text.
          icon: 'relative size-4.5 shrink-0 [&_svg]:size-4.5',
          actionButton: `${TOUCH_AREA} shrink-0 rounded-lg px-2 py-1 font-semibold text-primary`,
          cancelButton: `${TOUCH_AREA} shrink-0 rounded-lg px-2 py-1 text-muted-foreground`,
          closeButton: `${TOUCH_AREA} order-last shrink-0 text-muted-foreground [&_svg]:size-4`,
        },
      }}
      icons={{
        success: <CircleCheck className="text-success" />,
        info: <Info className="text-info" />,
        warning: <TriangleAlert className="text-warning" />,
        error: <CircleX className="text-destructive" />,
        loading: <LoaderCircle className="animate-spin text-muted-foreground" />,
      }}
      style={{ zIndex: 'var(--z-toast)', fontFamily: 'inherit' }}
    />
  )
}

/**
 * A notice stays open while the mouse is over it. After a tap, browsers simulate a mouse at the same position, so a
 * tapped notice would stay open until the next tap elsewhere. This function cancels the simulation.
 */
function leaveNoMouse(notices: HTMLElement | null): void {
  notices?.addEventListener('touchend', (event) => {
    if (event.cancelable && !(event.target as Element).closest('button')) event.preventDefault()
  })
}
