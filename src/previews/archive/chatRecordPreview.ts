import type { ComponentType } from 'react'
import type { OpenedEntry } from './ZipPreview'

export interface ChatRecordPreviewProps {
  /** Undefined if the server must not or can't read the file. */
  fileId?: string
  blob: Blob
  filename: string
  /** The file is private: nothing of it may leave the app. */
  isPrivate?: boolean
  onOpenEntry?: (entry: OpenedEntry) => void
}

/** Shows an archive that contains an exported chat. The feature that it belongs to registers it at start-up. */
export const chatRecordPreview: { View?: ComponentType<ChatRecordPreviewProps> } = {}
