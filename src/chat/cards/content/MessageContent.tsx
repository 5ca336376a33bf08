/*
 * Chooses how a message is drawn. Deleted files and other members' private files are answered
 * first with a short notice; the rest is looked up by type in a table of drawing functions. Texts,
 * replies, cards and pictures are part of this module's own imports, while the other types load
 * their code on demand. All drawings receive the same props, from which each takes what it needs.
 */
import { Suspense, type ComponentType, type ReactNode } from 'react'
import type { PlayOptions } from '@/chat/engine/playback/VoicePlayer'
import type { ChatMessage } from '@/chat/engine/types'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'
import { CardMessageContent } from './CardMessageContent'
import { ImageMessageContent } from './ImageMessageContent'
import { MessageBubble } from './MessageBubble'
import { drawNotice } from './noticeSlot'
import { ReplyMessageContent } from './ReplyMessageContent'

/**
 * `explicitIndex` tells the viewer which picture to start with, so a URL that occurs twice is not
 * ambiguous.
 */
export type OpenMessageImage = (url: string, urls: readonly string[], options: { explicitIndex: number }) => void

export interface MessageContentProps {
  message: ChatMessage
  isUser?: boolean
  groupChat?: boolean

  /** The message's own id while its sound is playing. Otherwise undefined. */
  playingMessageId?: string | null
  /** 0 to 100. */
  playbackProgress?: number
  playbackCurrentTime?: number
  onToggleVoicePlayback?: (messageId: string, url: string | undefined, options?: PlayOptions) => void
  onVoiceSeek?: (messageId: string, seconds: number) => void
  /** Runs the speech recognition on a recording again. */
  onConvertToText?: (messageId: string) => Promise<void>

  /** Index of the message's first picture among all pictures of the conversation. */
  imageIndex?: number
  /**
   * If this is missing, pictures open in the general viewer, with an index that counts only the
   * message's own pictures.
   */
  onOpenImageViewer?: OpenMessageImage
  onOpenShareMessage?: (message: ChatMessage) => void
}

type DrawMessage = (props: MessageContentProps) => ReactNode

/**
 * Stands in for content that can't be shown, with the reason as its text.
 */
const NothingToDraw = ({ children }: { children: ReactNode }) => (
  <p className="rounded-bubble bg-fill px-3.5 py-2.25 text-sm text-muted-foreground">{children}</p>
)

/** A component whose code is loaded with the first message of its type. */
const lazyMessage = (load: () => Promise<ComponentType<MessageContentProps>>) =>
  lazyWithFallback(load, () => <NothingToDraw>联网后显示这条消息</NothingToDraw>)
/**
 * These constants must stay at module level. Created during a render, they would be new component
 * types each time, and React would remount the message and lose its state.
 */
const VideoMessage = lazyMessage(async () => (await import('./VideoMessageContent')).VideoMessageContent)
const FileMessage = lazyMessage(async () => (await import('./FileMessageContent')).FileMessageContent)
const VoiceMessage = lazyMessage(async () => (await import('./VoiceMessageContent')).VoiceMessageContent)
const AudioMessage = lazyMessage(async () => (await import('./AudioMessageContent')).AudioMessageContent)
const LocationMessage = lazyMessage(async () => (await import('./LocationMessageContent')).LocationMessageContent)
const ShareMessage = lazyMessage(async () => (await import('./ShareMessageContent')).ShareMessageContent)

/**
 * The table is partial: a type without an entry is drawn as nothing.
 */
const DRAWINGS: Partial<Record<ChatMessage['type'], DrawMessage>> = {
  // Texts written by people are shown verbatim, and blank ones produce no bubble. `trim` serves
  // only as the test; the bubble gets the original text. A text of the assistant is first offered
  // to `drawNotice` if it has a notice type, and becomes a normal reply if that yields nothing.
  text: ({ message, isUser, groupChat }) =>
    isUser || message.isFromMember
      ? message.content?.trim() && (
          <MessageBubble content={message.content} isUser={isUser} isVerbatim groupChat={groupChat} />
        )
      : (message.noticeType && drawNotice(message)) || <ReplyMessageContent message={message} groupChat={groupChat} />,
  bot: ({ message, groupChat }) => <ReplyMessageContent message={message} groupChat={groupChat} />,
  card: ({ message }) => <CardMessageContent message={message} />,
  image: (props) => <ImageMessageContent {...props} />,
  video: (props) => <VideoMessage {...props} />,
  voice: (props) => <VoiceMessage {...props} />,
  audio: (props) => <AudioMessage {...props} />,
  file: (props) => <FileMessage {...props} />,
  location: (props) => <LocationMessage {...props} />,
  share: (props) => <ShareMessage {...props} />,
}

/** The content of a message, rendered by its type. */
export function MessageContent(props: MessageContentProps) {
  // The role decides only if the caller did not pass `isUser`. The resolved value is put back into
  // the props below, so the drawings don't have to repeat this rule.
  const { message, isUser = message.role === 'user' } = props
  // Must come before the lookup, or a deleted file would still be drawn by its type.
  if (message.fileDeleted) return <NothingToDraw>文件已删除</NothingToDraw>
  // A private file of another member, which only its owner can open.
  if (message.isFromMember && message.privacyLocked) return <NothingToDraw>隐私内容</NothingToDraw>
  const draw = DRAWINGS[message.type]
  // The boundary surrounds a single message, so while its code loads, only this message is blank
  // and the others stay visible.
  return draw ? <Suspense>{draw({ ...props, isUser })}</Suspense> : null
}
