import { useCallback, useEffect, useRef, useState } from 'react'
import { MediaStrip } from '@/media/images/MediaStrip'
import { FullscreenVideoPlayer } from '@/media/video/FullscreenVideoPlayer'
import { toPlayerProps } from '@/media/video/toPlayerProps'
import { openImageViewer } from '@/media/viewer/openImageViewer'
import { GalleryItem } from './GalleryItem'
import { isVideoItem, type GalleryMedia } from './galleryItems'

interface MediaGalleryProps {
  items: readonly GalleryMedia[]
  /** When the pictures and videos were sent. */
  createdAt?: string
  /**
   * Opens the picture that was tapped. The chat uses this to show the pictures of all its messages in the viewer. By
   * default, the viewer only shows the pictures of this row.
   */
  onOpenImage?: (url: string, urls: string[], place: number) => void
}

/** Pictures and videos in one row, in the order in which they were sent. */
export function MediaGallery({ items, createdAt, onOpenImage }: MediaGalleryProps) {
  const [video, setVideo] = useState<GalleryMedia>()

  const open = (place: number) => {
    const item = items[place]!
    if (isVideoItem(item)) {
      setVideo(item)
      return
    }
    const pictures = items.filter((each) => !isVideoItem(each) && each.url)
    const urls = pictures.map(({ url }) => url!)
    const index = pictures.indexOf(item)
    if (onOpenImage) onOpenImage(item.url!, urls, index)
    else openImageViewer(item.url!, urls, { explicitIndex: index, metadataList: pictures.map(describe) })
  }
  // `open` is new at each rendering, but this callback never changes. Otherwise all tiles would be rendered again
  // whenever one picture has been uploaded.
  const latest = useRef(open)
  useEffect(() => {
    latest.current = open
  })
  const openStable = useCallback((place: number) => latest.current(place), [])
  return (
    <>
      <MediaStrip>
        {items.map((item, place) => (
          // The key is the index, because the id changes when the file is uploaded.
          <GalleryItem key={place} item={item} place={place} onOpen={openStable} />
        ))}
      </MediaStrip>
      {video?.url && (
        <FullscreenVideoPlayer
          {...toPlayerProps({ ...video, id: storedId(video), createdAt })}
          src={video.url}
          poster={video.thumbUrl}
          onClose={() => setVideo(undefined)}
        />
      )}
    </>
  )
}

/**
 * The id on the server. It is undefined while a file isn't uploaded, because its local id means nothing to the server.
 */
const storedId = ({ id }: GalleryMedia) => (id?.startsWith('local-') ? undefined : id)

const describe = (item: GalleryMedia) => ({
  fileId: storedId(item),
  sourceUrl: item.url,
  width: item.width,
  height: item.height,
  livePhotoVideoUrl: item.livePhotoVideo?.url,
  thumbnailSrc: item.thumbUrl,
})
