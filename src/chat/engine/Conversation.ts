import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import type { SentAttachments } from './attachments/sentAttachments'
import type { ChatMessage } from './types'

/** What the composer hands over. */
export interface ComposedMessage extends Partial<SentAttachments> {
  text: string
  quoted?: Partial<ChatMessage> | null
  /** The scene in which the assistant answers, where a page asks for a special one. */
  scene?: string
  /** What the assistant is to follow in its answer. */
  skillSlugs?: readonly string[]
  /** Of the failed message whose words are sent again: the server may have heard it all the same. */
  turnId?: string
  /**
   * To be called as soon as the message stands in the list: the composer then lets go of the text and of these
   * attachments (of all of them, when none are named).
   */
  onShown?: (attachmentIds?: readonly string[]) => void
  /** A part of it stands in the conversation as this message. What comes next waits for that to be noted. */
  onStored?: (messageId: string) => Promise<unknown>
  /** All of it does, and the assistant is asked now. */
  onAsked?: () => void
  /** One attachment has arrived by itself: the composer lets go of it, and keeps the text and the others. */
  onArrived?: (attachmentId: string) => void
  /** To be called while something goes up that still waits in the composer; `percent` is a whole number, if known. */
  onProgress?: (attachmentId: string, percent?: number) => void
  /** Asked for at the beginning of an upload that the user may still stop: the attachment is then taken out. */
  signalOf?: (attachmentId: string) => AbortSignal
}

/** What never arrived. The composer takes it back. */
export interface Undelivered {
  isTextLost?: boolean
  attachmentIds?: readonly string[]
  /** The failed messages that show it in the list. They go when it is sent once more. */
  messageIds?: readonly string[]
  /** The user knows why already. */
  isTold?: boolean
}

/** Messages far back, with what follows them still unknown. */
interface FoundMessages {
  /** The messages after this one stand at the end of the conversation, and are not shown here. */
  lastId: string
  isReadingOn: boolean
  readOn: () => void
  /** The reader goes back to the end. */
  leave: () => void
}

/**
 * One conversation as its frame sees it. The assistant's is made by `useAssistantConversation`;
 * a cloud task and a group make their own. A function that is missing is not offered.
 */
export interface Conversation {
  /** Another key is another conversation: with its own draft, quote and place in the list. */
  key: string
  /** Oldest first. */
  messages: readonly ChatMessage[]
  /** Nothing is known yet, not even from the device. */
  isInitializing: boolean
  hasMore?: boolean
  isLoadingMore?: boolean
  /** The older messages that were asked for did not come. */
  hasMissedOlder?: boolean
  loadMore?: () => void
  /** Brings a message that lies far back into the list, with its surroundings. False when it is gone. */
  find?: (messageId: string) => Promise<boolean>
  /** While the reader is there and has not read on to the end. */
  found?: FoundMessages
  /** For lists that draw only a part of their rows: they scroll to a message themselves. */
  show?: (messageId: string) => void

  /** Resolves when the turn is over. */
  send: (message: ComposedMessage) => Promise<Undelivered | void>
  /** An answer is on its way: the next message waits, and the send button stops the answer. */
  isReplying?: boolean
  /** One is on its way elsewhere: to another tab, or to this one before its reload. */
  isAwaitingAnswer?: boolean
  stop?: () => void
  /** Grows when the user has said something here: the list then goes to its end. */
  turnSignal?: number

  /**
   * Takes out what was stored of a message that a reload has cut off; false when it was heard after all. What has this
   * calls `onStored` too, and `onAsked` where `send` goes on until the answer is over.
   */
  takeBack?: (messageIds: readonly string[]) => Promise<boolean>
  /** Words with a quote are stored before they are heard, as those with attachments are everywhere. */
  storesQuotes?: boolean
  /** Takes pictures and files too. */
  takesAttachments?: boolean
  /** Takes folders, which go into the drive, and what lies there already. */
  takesDriveItems?: boolean
  takesSkills?: boolean
  isUploading?: boolean
  isCompressing?: boolean
  /** Takes recordings too. `message` is what waits in the composer besides. */
  sendVoice?: (recording: VoiceRecordingResult, message: ComposedMessage) => Promise<Undelivered | void>
  /** Brings a recording to the server, so that its words can be written into the field. */
  uploadVoice?: (blob: Blob, duration: number) => Promise<{ id: string }>
  /** Sends the recordings again that could not be sent; there while there are any. */
  retryVoice?: () => void
  /** The words of a recording came only at the second try: where nothing was said since, they are answered now. */
  askSpoken?: (messageId: string, words: string) => Promise<void>

  editMessage?: (messageId: string, text: string) => Promise<void>
  deleteMessage?: (messageId: string) => Promise<void>
  regenerate?: (replyId: string) => void
  canQuote?: boolean
  /** Sends an answer that a reply offers for one tap. True when it was sent. */
  sendQuickText?: (text: string) => Promise<boolean>
  /** Ways to go on, offered while nothing is written. */
  replySuggestions?: { replyId: string; items: readonly string[] } | null
  /** A tap on the companion shows what one could begin with. */
  hasIdeas?: boolean

  /** Work that goes on beside the conversation and can be stopped in the composer. */
  work?: { stop: () => void; isStopping?: boolean } | null
}
