import type { AlbumPhoto } from '@/media/album/useAlbumPhotos'
import { LivePhotoBadge } from '@/media/images/LivePhotoBadge'
import { WhenNear } from '@/ui/lists/WhenNear'
import { cutDay, shapeOfRows, type AlbumDayGroup } from './albumDays'
import { PhotoRows, TilePicture } from './PhotoRows'

interface AlbumDayProps {
  day: AlbumDayGroup
  /** Takes the photo's place in the whole album. */
  onOpen: (index: number) => void
}

/** The photos of one day: one block, rounded outside only. */
export const AlbumDay = ({ day, onOpen }: AlbumDayProps) => (
  <section aria-label={day.label}>
    <h2 className="pb-2 text-sm font-semibold">{day.label}</h2>
    <div className="grid gap-1 overflow-hidden rounded-card">
      {cutDay(day).map(({ photos, startIndex }) => (
        <WhenNear key={photos[0]!.id} expectedShape={shapeOfRows(photos)} isFirst={!startIndex}>
          {(width) => (
            <PhotoRows
              photos={photos}
              sizeOf={(photo) => photo}
              rowHeight={200}
              perRow={2}
              singleHeight={300}
              width={width}
            >
              {(photo, index) => <Tile photo={photo} onOpen={() => onOpen(startIndex + index)} />}
            </PhotoRows>
          )}
        </WhenNear>
      ))}
    </div>
  </section>
)

const Tile = ({ photo, onOpen }: { photo: AlbumPhoto; onOpen: () => void }) => (
  <button
    type="button"
    aria-label={`查看图片 ${photo.filename ?? ''}`.trim()}
    onClick={onOpen}
    style={{ aspectRatio: photo.width / photo.height }}
    className="relative block w-full overflow-hidden bg-fill -outline-offset-2"
  >
    <TilePicture src={photo.src} isNear />
    {photo.livePhotoVideo?.url && <LivePhotoBadge iconSize={14} className="absolute bottom-2 left-2" />}
  </button>
)
