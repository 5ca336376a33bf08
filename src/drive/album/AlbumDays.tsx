import { memo, useMemo, useRef } from 'react'
import { LivePhotoBadge } from '@/media/images/LivePhotoBadge'
import { cn } from '@/ui/cn'
import { useVisibleListRange } from '@/ui/lists/useVisibleListRange'
import { useStableHandlers } from '@/ui/useStableHandlers'
import type { AlbumDayGroup } from './albumDays'
import { placeAlbumDays, placesWithin, type PhotoPlace } from './albumRows'
import { TilePicture } from './PhotoRows'

interface AlbumDaysProps {
  days: readonly AlbumDayGroup[]
  /** Receives the photo's index in the whole album. */
  onOpen: (index: number) => void
}

/** Height of a day's heading: one line of `text-sm` plus `pb-2`. */
const HEADING_REM = 1.875

/** Shows the photos of each day as one block with rounded outer corners. Only what is near the viewport is rendered. */
export function AlbumDays({ days, onOpen }: AlbumDaysProps) {
  const list = useRef<HTMLDivElement>(null)
  const { width, gap, rem, near, calm, anchorId } = useVisibleListRange(list, days)
  const { open } = useStableHandlers({ open: onOpen })
  const heading = HEADING_REM * rem
  // Memoized: laying out thousands of photos is too slow to repeat at every scroll step.
  const places = useMemo(
    () => (width ? placeAlbumDays(days, { width, gap, heading }) : []),
    [days, width, gap, heading],
  )
  const last = places.at(-1)
  return (
    <div ref={list} className="relative gap-section" style={{ height: last && last.top + last.height }}>
      {placesWithin(places, heading, { near, calm, anchorId }).map(({ day, top, height, ...block }) => (
        <section
          key={day.photos[0]!.id}
          aria-label={day.label}
          className="absolute inset-x-0 [contain:strict]"
          style={{ top, height }}
        >
          <h2 className="pb-2 text-sm font-semibold">{day.label}</h2>
          <div
            className={cn('relative overflow-hidden rounded-card', near !== calm && 'bg-fill')}
            style={{ width: block.width, height: height - heading }}
          >
            {block.photos.map((place) => (
              <Tile key={place.photo.id} {...place} onOpen={open} />
            ))}
          </div>
        </section>
      ))}
    </div>
  )
}

const Tile = memo(({ photo, index, onOpen, ...place }: PhotoPlace & { onOpen: (index: number) => void }) => (
  <button
    type="button"
    data-item-id={photo.id}
    aria-label={`查看图片 ${photo.filename ?? ''}`.trim()}
    onClick={() => onOpen(index)}
    style={place}
    className="absolute overflow-hidden bg-fill -outline-offset-2"
  >
    <TilePicture src={photo.src} isNear />
    {photo.livePhotoVideo?.url && <LivePhotoBadge iconSize={14} className="absolute bottom-2 left-2" />}
  </button>
))
