import type { ReactNode } from 'react'
import { Sheet, SheetContent } from '@/ui/overlays/Sheet'
import { SheetHandle } from '@/ui/overlays/SheetHandle'

interface MemorySheetProps {
  /** While it is being saved: a refused memory needs its text again. */
  isBusy?: boolean
  onClose: () => void
  children: ReactNode
}

/** From below; on wide windows a panel at the right, without a handle to pull it by. */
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

/** On the first button a space would close the sheet. At a desk one writes at once; on a phone no keyboard jumps up. */
function focusText(event: Event): void {
  event.preventDefault()
  const panel = event.currentTarget as HTMLElement
  const isDrawer = panel.dataset.sheetPresentation === 'drawer'
  const text = isDrawer ? panel.querySelector<HTMLElement>('[contenteditable=true]') : null
  ;(text ?? panel).focus({ preventScroll: true })
}
