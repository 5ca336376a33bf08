/*
 * Renders a shared message as a bubble with its time below. SharedMessage picks side and colours
 * by role, and Body decides which parts of the message appear and in which order. Pictures, videos
 * and attached files go through small helpers that SharedFile uses again, so a picture sent as a
 * file looks like one sent as an image. Nothing here keeps state or loads the message; everything
 * follows from the `message` prop.
 */
import { Download, FileText } from 'lucide-react'
import type { ReactNode } from 'react'
import { stripChatTokens } from '@/chat/engine/messages/chatTokens'
import { formatMonthDayTime } from '@/core/text/dateTexts'
import { formatFileSize } from '@/core/text/formatFileSize'
import { markdownToPlainText } from '@/markdown/markdownToPlainText'
import { InlineAudioPlayer } from '@/media/audio/InlineAudioPlayer'
import { mediaKindOf } from '@/media/files/fileKinds'
import { InlineVideoPlayer } from '@/media/video/InlineVideoPlayer'
import type { PublicSharedMessage } from '@/services/PublicSharesApi'
import { cn } from '@/ui/cn'
import { VelmorineAssistant } from '@/ui/icons/brandIcons'
import { LazyImage } from '@/ui/page/LazyImage'

const MEDIA = 'max-h-105 w-full rounded-inner object-contain'

/** One message as its readers see it: text and media, without any actions. */
export function SharedMessage({ message }: { message: PublicSharedMessage }) {
  // Any role other than `user` gets the left side, the border and the assistant's name.
  const isUser = message.role === 'user'
  return (
    <article className={cn('flex flex-col gap-1', isUser ? 'items-end' : 'items-start')}>
      <div
        className={cn(
          'flex max-w-[85%] min-w-0 flex-col gap-2 rounded-bubble px-3.5 py-2.25',
          isUser
            ? 'rounded-br-[0.375rem] bg-(--bubble-user) text-(--bubble-user-foreground)'
            : 'rounded-bl-[0.375rem] border border-border',
        )}
      >
        {!isUser && (
          <p className="flex items-center gap-1.5 text-xs text-muted-foreground">
            <VelmorineAssistant size={16} />
            小汐
          </p>
        )}
        <Body message={message} />
      </div>
      <time className="px-1 text-2xs text-muted-foreground tabular-nums">{formatMonthDayTime(message.createdAt)}</time>
    </article>
  )
}

function Body({ message }: { message: PublicSharedMessage }) {
  // `voiceText` appears only if it differs from the words above it, so a message whose content
  // repeats it shows the sentence once.
  const { role, video, audio, voiceText, file, cardType } = message
  // Content may be missing. The empty string lets the text steps below run without a check. A
  // user's text is only trimmed, so Markdown characters typed by the user stay visible, while
  // other roles are converted to plain text.
  const content = message.content ?? ''
  const images = message.images ?? []
  // `stripChatTokens` removes the marks that stand for cards, because cards aren't shared.
  const text = role === 'user' ? content.trim() : markdownToPlainText(stripChatTokens(content))
  // Messages without text have a placeholder as `content`: [图片] or the file name.
  const isStandIn = (text === '[图片]' && images.length > 0) || text === file?.filename
  // With the content `plan.pdf` and a file of that name, the words become empty and the name
  // appears only on the file link. `[图片]` without any images is kept as ordinary text.
  const words = isStandIn ? '' : text
  // Tells whether the message has something to show besides words. If both are missing, a
  // placeholder is rendered so that the bubble isn't empty.
  const hasMedia = images.length > 0 || video || audio || file
  return (
    <>
      {words && <p className="text-base wrap-anywhere whitespace-pre-line">{words}</p>}
      {images.length > 0 && (
        <div className={cn('grid gap-1', images.length > 1 && 'grid-cols-2')}>
          {images.map(({ url, thumbnailUrl }) => (
            <PictureLink key={url} url={url} thumbnailUrl={thumbnailUrl} alt="分享图片" />
          ))}
        </div>
      )}
      {video && <Video {...video} label="分享视频" />}
      {audio && <InlineAudioPlayer src={audio.url} label="分享音频" className="min-w-56" />}
      {voiceText && voiceText !== words && <p className="text-xs text-muted-foreground">{voiceText}</p>}
      {file && <SharedFile file={file} />}
      {!words && !hasMedia && (
        <p className="text-sm text-muted-foreground">{cardType ? '[卡片内容]' : '[该条消息暂不可展示]'}</p>
      )}
    </>
  )
}

/**
 * Spread into links as attributes. `noopener` leaves the new tab without a reference to this page,
 * and `noreferrer` keeps this page's address out of the request.
 */
const NewTab = { target: '_blank', rel: 'noopener noreferrer' }

/**
 * The preview falls back to the full picture if the thumbnail is missing or empty. The link opens
 * the full picture in either case.
 */
const PictureLink = ({ url, thumbnailUrl, alt }: { url: string; thumbnailUrl?: string; alt: string }) => (
  <a href={url} {...NewTab} className="min-w-0">
    <LazyImage src={thumbnailUrl || url} alt={alt} className={MEDIA} />
  </a>
)

/**
 * The row's minimum of 0 lets the player shrink below its natural height, so a tall video stays
 * within the maximum height.
 */
const Video = ({ url, thumbnailUrl, label }: { url: string; thumbnailUrl?: string; label: string }) => (
  <InlineVideoPlayer
    src={url}
    poster={thumbnailUrl}
    label={label}
    className="grid max-h-105 w-72 max-w-full grid-rows-[minmax(0,1fr)]"
  />
)

function SharedFile({ file }: { file: NonNullable<PublicSharedMessage['file']> }) {
  // An empty name stands for a missing one, and each use below supplies its own fallback. For
  // `download` that is `true`, which leaves the choice of the name to the browser.
  const { url, filename = '', size, mimeType, thumbnailUrl } = file
  const kind = mediaKindOf(filename, mimeType)
  // Maps a media kind to its preview. Only the chosen element is mounted, so the other players
  // don't start. A kind without an entry, or no kind, shows just the link, which is rendered for
  // every file. A size of 0 or a missing size is left out.
  const shown: Partial<Record<string, ReactNode>> = {
    image: <PictureLink url={url} thumbnailUrl={thumbnailUrl} alt={filename || '分享图片'} />,
    audio: <InlineAudioPlayer src={url} label={filename || '分享音频'} />,
    video: <Video url={url} thumbnailUrl={thumbnailUrl} label={filename || '分享视频'} />,
  }
  return (
    <>
      {kind && shown[kind]}
      <a
        href={url}
        {...NewTab}
        download={filename || true}
        className="flex min-h-touch w-64 max-w-full items-center gap-2.5 rounded-inner bg-fill px-3 text-sm hover:bg-fill-hover"
      >
        <FileText size={18} aria-hidden className="shrink-0" />
        <span className="min-w-0 flex-1 truncate">{filename || '文件'}</span>
        {size ? <span className="shrink-0 text-xs text-muted-foreground">{formatFileSize(size)}</span> : null}
        <Download size={16} aria-hidden className="shrink-0 text-muted-foreground" />
      </a>
    </>
  )
}
