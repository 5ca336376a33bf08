import type { ComponentType } from 'react'
import type { ReferencedMedia } from '@/chat/engine/attachments/referencedMedia'

export interface DrivePickerProps {
  onClose: () => void
  /** Called with the chosen items, in the order in which they were chosen. The sheet closes itself. */
  onConfirm: (items: ReferencedMedia[]) => void
}

/** The sheet for choosing drive items for a message. The bindings set it, because the chat can't import the drive. */
export const drivePicker: { Sheet?: ComponentType<DrivePickerProps> } = {}
