import type { ChatCardData } from './cards/types'

export type ChatMessageType = 'text' | 'image' | 'voice' | 'file' | 'video' | 'location' | 'card'

export type ChatRole = 'user' | 'assistant' | 'system'

/** A stored file as messages carry it. */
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
  /** The small picture of an entry of `imageFiles`. */
  thumbUrl?: string
  livePhotoVideo?: { id?: string; url?: string } | null
  /** What an uploaded page has become. */
  webPage?: { token: string } | null
}

/** One picture or video of a message that holds a mixed set. */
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

/** What a message and the server's history item have in common. */
interface ChatMessageFields {
  content?: string
  /** The display time: an ISO time, a local time of day, or 刚刚 for a greeting. */
  timestamp?: string
  /** ISO time; lists are merged in its order. */
  createdAt?: string
  quotedMessageId?: string | null
  quotedMessage?: Partial<ChatMessage> | null
  references?: ChatReference[]
  feedback?: { rating?: string; reason?: string } | null
  /** The media moved into the vault: no playable addresses. */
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
  /** The server's id, or one of this device until the server has answered. */
  id: string
  role: ChatRole
  /** "bot" while the reply stream still owns the record. */
  type: ChatMessageType | 'bot' | 'audio' | 'share'
  thinking?: ChatThinking
  noticeCard?: ChatCardData
  /** Another member of a group wrote it: marks that only the assistant sets are plain words here. */
  isFromMember?: boolean
  /** In a group: its sender has thrown the file away. */
  fileDeleted?: boolean
  /** Part of another conversation, as it was when a member of a group shared it. */
  share?: { ownerName?: string; title?: string; messages?: { content?: string }[] }
  /** The server has not confirmed this message of the user yet. */
  sending?: boolean
  /** Written without a link; it goes out when the link returns. */
  offlineQueued?: boolean

  /** While its voice plays. */
  isPlaying?: boolean
  /** 0 to 100. */
  playbackProgress?: number
  currentTime?: number

  isStreaming?: boolean
  error?: boolean
  /** Why the server refused to answer, in its own words. */
  refusal?: string
  /** Its page was closed while it came. The server may still be writing it. */
  isCutOff?: boolean
  /** Of a reply that may only have been lost on its way, or of its question: the server tells the same one again. */
  turnId?: string
  streamId?: string
  /** Of a reply that came while one looked: its minute stays as it began, or its time would push it down at its end. */
  shownAt?: string
  /** Its first id on this device, while the server's id is another one. */
  rowId?: string
  sessionId?: string
  pendingImage?: { size?: string; contentAtStart: number }
  imageIds?: string[]
  suggestedReplies?: string[]
  savedFinanceIds?: string[]
  /** An instruction to a cloud task that was running. */
  jobSteering?: JobSteering
}

/** What became of an instruction that was given to a cloud task while it ran. */
export interface JobSteering {
  status?: string
  /** From which step on it counts. */
  appliedStep?: number
  error?: string
}

/** One message as the chat history sends it. */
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
  /** Its first id, kept when the server gives the final one. */
  streamId: string
  content: string
}

/** A drive item that the user attached by reference. */
export interface ChatReference {
  id: string
  kind?: string
  name?: string
  [field: string]: unknown
}

/** What a turn is about. */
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

/** A generated interface block: elements by key, drawn from the root down. */
export interface UiBlockSpec {
  root?: string
  elements?: Record<string, { type: string; props?: Record<string, unknown>; children?: string[] }>
  [field: string]: unknown
}
