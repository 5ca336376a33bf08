/*
 * Shows the pictures of a message: a notice if there is no URL, one tile in the picture's
 * proportions, or a gallery for several. The URLs decide which of these is drawn, and the file
 * records add sizes, thumbnails and live photo videos by position. A click in the tile or the
 * gallery goes through the same `open` function, which uses the viewer of the conversation if the
 * parent supplies one. A single tile starts with the recorded size and corrects it when the
 * picture has loaded.
 */
import { LoaderCircle } from 'lucide-react'
import { useState } from 'react'
import type { SendingMessage } from '@/chat/engine/attachments/sendingMedia'
import type { ChatFile } from '@/chat/engine/types'
import type { GalleryMedia } from '@/media/gallery/galleryItems'
import { MediaGallery } from '@/media/gallery/MediaGallery'
import { PictureHoverActions } from '@/media/gallery/PictureHoverActions'
import { LivePhotoBadge } from '@/media/images/LivePhotoBadge'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { openImageViewer } from '@/media/viewer/openImageViewer'
import { cn } from '@/ui/cn'
import { MessageBubble } from './MessageBubble'
import type { MessageContentProps } from './MessageContent'
import { PrivateContentPlaceholder } from './PrivateContentPlaceholder'

/**
 * Keeps very long or narrow pictures large enough to see and click. A picture of 1000 × 100 would
 * be 280 × 28, and becomes 280 × 80. The box then no longer has the picture's ratio, and
 * `object-cover` crops the picture to fill it.
 */
const MIN_SIDE = 80

/** The size at which a single picture is shown. Wide pictures are limited by their width, tall ones by their height. */
export function singleImageBox(width = 0, height = 0): { width: number; height: number } {
  // A missing, zero or invalid side would make the ratio useless, so a fixed box is used until the
  // real size is known.
  if (!(width > 0 && height > 0)) return { width: 280, height: 200 }
  const ratio = width / height
  const isWide = ratio > 1
  // `Math.min` keeps small pictures from being enlarged: 200 × 100 stays as it is. 3000 × 2000 is
  // wide and becomes 280 × 187, and 1000 × 2000 becomes 160 × 320. A square is not wide, so 500 ×
  // 500 is limited by its height to 320 × 320.
  const shown = isWide ? Math.min(width, 280) : Math.min(height, 320)
  return {
    width: Math.max(MIN_SIDE, isWide ? shown : Math.round(shown * ratio)),
    height: Math.max(MIN_SIDE, isWide ? Math.round(shown / ratio) : shown),
  }
}

/** One picture in its own aspect ratio, or several in a strip. */
export function ImageMessageContent({ message, isUser, imageIndex = 0, onOpenImageViewer }: MessageContentProps) {
  const {
    imageUrl,
    imageFile,
    imageFiles,
    content = '',
    sending,
    privacyLocked,
    uploadedCount,
  } = message as SendingMessage
  if (privacyLocked) return <PrivateContentPlaceholder filename={imageFile?.filename} />
  // An empty list counts as no list, so the single URL is used then. If that is missing too, the
  // result is empty and the notice is drawn.
  const urls = message.imageUrls?.length ? message.imageUrls : imageUrl ? [imageUrl] : []
  // This exact text stands for the picture itself and is not shown as a caption.
  const caption = content.trim() === '[图片]' ? '' : content.trim()
  // The parent's viewer expects an index among all pictures of the conversation: with `imageIndex`
  // 5, the third picture here has the index 7. Without that viewer, the index is the place within
  // this message, here 2.
  const open = (place: number) => {
    const url = urls[place]!
    if (onOpenImageViewer) onOpenImageViewer(url, urls, { explicitIndex: imageIndex + place })
    else openImageViewer(url, urls, { explicitIndex: place })
  }
  const items = urls.map((url, place): GalleryMedia => {
    // Records are matched to URLs by position, so both lists must have the same order. A URL
    // without a record still gets an id from its place, such as "image-0".
    const { id = `image-${place}`, thumbUrl, thumbnailUrl, width, height, livePhotoVideo } = imageFiles?.[place] ?? {}
    return { kind: 'image', id, url, thumbUrl: thumbUrl ?? thumbnailUrl, width, height, livePhotoVideo }
  })
  return (
    <div className={cn('flex w-full min-w-0 flex-col gap-1.5', isUser ? 'items-end' : 'items-start')}>
      {urls.length === 0 && <BrokenPicture />}
      {urls.length === 1 && <SingleImageTile url={urls[0]!} file={imageFile} onOpen={() => open(0)} />}
      {urls.length > 1 && <MediaGallery items={items} onOpenImage={(_url, _urls, place) => open(place)} />}
      {sending && (
        <span role="status" className="flex items-center gap-1.5 text-xs text-muted-foreground tabular-nums">
          <LoaderCircle size={12} aria-hidden className="animate-spin" />
          {urls.length > 1 && uploadedCount !== undefined ? `上传中 ${uploadedCount}/${urls.length}` : '上传中'}
        </span>
      )}
      {caption && <MessageBubble content={content} isUser={isUser} className="max-w-[80%]" />}
    </div>
  )
}

const BrokenPicture = () => (
  <p className="grid size-50 place-items-center rounded-card bg-fill text-sm text-muted-foreground">图片加载失败</p>
)

const FAILED_BOX = { width: 200, height: 200 }

function SingleImageTile({ url, file, onOpen }: { url: string; file?: ChatFile; onOpen: () => void }) {
  // The initialiser runs only on the first render. Starting with the recorded size avoids a jump
  // in the layout when the picture arrives.
  const [box, setBox] = useState(() => singleImageBox(file?.width, file?.height))
  // Controls the hover actions, which appear only after the picture has loaded once.
  const [hasLoaded, setHasLoaded] = useState(false)
  const [hasFailed, setHasFailed] = useState(false)
  return (
    <div
      style={hasFailed ? FAILED_BOX : box}
      className="group relative max-w-full shrink-0 overflow-hidden rounded-card bg-fill"
    >
      <button type="button" aria-label="查看图片" className="block size-full cursor-zoom-in" onClick={onOpen}>
        <OfflineAwareImage
          src={url}
          alt="消息图片"
          loading="lazy"
          className="size-full object-cover"
          placeholderLabel={hasFailed ? '图片加载失败' : undefined}
          onError={() => setHasFailed(true)}
          onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) => {
            // A successful load after an error must clear the failure, or the tile would keep the
            // square box and its error label.
            setHasFailed(false)
            // The loaded picture's own size replaces the recorded one, which may be missing.
            setBox(singleImageBox(naturalWidth, naturalHeight))
            setHasLoaded(true)
          }}
        />
        {file?.livePhotoVideo?.url && <LivePhotoBadge className="absolute bottom-2 left-2" />}
      </button>
      {hasLoaded && <PictureHoverActions url={url} />}
    </div>
  )
}
