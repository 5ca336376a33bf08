import { dayName } from '@/core/text/calendarDays'
import { toLocalDateKey } from '@/core/text/dateTexts'
import type { AlbumPhoto } from '@/media/album/useAlbumPhotos'

export interface AlbumDayGroup {
  label: string
  photos: AlbumPhoto[]
  /** Index of the group's first photo in the whole album. */
  startIndex: number
}

/** The name of the day on which a photo was added: 今天, 昨天, 3月9日 or 2025年3月9日. */
export const dayLabelOf = (createdAt: string | undefined, today: string): string =>
  createdAt ? dayName(toLocalDateKey(new Date(createdAt)), today) : ''

/** Groups consecutive photos that were added on the same day. */
export function groupAlbumDays(photos: readonly AlbumPhoto[], today: string): AlbumDayGroup[] {
  const groups: AlbumDayGroup[] = []
  photos.forEach((photo, index) => {
    const label = dayLabelOf(photo.createdAt, today)
    const last = groups.at(-1)
    if (last?.label === label) last.photos.push(photo)
    else groups.push({ label, photos: [photo], startIndex: index })
  })
  return groups
}
