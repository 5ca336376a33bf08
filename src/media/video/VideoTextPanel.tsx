/*
 * Lays out a bottom sheet as a header above a scrolling body. The sheet's content is a flex column
 * that hides its overflow, and the body takes the height the header leaves. The body needs
 * `min-h-0`, because a flex item otherwise doesn't shrink below its content and the text would be
 * cut off instead of scrolling.
 */
import { ChevronDown } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { VIEWER_SHEET_PROPS } from '../viewer/viewerSheetProps'

interface VideoTextPanelProps {
  open: boolean
  onClose: () => void
  /**
   * Also the accessible name of the sheet, so it has to make sense without the visible header.
   */
  title: string
  /** The number of items, shown beside the title. */
  count?: string
  /**
   * Read out by screen readers in place of the button's short visible text.
   */
  closeLabel: string
  actions?: ReactNode
  children: ReactNode
}

/** A sheet with text to read while the video plays. Its header stays in place while the text scrolls. */
export const VideoTextPanel = ({ open, onClose, title, count, closeLabel, actions, children }: VideoTextPanelProps) => (
  <BottomSheet
    {...VIEWER_SHEET_PROPS}
    open={open}
    onClose={onClose}
    ariaLabel={title}
    maskClassName="bg-transparent"
    className="max-h-[70dvh] data-[sheet-presentation=drawer]:max-h-none"
    contentClassName="flex flex-col overflow-hidden px-0 pt-1 pb-0 in-data-[sheet-presentation=drawer]:pt-3"
  >
    <header className="flex shrink-0 items-center gap-2 pr-2 pb-1 pl-5">
      <h2 className="text-lg font-semibold">{title}</h2>
      {count && <span className="text-xs text-muted-foreground tabular-nums">{count}</span>}
      <span className="flex-1" />
      {actions}
      <Button
        variant="ghost"
        size="sm"
        aria-label={closeLabel}
        onClick={onClose}
        className="font-normal text-muted-foreground"
      >
        收起
        <ChevronDown size={16} aria-hidden />
      </Button>
    </header>
    <div className="min-h-0 flex-1 overflow-y-auto px-5 pb-4 text-sm">{children}</div>
  </BottomSheet>
)
