import type { ChatMediaItem, ChatMessage } from '../types'

/** One picture or video of a message, and how far it is while it goes up. */
export interface SentMediaItem extends ChatMediaItem {
  kind?: 'image' | 'video'
  uploading?: boolean
  /** 0 to 100. */
  progress?: number
  uploadError?: boolean
}

/** A message whose files may still be on their way. */
export interface SendingMessage extends ChatMessage {
  /** 0 to 100. */
  uploadProgress?: number
  /** Pictures of the message that have arrived. */
  uploadedCount?: number
  mediaItems?: SentMediaItem[]
}
