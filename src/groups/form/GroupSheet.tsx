import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { Sheet, SheetContent, SheetTitle } from '@/ui/overlays/Sheet'
import { SheetHandle } from '@/ui/overlays/SheetHandle'
import { useSheetPresentation } from '@/ui/overlays/sheetPresentation'

interface GroupSheetProps {
  onClose: () => void
  title: string
  subtitle?: string
  /** Buttons that stay while the rest scrolls. */
  footer?: ReactNode
  children: ReactNode
}

/** A sheet of the groups, open as long as it is drawn. */
export function GroupSheet({ onClose, title, subtitle, footer, children }: GroupSheetProps) {
  const isDrawer = useSheetPresentation() === 'drawer'
  return (
    <Sheet open onOpenChange={onClose}>
      <SheetContent
        side="bottom"
        showCloseButton={false}
        aria-describedby={undefined}
        // On the first field it would bring up a phone's keyboard.
        onOpenAutoFocus={(event) => {
          event.preventDefault()
          ;(event.currentTarget as HTMLElement).focus({ preventScroll: true })
        }}
        className={cn('gap-0 pb-[max(var(--safe-area-bottom),1rem)]', !isDrawer && 'max-h-[90dvh]')}
      >
        {!isDrawer && <SheetHandle />}
        <header className="shrink-0 px-5 pt-3 pb-3">
          <SheetTitle>{title}</SheetTitle>
          {subtitle && <p className="text-xs text-muted-foreground">{subtitle}</p>}
        </header>
        <div className="flex min-h-0 grow flex-col gap-4 overflow-y-auto px-5 pb-1">{children}</div>
        {footer && <footer className="flex shrink-0 gap-3 px-5 pt-3">{footer}</footer>}
      </SheetContent>
    </Sheet>
  )
}
