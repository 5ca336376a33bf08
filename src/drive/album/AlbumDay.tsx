import { LivePhotoBadge } from '@/media/images/LivePhotoBadge'
import type { AlbumDayGroup } from './albumDays'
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
    <div className="overflow-hidden rounded-card">
      <PhotoRows photos={day.photos} sizeOf={(photo) => photo} rowHeight={200} perRow={2} singleHeight={300}>
        {(photo, index) => (
          <button
            type="button"
            aria-label={`查看图片 ${photo.filename ?? ''}`.trim()}
            onClick={() => onOpen(day.startIndex + index)}
            style={{ aspectRatio: photo.width / photo.height }}
            className="relative block w-full overflow-hidden bg-fill -outline-offset-2"
          >
            <TilePicture src={photo.src} />
            {photo.livePhotoVideo?.url && <LivePhotoBadge iconSize={14} className="absolute bottom-2 left-2" />}
          </button>
        )}
      </PhotoRows>
    </div>
  </section>
)
