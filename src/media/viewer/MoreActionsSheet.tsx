import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import type { ImageViewerAction } from './useMoreActions'
import { VIEWER_SHEET_PROPS } from './viewerSheetProps'

interface MoreActionsSheetProps {
  open: boolean
  onClose: () => void
  actions: readonly ImageViewerAction[]
}

/** The picture's actions on phones, where the action bar has no room for them. */
export const MoreActionsSheet = ({ open, onClose, actions }: MoreActionsSheetProps) => (
  <BottomSheet {...VIEWER_SHEET_PROPS} open={open} onClose={onClose} ariaLabel="更多操作">
    <div className="-mx-2 -mt-2 grid">
      {actions.map(({ key, label, ariaLabel, icon: Icon, disabled, onSelect }) => (
        <button
          key={key}
          type="button"
          aria-label={ariaLabel}
          disabled={disabled}
          onClick={() => {
            // This sheet closes first, because the action may open another one.
            onClose()
            onSelect()
          }}
          className="ui-control flex min-h-row items-center gap-3 rounded-control px-2 text-left hover:bg-fill disabled:text-muted-foreground"
        >
          <Icon size={20} aria-hidden />
          {label}
        </button>
      ))}
    </div>
    <Button variant="secondary" size="lg" className="mt-2 w-full" onClick={onClose}>
      取消
    </Button>
  </BottomSheet>
)
