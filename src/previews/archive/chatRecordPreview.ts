import type { ComponentType } from 'react'
import type { OpenedEntry } from './ZipPreview'

export interface ChatRecordPreviewProps {
  /**
   * The id by which the server can read the file. Undefined for private files, files on the cloud PC and files that
   * were opened from an archive.
   */
  fileId?: string
  blob: Blob
  filename: string
  /** The file is private: nothing of it may leave the app. */
  isPrivate?: boolean
  onOpenEntry?: (entry: OpenedEntry) => void
}

/** The component for archives that contain an exported chat. The file drive registers it at start-up. */
export const chatRecordPreview: { View?: ComponentType<ChatRecordPreviewProps> } = {}
