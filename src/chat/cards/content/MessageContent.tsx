import { lazy, Suspense, type ReactNode } from 'react'
import type { PlayOptions } from '@/chat/engine/playback/VoicePlayer'
import type { ChatMessage } from '@/chat/engine/types'
import { CardMessageContent } from './CardMessageContent'
import { ImageMessageContent } from './ImageMessageContent'
import { drawNotice } from './noticeSlot'
import { ReplyMessageContent } from './ReplyMessageContent'
import { TextMessageContent } from './TextMessageContent'

export type OpenMessageImage = (url: string, urls: readonly string[], options: { explicitIndex: number }) => void

export interface MessageContentProps {
  message: ChatMessage
  isUser?: boolean
  groupChat?: boolean

  /** The voice or piece of music that plays now; only its own message is told. */
  playingMessageId?: string | null
  /** 0 to 100. */
  playbackProgress?: number
  playbackCurrentTime?: number
  onToggleVoicePlayback?: (messageId: string, url: string | undefined, options?: PlayOptions) => void
  onVoiceSeek?: (messageId: string, seconds: number) => void

  /** Place of the message's first picture among all pictures of the conversation. */
  imageIndex?: number
  onOpenImageViewer?: OpenMessageImage
  onOpenShareMessage?: (message: ChatMessage) => void
}

type DrawMessage = (props: MessageContentProps) => ReactNode

const VideoMessage = lazy(async () => ({ default: (await import('./VideoMessageContent')).VideoMessageContent }))
const FileMessage = lazy(async () => ({ default: (await import('./FileMessageContent')).FileMessageContent }))
const VoiceMessage = lazy(async () => ({ default: (await import('./VoiceMessageContent')).VoiceMessageContent }))

/** Videos, voices and files are drawn by code that comes with the first of them. */
const DRAWINGS: Partial<Record<ChatMessage['type'], DrawMessage>> = {
  text: ({ message, isUser, groupChat }) =>
    (message.noticeType && drawNotice(message)) || <TextMessageContent {...{ message, isUser, groupChat }} />,
  bot: ({ message }) => <ReplyMessageContent message={message} />,
  card: ({ message }) => <CardMessageContent message={message} />,
  image: (props) => <ImageMessageContent {...props} />,
  video: (props) => <VideoMessage {...props} />,
  voice: (props) => <VoiceMessage {...props} />,
  file: (props) => <FileMessage {...props} />,
}

/** What a message says, by its type. */
export function MessageContent(props: MessageContentProps) {
  const draw = DRAWINGS[props.message.type]
  return draw ? <Suspense>{draw(props)}</Suspense> : null
}
