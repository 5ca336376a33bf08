import { LoaderCircle } from 'lucide-react'
import { memo, useRef, useState } from 'react'
import { LivePhotoBadge } from '@/media/images/LivePhotoBadge'
import { useNearInStrip } from '@/media/images/MediaStrip'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { VideoPoster } from '@/media/video/VideoPoster'
import { GALLERY_ROW_HEIGHT, galleryItemWidth, isVideoItem, type GalleryMedia } from './galleryItems'
import { PictureHoverActions } from './PictureHoverActions'

interface GalleryItemProps {
  item: GalleryMedia
  place: number
  onOpen: (place: number) => void
}

/** One tile of the strip. Its picture or video is loaded when it comes near the visible part. */
export const GalleryItem = memo(function GalleryItem({ item, place, onOpen }: GalleryItemProps) {
  const [size, setSize] = useState<Pick<GalleryMedia, 'width' | 'height'>>({})
  const [hasLoaded, setHasLoaded] = useState(false)
  const frame = useRef<HTMLDivElement>(null)
  const width = galleryItemWidth(item.width ? item : { ...item, ...size })
  const isNear = useNearInStrip(frame, width)
  const isVideo = isVideoItem(item)
  const learnSize = (naturalWidth: number, naturalHeight: number) => {
    setSize({ width: naturalWidth, height: naturalHeight })
    setHasLoaded(true)
  }
  return (
    <div
      ref={frame}
      style={{ height: GALLERY_ROW_HEIGHT, width }}
      // A part of the next tile always stays visible, so that users see that there is more.
      className="group relative max-w-full shrink-0 overflow-hidden rounded-card bg-fill not-only:max-w-[calc(100%-42px)]"
    >
      <button
        type="button"
        aria-label={`${isVideo ? '视频' : '图片'} ${place + 1}`}
        disabled={!item.url || item.uploadError}
        onClick={() => onOpen(place)}
        className="relative block size-full cursor-zoom-in disabled:cursor-default"
      >
        {isNear && (isVideo ? <GalleryVideo {...item} onSize={learnSize} /> : <Picture {...item} onSize={learnSize} />)}
      </button>
      {!isVideo && hasLoaded && item.url && !item.uploading && !item.uploadError && (
        <PictureHoverActions url={item.url} />
      )}
    </div>
  )
})

type ContentProps = GalleryMedia & { onSize: (width: number, height: number) => void }

const GalleryVideo = ({ url, thumbUrl, duration, uploading, progress, uploadError, onSize }: ContentProps) => (
  <VideoPoster
    url={url}
    cover={thumbUrl}
    duration={duration}
    isSending={uploading}
    progress={progress}
    hasError={uploadError}
    isInSet
    onSize={onSize}
  />
)

function Picture({ url = '', thumbUrl, livePhotoVideo, uploading, uploadError, onSize }: ContentProps) {
  const [hasThumbFailed, setThumbFailed] = useState(false)
  const shown = hasThumbFailed ? url : thumbUrl || url
  return (
    <>
      <OfflineAwareImage
        key={shown}
        src={shown}
        alt="消息图片"
        decoding="async"
        draggable={false}
        className="size-full object-cover"
        onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) => onSize(naturalWidth, naturalHeight)}
        onError={() => setThumbFailed(true)}
      />
      {livePhotoVideo?.url && <LivePhotoBadge className="absolute bottom-2 left-2" />}
      {(uploading || uploadError) && (
        <span role="status" className="absolute inset-0 grid place-items-center bg-black/40 text-xs text-white">
          {uploadError ? '上传失败' : <LoaderCircle size={20} aria-label="上传中" className="animate-spin" />}
        </span>
      )}
    </>
  )
}
