import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Sheet, SheetClose, SheetContent, SheetDescription, SheetTitle } from '@/ui/overlays/Sheet'
import { SheetHandle } from '@/ui/overlays/SheetHandle'

export interface SettingsSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  title: string
  description?: string
  /** Use `z-picker` for a sheet above another sheet. */
  layerClassName?: string
  children: ReactNode
}

/** A sheet with settings that take effect at once. So it has no save button, only "完成". */
export const SettingsSheet = ({
  title,
  description,
  // `ScheduledTasksSheet` opens some of these sheets. In the usual layer of a `Sheet`, they would be hidden behind it.
  layerClassName = 'z-sheet',
  children,
  ...rest
}: SettingsSheetProps) => (
  <Sheet {...rest}>
    <SheetContent
      side="bottom"
      showCloseButton={false}
      overlayClassName={layerClassName}
      className={cn(
        'group/settings gap-0 data-[sheet-presentation=bottom]:max-h-[85dvh] data-[sheet-presentation=bottom]:pb-safe-bottom',
        layerClassName,
      )}
      {...(!description && { 'aria-describedby': undefined })}
    >
      <SheetHandle />
      <header className="flex shrink-0 items-center justify-between gap-2 py-1 pr-2 pl-5 group-data-[sheet-presentation=drawer]/settings:pt-3.5">
        <SheetTitle className="min-w-0 truncate">{title}</SheetTitle>
        <SheetClose asChild>
          <Button variant="link">完成</Button>
        </SheetClose>
      </header>
      {description && <SheetDescription className="shrink-0 px-5 pb-2 text-xs">{description}</SheetDescription>}
      <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-4 pt-1 pb-5">{children}</div>
    </SheetContent>
  </Sheet>
)
