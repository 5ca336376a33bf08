import { computeRowsLayout } from 'react-photo-album'
import type { AlbumPhoto } from '@/media/album/useAlbumPhotos'
import type { PixelRange, VisibleListRange } from '@/ui/lists/useVisibleListRange'
import type { AlbumDayGroup } from './albumDays'
import { tileShape } from './tileShape'

const SPACING = 4
const ROW_HEIGHT = 200
const MAX_PER_ROW = 2
const SINGLE_ROW_HEIGHT = 300

export interface PhotoPlace {
  photo: AlbumPhoto
  /** Index of the photo in the whole album. */
  index: number
  left: number
  top: number
  width: number
  height: number
}

export interface DayPlace {
  day: AlbumDayGroup
  /** Distance from the top of the album. */
  top: number
  /** Height of the heading and the photos together. */
  height: number
  /** Width of the block of photos. */
  width: number
  photos: PhotoPlace[]
}

/** Calculates the position of every photo, so the height of the album is known without rendering all photos. */
export function placeAlbumDays(
  days: readonly AlbumDayGroup[],
  { width, gap, heading }: { width: number; gap: number; heading: number },
): DayPlace[] {
  let top = 0
  return days.map((day) => {
    const block = placePhotos(day, width)
    const place = { day, top, ...block, height: heading + block.height }
    top += place.height + gap
    return place
  })
}

function placePhotos(
  { photos, startIndex }: AlbumDayGroup,
  most: number,
): Pick<DayPlace, 'photos' | 'width' | 'height'> {
  const tiles = photos.map(tileShape)
  const inOneRow = tiles.reduce((sum, { width, height }) => sum + (width / height) * SINGLE_ROW_HEIGHT + SPACING, 0)
  const width = Math.min(most, inOneRow - SPACING)
  const rows =
    computeRowsLayout(tiles.map(toSource), SPACING, 0, width, ROW_HEIGHT, undefined, MAX_PER_ROW)?.tracks ?? []
  let top = 0
  const places = rows.flatMap((row) => {
    let left = 0
    const placed = row.photos.map((tile) => {
      const place = {
        photo: photos[tile.index]!,
        index: startIndex + tile.index,
        left,
        top,
        width: tile.width,
        height: tile.height,
      }
      left += tile.width + SPACING
      return place
    })
    top += placed[0]!.height + SPACING
    return placed
  })
  return { photos: places, width, height: top - SPACING }
}

/** `computeRowsLayout` requires a `src` but doesn't need it for the layout. */
const toSource = (size: { width: number; height: number }) => ({ ...size, src: '' })

const reachesInto = ({ from, to }: PixelRange, top: number, height: number): boolean => top < to && top + height > from

/**
 * Selects the days and photos to render. `near` is the part of the album near the viewport. `calm` is the same part, but
 * doesn't change during fast scrolling. So days that the user only scrolls past are rendered without photos. The photo
 * `anchorId` is always rendered.
 */
export const placesWithin = (
  days: readonly DayPlace[],
  heading: number,
  { near, calm, anchorId }: Pick<VisibleListRange, 'near' | 'calm' | 'anchorId'>,
): DayPlace[] =>
  days.flatMap((day) => {
    const isNear = reachesInto(near, day.top, day.height)
    const photos = day.photos.filter(
      ({ photo, top, height }) =>
        photo.id === anchorId || (isNear && reachesInto(calm, day.top + heading + top, height)),
    )
    return isNear || photos.length ? { ...day, photos } : []
  })
