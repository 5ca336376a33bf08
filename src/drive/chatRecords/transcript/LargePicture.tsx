/*
 * Shows its children in a dialog that is open for as long as it is mounted. `open` is fixed, so
 * `onClose` must make the caller unmount it. The size limits reach only `img` elements that are
 * direct children.
 */
import type { ReactNode } from 'react'
import { Dialog, DialogContent, DialogTitle } from '@/ui/overlays/Dialog'

const NAME = '查看大图'

/** A full-screen picture. A click anywhere closes it. */
export const LargePicture = ({ onClose, children }: { onClose: () => void; children: ReactNode }) => (
  <Dialog open onOpenChange={onClose}>
    <DialogContent
      position="custom"
      showCloseButton={false}
      aria-describedby={undefined}
      onClick={onClose}
      className="inset-0 w-auto max-w-none place-items-center rounded-none border-0 bg-black p-0 sm:max-w-none *:[img]:max-h-dvh *:[img]:max-w-full *:[img]:object-contain"
    >
      <DialogTitle className="sr-only">{NAME}</DialogTitle>
      {children}
    </DialogContent>
  </Dialog>
)
