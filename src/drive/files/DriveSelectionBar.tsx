import { LoaderCircle, X, type LucideIcon } from 'lucide-react'
import { useSyncExternalStore } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Sheet, SheetContent, SheetTitle } from '@/ui/overlays/Sheet'
import { SheetHandle } from '@/ui/overlays/SheetHandle'
import { isDriveDragSelectActive, subscribeToDriveDragSelect } from './dragSelect'

export interface SelectionAction {
  key: string
  icon: LucideIcon
  label: string
  onClick: () => void
  tone?: 'warning' | 'destructive'
  disabled?: boolean
  /** Shows a spinner instead of the icon. */
  isBusy?: boolean
}

interface DriveSelectionBarProps {
  count: number
  allSelected?: boolean
  /** Left out where only one item can be selected. */
  onToggleAll?: () => void
  onCancel: () => void
  actions: readonly SelectionAction[]
}

/**
 * The actions for the selected files, at the bottom of the screen. The list stays usable. Empty space at its end keeps
 * the bar from covering the last files.
 */
export function DriveSelectionBar(props: DriveSelectionBarProps) {
  const { count, allSelected = false, onToggleAll, onCancel, actions } = props
  const { pageActive, segmentActive } = usePageActivity()
  const isDragging = useSyncExternalStore(subscribeToDriveDragSelect, isDriveDragSelectActive)
  if (!count || !pageActive || !segmentActive) return null
  return (
    <>
      <div aria-hidden className="h-[calc(7.5rem+var(--safe-area-bottom))]" />
      <Sheet open={!isDragging} modal={false} onOpenChange={(isOpen) => !isOpen && onCancel()}>
        <SheetContent
          side="bottom"
          presentation="bottom"
          showCloseButton={false}
          aria-describedby={undefined}
          onInteractOutside={(event) => event.preventDefault()}
          className="@container gap-0 px-3 pb-[max(var(--safe-area-bottom),.5rem)] tablet:bottom-5 tablet:max-w-[calc(min(var(--content-max-w),100vw-var(--sidebar-w)-var(--pane-w))-2*var(--gutter))] tablet:rounded-panel tablet:border tablet:pt-1 tablet:pb-3"
        >
          <span className="contents tablet:hidden">
            <SheetHandle />
          </span>
          <SheetTitle className="sr-only">已选项目操作</SheetTitle>
          <div className="flex h-11 items-center gap-1 pl-2 text-sm">
            <span role="status" className="grow">
              已选 <b className="font-semibold tabular-nums">{count}</b> 项
            </span>
            {onToggleAll && (
              <Button variant="ghost" size="sm" className="font-normal" onClick={onToggleAll}>
                {allSelected ? '取消全选' : '全选'}
              </Button>
            )}
            <Button variant="ghost" size="icon-sm" aria-label="取消选择" onClick={onCancel}>
              <X size={18} aria-hidden />
            </Button>
          </div>
          <div className="grid grid-cols-3 gap-1 pt-0.5 pb-1 tablet:auto-cols-fr tablet:grid-flow-col tablet:grid-cols-none tablet:gap-2 tablet:p-0">
            {actions.map(({ key, icon: Icon, label, onClick, tone, disabled, isBusy }) => (
              <button
                key={key}
                type="button"
                disabled={disabled}
                onClick={onClick}
                className={cn(
                  'ui-control flex h-15 flex-col items-center justify-center gap-1 rounded-control text-xs hover:bg-fill tablet:bg-fill tablet:hover:bg-fill-hover tablet:@xl:h-control tablet:@xl:flex-row tablet:@xl:gap-1.5 tablet:@xl:text-sm',
                  tone && { warning: 'text-warning', destructive: 'text-destructive' }[tone],
                )}
              >
                {isBusy ? (
                  <LoaderCircle aria-hidden className="size-5 animate-spin tablet:size-4" />
                ) : (
                  <Icon aria-hidden className="size-5 tablet:size-4" />
                )}
                {label}
              </button>
            ))}
          </div>
        </SheetContent>
      </Sheet>
    </>
  )
}
