import type { ChatMediaItem, ChatMessage } from '../types'

/** One image or video of a message, with the state of its upload. */
export interface SentMediaItem extends ChatMediaItem {
  kind?: 'image' | 'video'
  uploading?: boolean
  /** 0 to 100. */
  progress?: number
  uploadError?: boolean
}

/** A message whose files may still be uploading. */
export interface SendingMessage extends ChatMessage {
  /** 0 to 100. */
  uploadProgress?: number
  /** Number of images that have been uploaded. */
  uploadedCount?: number
  mediaItems?: SentMediaItem[]
}
