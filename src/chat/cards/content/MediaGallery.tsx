/*
 * Shows sent pictures and films as a row of buttons with equal height, including those still being
 * uploaded. A click on a film keeps it in local state, which mounts the player, whereas a picture
 * is handed to the shared image viewer with all other pictures of the row. Each item's width
 * follows from its proportions. If these are not recorded, the item learns them from the loaded
 * picture or poster and is then resized.
 */
import { LoaderCircle } from 'lucide-react'
import { useState } from 'react'
import { isFilm, type SentMediaItem } from '@/chat/engine/attachments/sendingMedia'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { LivePhotoBadge } from '@/media/images/LivePhotoBadge'
import { MediaStrip } from '@/media/images/MediaStrip'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { FullscreenVideoPlayer } from '@/media/video/FullscreenVideoPlayer'
import { VideoPoster } from '@/media/video/VideoPoster'

/**
 * The height of the row in pixels, from which the widths are calculated.
 */
const HEIGHT = 192

/** Pictures and films in one row, in the order in which they were sent. */
export function MediaGallery({ items }: { items: readonly SentMediaItem[] }) {
  // The film that is being played. `undefined` means that the player is closed.
  const [film, setFilm] = useState<SentMediaItem>()
  // The viewer gets no films and no pictures without a URL, so its index can differ from the place
  // in the row. In the row film, picture, picture, the last item has place 2 but index 1.
  const pictures = items.filter((item) => !isFilm(item) && item.url)
  const open = (item: SentMediaItem) => {
    if (isFilm(item)) {
      setFilm(item)
      return
    }
    // Has the same order and length as `urls` below, so one index is valid for both.
    const metadataList = pictures.map(({ id, url, livePhotoVideo }) => ({
      fileId: id,
      sourceUrl: url,
      livePhotoVideoUrl: livePhotoVideo?.url,
    }))
    // Compares by identity, which works because `item` comes from the same `items` array. The
    // button of an item without a URL is disabled, so a clicked picture is in the list.
    const index = pictures.indexOf(item)
    const urls = pictures.map(({ url }) => url!)
    useImageViewerStore.getState().open({ ...metadataList[index], url: item.url!, urls, index, metadataList })
  }
  return (
    <>
      <MediaStrip>
        {items.map((item, place) => (
          // The id changes when the file has arrived; its place does not.
          <GalleryItem key={place} item={item} place={place} onOpen={() => open(item)} />
        ))}
      </MediaStrip>
      {film?.url && <FullscreenVideoPlayer src={film.url} poster={film.thumbUrl} onClose={() => setFilm(undefined)} />}
    </>
  )
}

interface GalleryItemProps {
  item: SentMediaItem
  place: number
  onOpen: () => void
}

function GalleryItem({ item, place, onOpen }: GalleryItemProps) {
  // Used only while the item has no recorded width, and empty until something has loaded.
  const [size, setSize] = useState<Pick<SentMediaItem, 'width' | 'height'>>({})
  const learnSize = (width: number, height: number) => setSize({ width, height })
  return (
    <button
      type="button"
      aria-label={`${isFilm(item) ? '视频' : '图片'}${place + 1}`}
      disabled={!item.url || item.uploadError}
      style={{ height: HEIGHT, width: itemWidth(item.width ? item : { ...item, ...size }) }}
      onClick={onOpen}
      className="relative shrink-0 overflow-hidden rounded-card bg-fill"
    >
      <GalleryPicture item={item} onSize={learnSize} />
    </button>
  )
}

interface GalleryPictureProps {
  item: SentMediaItem
  onSize: (width: number, height: number) => void
}

/**
 * The learned size may be that of the thumbnail. This is enough, because only the ratio affects
 * the item's width.
 */
function GalleryPicture({ item, onSize }: GalleryPictureProps) {
  const { url = '', thumbUrl, duration, uploading, progress, uploadError } = item
  // The poster receives progress and error as props, while a picture gets its overlay here. In
  // that overlay, a failure takes precedence over the spinner.
  if (isFilm(item))
    return (
      <VideoPoster
        url={url}
        cover={thumbUrl}
        duration={duration}
        isSending={uploading}
        progress={progress}
        hasError={uploadError}
        onSize={onSize}
      />
    )
  return (
    <>
      <OfflineAwareImage
        src={thumbUrl || url}
        alt="消息图片"
        loading="lazy"
        className="size-full object-cover"
        onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) => onSize(naturalWidth, naturalHeight)}
      />
      {item.livePhotoVideo && <LivePhotoBadge className="absolute bottom-2 left-2" />}
      {(uploading || uploadError) && (
        <span role="status" className="absolute inset-0 grid place-items-center bg-black/40 text-xs text-white">
          {uploadError ? '上传失败' : <LoaderCircle size={20} aria-label="上传中" className="animate-spin" />}
        </span>
      )}
    </>
  )
}

/**
 * Scales the width to the row's height and limits it, to 90–320 for films and 40–280 for pictures.
 * A film of 1920 × 1080 would be 341 wide and becomes 320; a picture of 900 × 1600 is 108 wide. At
 * 300 × 1000 the result is 58, which a picture keeps and a film raises to 90.
 */
function itemWidth(item: SentMediaItem): number {
  const { width = 0, height = 0 } = item
  // 0 marks an unknown size, for which the fixed widths 150 and 140 below are used.
  const natural = width > 0 && height > 0 ? Math.round((HEIGHT * width) / height) : 0
  if (isFilm(item)) return natural ? Math.min(320, Math.max(90, natural)) : 150
  return natural ? Math.min(280, Math.max(40, natural)) : 140
}
