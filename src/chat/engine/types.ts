import type { ChatCardData } from './cards/types'

export type ChatMessageType = 'text' | 'image' | 'voice' | 'file' | 'video' | 'location' | 'card'

export type ChatRole = 'user' | 'assistant' | 'system'

/** An uploaded file as it is contained in a message. */
export interface ChatFile {
  id: string
  url?: string
  filename?: string
  name?: string
  size?: number
  mimeType?: string
  width?: number
  height?: number
  duration?: number
  thumbnailUrl?: string
  /** Thumbnail; used for entries of `imageFiles`. */
  thumbUrl?: string
  livePhotoVideo?: { id?: string; url?: string } | null
  /** The published web page, if the file is an HTML page. */
  webPage?: { token: string } | null
}

/** One image or video of a message that contains several of them. */
export interface ChatMediaItem {
  type?: 'image' | 'video'
  id?: string
  url?: string
  thumbUrl?: string
  width?: number
  height?: number
  duration?: number
  livePhotoVideo?: { id?: string; url?: string } | null
}

export interface ChatThinking {
  content: string
  isStreaming: boolean
  isComplete: boolean
  tools?: string[]
}

/** The fields that `ChatMessage` and the server's `ChatHistoryItem` share. */
interface ChatMessageFields {
  content?: string
  /** The display time: an ISO time, a local time of day, or 刚刚 for a greeting. */
  timestamp?: string
  /** ISO time, by which messages are sorted when lists are merged. */
  createdAt?: string
  quotedMessageId?: string | null
  quotedMessage?: Partial<ChatMessage> | null
  references?: ChatReference[]
  feedback?: { rating?: string; reason?: string } | null
  /** The media were moved into the vault, so there are no URLs to play or show. */
  privacyLocked?: boolean
  cardType?: string
  cardEntityId?: string
  card?: ChatCardData
  noticeType?: string
  noticeGoals?: unknown
  noticeTask?: unknown
  noticeHabits?: unknown
  goalId?: string | null
  goal?: { id: string; title?: string } | null
  /** False for a failed reply whose question was deleted. */
  retryable?: boolean

  imageFileId?: string
  imageFileIds?: string[]
  imageUrl?: string
  imageUrls?: string[]
  imageDescription?: string
  imageFile?: ChatFile
  imageFiles?: ChatFile[]
  width?: number
  height?: number

  audioFileId?: string
  audioUrl?: string
  audioFile?: ChatFile & { title?: string; artist?: string }
  /** Seconds. */
  duration?: number
  voiceText?: string

  fileFileId?: string
  fileFile?: ChatFile
  fileUrl?: string

  videoFileId?: string
  videoFile?: ChatFile
  videoUrl?: string
  thumbnailUrl?: string
  videoUrls?: string[]
  videoFiles?: ChatFile[]
  mediaItems?: ChatMediaItem[]

  latitude?: number
  longitude?: number
  locationName?: string
  address?: string
}

export interface ChatMessage extends ChatMessageFields {
  /** The server's id, or a temporary id of this device until the server has confirmed the message. */
  id: string
  role: ChatRole
  /** "bot" for a reply that was streamed on this page, until the server's copy replaces it. */
  type: ChatMessageType | 'bot' | 'audio' | 'share'
  thinking?: ChatThinking
  noticeCard?: ChatCardData
  /** Written by another member of a group. A marker such as `[[card:…]]` in its text doesn't show a card. */
  isFromMember?: boolean
  /** In a group: the sender has deleted the file. */
  fileDeleted?: boolean
  /** A copy of messages from another conversation that a member has shared with the group. */
  share?: { ownerName?: string; title?: string; messages?: { content?: string }[] }
  /** The server has not confirmed this message of the user yet. */
  sending?: boolean
  /** Written while offline. It is sent when the connection is back. */
  offlineQueued?: boolean

  /** True while the voice message plays. */
  isPlaying?: boolean
  /** 0 to 100. */
  playbackProgress?: number
  currentTime?: number

  isStreaming?: boolean
  error?: boolean
  /** The server's message that explains why it refused to answer. */
  refusal?: string
  /** The page was closed while this reply was streaming. The server may still be generating it. */
  isCutOff?: boolean
  /**
   * Set on a failed reply and its question, if the server may have received the question. A retry must send the same
   * `turnId`. Otherwise the assistant could do the same thing twice, such as creating a todo.
   */
  turnId?: string
  streamId?: string
  /**
   * Start time of a reply that was streamed on this page. The app shows it even after the server's copy has replaced
   * the reply. Otherwise the time above the reply could change.
   */
  shownAt?: string
  /** The temporary id that the message had on this device before it got the server's id. */
  rowId?: string
  /** Ids of the attachments that this message is sending. If it fails, the composer has them again. */
  pendingIds?: readonly string[]
  sessionId?: string
  pendingImage?: { size?: string; contentAtStart: number }
  imageIds?: string[]
  suggestedReplies?: string[]
  savedFinanceIds?: string[]
  /** Set on a message that gave an instruction to a running cloud task. */
  jobSteering?: JobSteering
}

/** The state of an instruction that the user gave to a running cloud task. */
export interface JobSteering {
  status?: string
  /** Number of the task's step from which the instruction takes effect. */
  appliedStep?: number
  error?: string
}

/** One message as the server's chat history returns it. */
export interface ChatHistoryItem extends ChatMessageFields {
  id: string
  role: ChatRole
  type: string
  thinking?: string
  hasVoice?: boolean
  share?: ChatMessage['share']
  cards?: ChatCardData[]
  uiSpec?: { id?: string; spec?: UiBlockSpec }[]
}

/** The reply while it streams. */
export interface ReplyMessage extends ChatMessage {
  role: 'assistant'
  /** The id that the reply had when the stream began. It stays the same when `id` becomes the server's id. */
  streamId: string
  content: string
}

/** An item of the drive that a message refers to. */
export interface ChatReference {
  id: string
  kind?: string
  name?: string
  [field: string]: unknown
}

/** The record, the group or the topic (`scene`) that a question is about. */
export type ChatContext = { replySuggestions?: boolean } & (
  | { type: 'diary'; diaryId: string }
  | { type: 'goal'; goalId: string }
  | { type: 'group'; groupId: string }
  | { type: string }
)

export interface ChatStreamEvent {
  type: string
  data?: unknown
}

/** A user interface generated by the assistant: a tree of elements, stored by key. */
export interface UiBlockSpec {
  root?: string
  elements?: Record<string, { type: string; props?: Record<string, unknown>; children?: string[] }>
  [field: string]: unknown
}
