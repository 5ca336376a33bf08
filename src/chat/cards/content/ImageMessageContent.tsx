import { LoaderCircle } from 'lucide-react'
import { useState, type CSSProperties } from 'react'
import type { ChatFile } from '@/chat/engine/types'
import { LivePhotoBadge } from '@/media/images/LivePhotoBadge'
import { MediaStrip } from '@/media/images/MediaStrip'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { cn } from '@/ui/cn'
import { MessageBubble } from './MessageBubble'
import type { MessageContentProps } from './MessageContent'
import { PrivateContentPlaceholder } from './PrivateContentPlaceholder'

const MIN_SIDE = 80

/** The box of a single picture: wide ones by their width, tall ones by their height. */
export function singleImageBox(width = 0, height = 0): { width: number; height: number } {
  if (!(width > 0 && height > 0)) return { width: 280, height: 200 }
  const ratio = width / height
  const isWide = ratio > 1
  const shown = isWide ? Math.min(width, 280) : Math.min(height, 320)
  return {
    width: Math.max(MIN_SIDE, isWide ? shown : Math.round(shown * ratio)),
    height: Math.max(MIN_SIDE, isWide ? Math.round(shown / ratio) : shown),
  }
}

/** One picture in its own shape, or several in a strip. */
export function ImageMessageContent({ message, isUser, imageIndex = 0, onOpenImageViewer }: MessageContentProps) {
  const { imageUrl, imageFile, imageFiles, content = '', sending, privacyLocked } = message
  if (privacyLocked) return <PrivateContentPlaceholder filename={imageFile?.filename ?? content} />
  const urls = message.imageUrls?.length ? message.imageUrls : imageUrl ? [imageUrl] : []
  const caption = content.trim() === '[图片]' ? '' : content.trim()
  const open = (place: number) => onOpenImageViewer?.(urls[place]!, urls, { explicitIndex: imageIndex + place })
  return (
    <div className={cn('flex w-full min-w-0 flex-col gap-1.5', isUser ? 'items-end' : 'items-start')}>
      {urls.length === 0 && (
        <p className="grid size-50 place-items-center rounded-card bg-fill text-sm text-muted-foreground">
          图片加载失败
        </p>
      )}
      {urls.length === 1 && <SingleImageTile url={urls[0]!} file={imageFile} onOpen={() => open(0)} />}
      {urls.length > 1 && (
        <MediaStrip>
          {urls.map((url, place) => (
            <ImageButton
              key={place}
              url={url}
              isLive={Boolean(imageFiles?.[place]?.livePhotoVideo)}
              style={{ height: 192, width: stripWidth(imageFiles?.[place]) }}
              onOpen={() => open(place)}
            />
          ))}
        </MediaStrip>
      )}
      {sending && (
        <span role="status" className="flex items-center gap-1.5 text-xs text-muted-foreground">
          <LoaderCircle size={12} aria-hidden className="animate-spin" />
          上传中
        </span>
      )}
      {caption && <MessageBubble content={content} isUser={isUser} className="max-w-[80%]" />}
    </div>
  )
}

const stripWidth = ({ width = 0, height = 0 }: Partial<ChatFile> = {}): number =>
  width > 0 && height > 0 ? Math.min(280, Math.max(40, Math.round((192 * width) / height))) : 140

function SingleImageTile({ url, file, onOpen }: { url: string; file?: ChatFile; onOpen: () => void }) {
  const [box, setBox] = useState(() => singleImageBox(file?.width, file?.height))
  return (
    <ImageButton
      url={url}
      isLive={Boolean(file?.livePhotoVideo)}
      style={box}
      onOpen={onOpen}
      onSize={(width, height) => setBox(singleImageBox(width, height))}
    />
  )
}

interface ImageButtonProps {
  url: string
  isLive: boolean
  style: CSSProperties
  onOpen: () => void
  onSize?: (width: number, height: number) => void
}

const ImageButton = ({ url, isLive, style, onOpen, onSize }: ImageButtonProps) => (
  <button
    type="button"
    aria-label="查看图片"
    style={style}
    className="relative max-w-full shrink-0 cursor-zoom-in overflow-hidden rounded-card bg-fill"
    onClick={onOpen}
  >
    <OfflineAwareImage
      src={url}
      alt="消息图片"
      loading="lazy"
      className="size-full object-cover"
      onLoad={({ currentTarget }) => onSize?.(currentTarget.naturalWidth, currentTarget.naturalHeight)}
    />
    {isLive && <LivePhotoBadge className="absolute bottom-2 left-2" />}
  </button>
)
