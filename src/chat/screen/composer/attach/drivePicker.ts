import type { ComponentType } from 'react'
import type { ReferencedMedia } from '@/chat/engine/attachments/referencedMedia'

export interface DrivePickerProps {
  onClose: () => void
  /** In the order in which they were chosen. The sheet closes by itself. */
  onConfirm: (items: ReferencedMedia[]) => void
}

/** The drive's own sheet, from which things are picked for a message. It belongs to a feature and comes from there. */
export const drivePicker: { Sheet?: ComponentType<DrivePickerProps> } = {}
