import type { ReactNode } from 'react'
import { Sheet, SheetContent } from '@/ui/overlays/Sheet'
import { SheetHandle } from '@/ui/overlays/SheetHandle'

interface MemorySheetProps {
  /** The sheet can't be closed while a memory is being saved: if that fails, its text is still needed. */
  isBusy?: boolean
  onClose: () => void
  children: ReactNode
}

/** A sheet from below. On wide windows it is a panel on the right, without a drag handle. */
export const MemorySheet = ({ isBusy = false, onClose, children }: MemorySheetProps) => (
  <Sheet open onOpenChange={() => isBusy || onClose()}>
    <SheetContent
      side="bottom"
      showCloseButton={false}
      aria-describedby={undefined}
      onOpenAutoFocus={focusText}
      className="group/memory gap-0 data-[sheet-presentation=bottom]:max-h-[85dvh] data-[sheet-presentation=bottom]:pb-[max(var(--safe-area-bottom),.5rem)]"
    >
      <div className="flex shrink-0 group-data-[sheet-presentation=drawer]/memory:h-2 group-data-[sheet-presentation=drawer]/memory:*:hidden">
        <SheetHandle />
      </div>
      {children}
    </SheetContent>
  </Sheet>
)

/**
 * Focuses the text on wide windows, and the sheet itself on phones, so that no keyboard opens. By default the first
 * button would get the focus, and a typed space would close the sheet.
 */
function focusText(event: Event): void {
  event.preventDefault()
  const panel = event.currentTarget as HTMLElement
  const isDrawer = panel.dataset.sheetPresentation === 'drawer'
  const text = isDrawer ? panel.querySelector<HTMLElement>('[contenteditable=true]') : null
  ;(text ?? panel).focus({ preventScroll: true })
}
