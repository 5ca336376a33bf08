import { X } from 'lucide-react'
import { Dialog } from 'radix-ui'
import { cn } from '../cn'
import { TOUCH_AREA } from '../form/touchArea'

/** The close button in the corner of dialogs and sheets. */
export const OverlayCloseButton = () => (
  <Dialog.Close
    className={cn(
      'ui-control rounded-inner text-muted-foreground hover:text-foreground',
      TOUCH_AREA,
      'absolute top-4 right-4',
    )}
  >
    <X size={16} aria-hidden />
    <span className="sr-only">关闭</span>
  </Dialog.Close>
)
