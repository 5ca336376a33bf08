import type { LucideIcon } from 'lucide-react'
import { Dialog } from 'radix-ui'
import type { ReactNode } from 'react'
import { useBackInterceptor } from '@/core/navigation/useBackInterceptor'
import { cn } from '@/ui/cn'
import { DialogTitle } from '@/ui/overlays/Dialog'

/** The dialog for all messages about updates, above everything else. Only its own buttons close it. */
export function UpdateOverlay({ children }: { children: ReactNode }) {
  useBackInterceptor(() => true)
  return (
    <Dialog.Root open>
      <Dialog.Portal>
        <Dialog.Overlay className="fade fixed inset-0 z-toast bg-scrim [backdrop-filter:var(--surface-overlay-blur)]" />
        <Dialog.Content
          role="alertdialog"
          aria-describedby={undefined}
          onOpenAutoFocus={focusCard}
          data-surface="overlay"
          className="pop fixed top-1/2 left-1/2 z-toast flex max-h-[calc(100dvh-2rem)] w-[calc(100vw-2rem)] max-w-88 -translate-x-1/2 -translate-y-1/2 flex-col items-center gap-5 overflow-y-auto rounded-panel p-6 text-center outline-none"
        >
          {children}
        </Dialog.Content>
      </Dialog.Portal>
    </Dialog.Root>
  )
}

/**
 * Focuses the card and not a button. The dialog opens unexpectedly, and a key that the user is just typing could press
 * the button.
 */
function focusCard(event: Event): void {
  event.preventDefault()
  ;(event.currentTarget as HTMLElement).focus()
}

interface UpdateHeadingProps {
  icon: LucideIcon
  /** Colour and motion of the icon. */
  iconClassName?: string
  title: string
  children?: ReactNode
}

export const UpdateHeading = ({ icon: Icon, iconClassName, title, children }: UpdateHeadingProps) => (
  <div className="flex flex-col items-center gap-1">
    <span className="mb-2 grid size-12 place-items-center rounded-full bg-fill">
      <Icon size={22} strokeWidth={1.75} aria-hidden className={cn('text-primary', iconClassName)} />
    </span>
    <DialogTitle className="text-balance wrap-anywhere break-keep">{title}</DialogTitle>
    {children}
  </div>
)

export const UpdateButtons = ({ children }: { children: ReactNode }) => (
  <div className="flex w-full gap-2 *:flex-1">{children}</div>
)
