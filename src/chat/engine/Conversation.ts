import type { VoiceRecordingResult } from '@/media/voice/VoiceCapture'
import type { SentAttachments } from './attachments/sentAttachments'
import type { ChatMessage } from './types'

/** What the composer passes to `send`. */
export interface ComposedMessage extends Partial<SentAttachments> {
  text: string
  quoted?: Partial<ChatMessage> | null
  /** The topic of this message, for the assistant. Default: the `scene` of the conversation. */
  scene?: string
  /** Skills that the assistant applies to its answer. */
  skillSlugs?: readonly string[]
  /**
   * Set if the user sends a failed message again: the turn id of the first attempt. With a new id, the server could
   * carry out the request twice.
   */
  turnId?: string
  /**
   * Called as soon as the message is shown in the list. The composer then clears its text and removes these attachments
   * (all of them, if no ids are given).
   */
  onShown?: (attachmentIds?: readonly string[]) => void
  /**
   * Called whenever the server has stored a part of the message, with the id of that part. Images, files and text are
   * separate parts. The next part is sent only when the returned promise has resolved.
   */
  onStored?: (messageId: string) => Promise<unknown>
  /** Called when all parts are stored and the assistant is asked for its answer. */
  onAsked?: () => void
  /**
   * Groups send each attachment as a message of its own. Called when one has arrived: the composer then removes this
   * attachment, and keeps the text and the others.
   */
  onArrived?: (attachmentId: string) => void
  /** Called during the upload of an attachment that is still in the composer. `percent` is a whole number, if known. */
  onProgress?: (attachmentId: string, percent?: number) => void
  /** Called when an upload starts. The signal aborts if the user cancels it; the attachment is then removed. */
  signalOf?: (attachmentId: string) => AbortSignal
}

/** The parts of a message that could not be sent. They return to the composer. */
export interface Undelivered {
  isTextLost?: boolean
  attachmentIds?: readonly string[]
  /**
   * Ids of the failed messages in the list that show these parts. When the user sends the parts again, these messages
   * are deleted.
   */
  messageIds?: readonly string[]
  /** The user has already seen an error message. */
  isFailureShown?: boolean
}

/** An older part of the conversation. The messages between it and the newest page aren't loaded. */
interface FoundMessages {
  /** The id of the last message of this part. While this part is shown, all newer messages are hidden. */
  lastId: string
  isLoadingNewer: boolean
  loadNewer: () => void
  /** Returns to the newest messages. */
  leave: () => void
}

/**
 * One conversation as the chat screen uses it. `useAssistantConversation` creates the one with the assistant;
 * cloud tasks and groups create their own. The screen hides every action whose function is missing.
 */
export interface Conversation {
  /** Identifies the conversation. Draft, quote and scroll position are kept for each key. */
  key: string
  /** Oldest first. */
  messages: readonly ChatMessage[]
  /** Neither the server nor the local cache has returned messages yet. */
  isInitializing: boolean
  hasMore?: boolean
  isLoadingMore?: boolean
  /** The last request for older messages failed. */
  hasMissedOlder?: boolean
  loadMore?: () => void
  /** Loads an old message and its neighbours into the list. Resolves to false or rejects if the message is gone. */
  find?: (messageId: string) => Promise<boolean>
  /** Set while the list shows an older part that `find` has loaded, until the user reaches the newest messages. */
  found?: FoundMessages
  /** Scrolls to a message. Needed where the list is virtualized, because the row may not be in the DOM. */
  show?: (messageId: string) => void

  /** Sends a message. In the chat with the assistant, the promise resolves only when the reply has ended. */
  send: (message: ComposedMessage) => Promise<Undelivered | void>
  /** A reply is being generated: the next message has to wait, and the send button becomes a stop button. */
  isReplying?: boolean
  /** The server is generating a reply to a question that was sent from another tab or device, or before a reload. */
  isAwaitingAnswer?: boolean
  stop?: () => void
  /** Increases with every message that the user sends. The list then scrolls to its end. */
  turnSignal?: number

  /**
   * Called if a reload has interrupted the sending of a message: deletes the parts that the server has already stored.
   * Resolves to false if the server has received the whole message after all.
   *
   * A conversation with this function must call `onStored`. If its `send` resolves only after the reply has ended, it
   * must also call `onAsked`. Otherwise a reload during the reply would delete the question.
   */
  takeBack?: (messageIds: readonly string[]) => Promise<boolean>
  /**
   * This conversation first stores a message with a quote, and then asks the assistant in a second request. If the app
   * is closed between the two requests, the next start has to put the message back into the composer. So the device
   * stores a copy of it.
   */
  storesQuotes?: boolean
  /** Images and files can be attached. */
  takesAttachments?: boolean
  /** Folders, which are uploaded to the drive, and items of the drive can be attached. */
  takesDriveItems?: boolean
  takesSkills?: boolean
  isUploading?: boolean
  isCompressing?: boolean
  /** Sends a voice message. `message` has the attachments and the quote of the composer. */
  sendVoice?: (recording: VoiceRecordingResult, message: ComposedMessage) => Promise<Undelivered | void>
  /** Uploads a recording, so that it can be transcribed into the text field. */
  uploadVoice?: (blob: Blob, duration: number) => Promise<{ id: string }>
  /** Retries the voice messages that could not be sent. Undefined if there are none. */
  retryVoice?: () => void
  /**
   * Called when the second attempt to transcribe a voice message has succeeded. If the message is the last question,
   * the assistant answers it now.
   */
  answerVoiceMessage?: (messageId: string, words: string) => Promise<void>

  editMessage?: (messageId: string, text: string) => Promise<void>
  deleteMessage?: (messageId: string) => Promise<void>
  regenerate?: (replyId: string) => void
  canQuote?: boolean
  /** Sends a quick answer that a reply offers as a button. Resolves to true if it was sent. */
  sendQuickText?: (text: string) => Promise<boolean>
  /** Follow-up messages suggested by the latest reply, shown while the text field is empty. */
  replySuggestions?: { replyId: string; items: readonly string[] } | null
  /** When the user taps the companion (the figure beside the text field), it suggests first messages. */
  hasIdeas?: boolean

  /** Background work of this conversation that the user can stop from the composer. */
  work?: { stop: () => void; isStopping?: boolean } | null
}
