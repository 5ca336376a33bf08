/*
 * Lists the points of one place as square tiles in a bottom sheet, where photos open in the image
 * viewer and the rest lead to a diary page. It keeps no state of its own: whether it is open, its
 * title and its counts all follow from `points`.
 */
import { useToday } from '@/core/activity/useToday'
import { appRouter } from '@/core/navigation/appRouter'
import { useImageViewerStore } from '@/core/navigation/imageViewerStore'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { LazyImage } from '@/ui/page/LazyImage'
import { isPhoto, placeTitle, pointDateLabel, type FootprintPoint } from './FootprintPoint'

interface FootprintPlaceSheetProps {
  /** Newest first. Without points the sheet is closed. */
  points: readonly FootprintPoint[]
  /**
   * Has to empty `points` in the parent, since nothing else closes the sheet.
   */
  onClose: () => void
}

/** The photos and diaries of one place. */
export function FootprintPlaceSheet({ points, onClose }: FootprintPlaceSheetProps) {
  // Filtering keeps the order, so swiping through the viewer follows the order of the tiles.
  const photos = points.filter(isPhoto)
  // Whatever `isPhoto` refuses counts as a diary, which matches the choice of tile below.
  const diaries = points.length - photos.length
  // A count of 0 is falsy and gets filtered out: three points with two photos give "2 张照片" and "1
  // 篇日记", but three photos give only "3 张照片".
  const counts = [photos.length && `${photos.length} 张照片`, diaries && `${diaries} 篇日记`].filter(Boolean)
  // The viewer gets all photos of the place, not only the tapped one. `photo` must be an object
  // from `points`, because `indexOf` compares by identity and a copy would give -1.
  const openPhoto = (photo: FootprintPoint) => {
    // Built from the same array as `urls`, so one index fits both lists. Dropping an entry from
    // just one of them would pair photos with the wrong details.
    const metadataList = photos.map(({ id, locationName, date, latitude, longitude, title }) => ({
      fileId: id,
      locationName,
      shotAt: date,
      latitude,
      longitude,
      aiDescription: title,
    }))
    const index = photos.indexOf(photo)
    // `isPhoto` lets through only points with a non-empty `url`, so the assertion holds.
    const urls = photos.map(({ url }) => url!)
    // The tapped photo's own details are also spread at the top level. For the second of three
    // photos, `index` is 1 and `metadataList[1]` supplies them.
    useImageViewerStore.getState().open({ ...metadataList[index], url: photo.url!, urls, index, metadataList })
  }
  return (
    <BottomSheet
      open={points.length > 0}
      onClose={onClose}
      title={placeTitle(points)}
      subtitle={`共 ${counts.join(' · ')}`}
      description="该地点下的照片与日记，点击可放大查看或进入日记"
      className="max-h-[85dvh]"
      // The map stays visible behind the sheet.
      maskClassName="bg-transparent"
    >
      <ul className="grid grid-cols-3 gap-2">
        {points.map((point) => (
          <li key={point.id} className="aspect-square overflow-hidden rounded-inner">
            {isPhoto(point) ? <PhotoTile photo={point} onOpen={() => openPhoto(point)} /> : <DiaryTile diary={point} />}
          </li>
        ))}
      </ul>
    </BottomSheet>
  )
}

const PhotoTile = ({ photo, onOpen }: { photo: FootprintPoint; onOpen: () => void }) => (
  <button
    type="button"
    aria-label={`查看照片：${pointDateLabel(photo, useToday())}`}
    onClick={onOpen}
    className="size-full"
  >
    <LazyImage src={photo.thumbnailUrl || photo.url} className="size-full object-cover" />
  </button>
)

/** A diary in the sheet. Opening its page closes the sheet. */
const DiaryTile = ({ diary }: { diary: FootprintPoint }) => (
  <button
    type="button"
    aria-label={`查看日记：${diary.title || '无标题'}`}
    onClick={() => appRouter.push(`/diary-detail?id=${encodeURIComponent(diary.id)}`)}
    className="relative flex size-full flex-col justify-end bg-fill text-left"
  >
    {diary.thumbnailUrl && (
      <>
        <LazyImage src={diary.thumbnailUrl} className="absolute inset-0 size-full object-cover" />
        <span className="absolute inset-x-0 bottom-0 h-2/3 bg-linear-to-t from-black/75 to-transparent" />
      </>
    )}
    <span className="absolute top-1.5 right-1.5 rounded-md bg-action px-1.5 text-2xs font-semibold text-action-foreground">
      记
    </span>
    <span className={diary.thumbnailUrl ? 'relative p-2 text-white' : 'relative p-2'}>
      <span className="block text-2xs tabular-nums">{pointDateLabel(diary, useToday())}</span>
      <span className="line-clamp-2 font-serif text-sm">{diary.title || '日记'}</span>
    </span>
  </button>
)
