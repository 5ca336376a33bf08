import type { ReactNode } from 'react'
import { cn } from '../cn'
import { Button } from '../form/Button'
import { TOUCH_AREA } from '../form/touchArea'
import { Sheet, SheetContent, SheetTitle } from '../overlays/Sheet'
import { SheetHandle } from '../overlays/SheetHandle'

interface PickerSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  title: string
  preview: ReactNode
  presets?: ReactNode
  wheels: ReactNode
  allowClear?: boolean
  onClear?: () => void
  /** Called when the user presses the confirm button. All other ways of closing the sheet discard the selection. */
  onConfirm: () => void
  layerClassName?: string
}

/** On a phone in landscape the wheels are beside the preview, because below it they would be out of view. */
const HALF = 'min-w-0 grow basis-full [@media(max-height:480px)]:basis-64'

/** The common sheet of all pickers: preview, presets, wheels and buttons. */
export const PickerSheet = ({
  open,
  onOpenChange,
  title,
  preview,
  presets,
  wheels,
  allowClear = false,
  onClear,
  onConfirm,
  layerClassName = 'z-picker',
}: PickerSheetProps) => (
  <Sheet open={open} onOpenChange={onOpenChange}>
    <SheetContent
      side="bottom"
      showCloseButton={false}
      overlayClassName={layerClassName}
      className={cn(
        'group/picker gap-0 pb-[calc(var(--safe-area-bottom)+1.5rem)] data-[sheet-presentation=bottom]:max-h-[85dvh]',
        layerClassName,
      )}
    >
      <SheetTitle className="sr-only">{title}</SheetTitle>
      <SheetHandle />
      <div className="flex min-h-0 flex-1 flex-wrap content-start overflow-y-auto pt-4 [@media(max-height:480px)]:pt-0">
        <div className={HALF}>
          <div className="px-5 text-center">{preview}</div>
          {presets && (
            <div className="mt-2 flex [scrollbar-width:none] overflow-x-auto py-2 [&::-webkit-scrollbar]:hidden">
              <div className="mx-auto flex justify-center gap-2 px-5 group-data-[sheet-presentation=drawer]/picker:flex-wrap [@media(max-height:480px)]:flex-wrap">
                {presets}
              </div>
            </div>
          )}
        </div>
        <div className={cn('py-3 [@media(max-height:480px)]:py-0', HALF)}>{wheels}</div>
      </div>
      <div className="flex shrink-0 gap-3 px-5 pt-2">
        {allowClear && (
          <Button variant="ghost" onClick={onClear}>
            清除
          </Button>
        )}
        <Button variant="secondary" className="flex-1" onClick={() => onOpenChange(false)}>
          取消
        </Button>
        <Button className="flex-1" onClick={onConfirm}>
          确定
        </Button>
      </div>
    </SheetContent>
  </Sheet>
)

/** The current selection, in large digits. */
export const PickerPreview = ({ label, value, note }: { label: string; value: string; note?: string }) => (
  <>
    <p className="text-xs text-muted-foreground">{label}</p>
    <p className="text-3xl font-semibold text-primary tabular-nums max-[368px]:text-2xl">{value}</p>
    {note && <p className="text-sm text-muted-foreground">{note}</p>}
  </>
)

interface PickerPresetChipProps {
  active: boolean
  onClick: () => void
  children: ReactNode
}

export const PickerPresetChip = ({ active, onClick, children }: PickerPresetChipProps) => (
  <button
    type="button"
    aria-pressed={active}
    onClick={onClick}
    className={cn(
      'ui-control h-control-sm shrink-0 rounded-full border border-transparent px-3.5 text-sm whitespace-nowrap tabular-nums',
      active ? 'border-primary-line bg-primary-soft' : 'bg-fill hover:bg-fill-hover',
      TOUCH_AREA,
    )}
  >
    {children}
  </button>
)
