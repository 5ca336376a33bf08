import { RowsPhotoAlbum } from 'react-photo-album'
import 'react-photo-album/rows.css'
import type { AlbumPhoto } from '@/media/album/useAlbumPhotos'
import { LivePhotoBadge } from '@/media/images/LivePhotoBadge'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import type { AlbumDayGroup } from './albumDays'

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
      <RowsPhotoAlbum<AlbumPhoto>
        photos={day.photos}
        targetRowHeight={200}
        rowConstraints={{ maxPhotos: 2, singleRowMaxHeight: 300 }}
        spacing={4}
        padding={0}
        defaultContainerWidth={360}
        onClick={({ index }) => onOpen(day.startIndex + index)}
        componentsProps={{
          button: ({ photo }) => ({
            'aria-label': `查看图片 ${photo.filename ?? ''}`.trim(),
            className: 'overflow-hidden bg-fill -outline-offset-2',
          }),
        }}
        render={{ image: (_, { photo }) => <AlbumPhotoTile photo={photo} /> }}
      />
    </div>
  </section>
)

/** Its place is there before the picture. */
const AlbumPhotoTile = ({ photo }: { photo: AlbumPhoto }) => (
  <span style={{ aspectRatio: photo.width / photo.height }} className="relative block w-full">
    <OfflineAwareImage
      src={photo.src}
      alt=""
      loading="lazy"
      placeholderSize="thumb"
      className="absolute inset-0 size-full object-cover opacity-0 transition-opacity duration-300 data-loaded:opacity-100"
      onLoad={({ currentTarget }) => currentTarget.setAttribute('data-loaded', '')}
    />
    {photo.livePhotoVideo?.url && <LivePhotoBadge iconSize={14} className="absolute bottom-2 left-2" />}
  </span>
)
