import type { ComponentType } from 'react'
import type { OpenedEntry } from './ZipPreview'

export interface ChatRecordPreviewProps {
  /** None where the server must not look at the file, or can't. */
  fileId?: string
  blob: Blob
  filename: string
  /** Nothing of it may leave the app. */
  isPrivate?: boolean
  onOpenEntry?: (entry: OpenedEntry) => void
}

/** Shows an archive that holds a forwarded conversation. It belongs to a feature and comes from there. */
export const chatRecordPreview: { View?: ComponentType<ChatRecordPreviewProps> } = {}
