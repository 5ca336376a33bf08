import { formatDateKeyLabel, toLocalDateKey } from '@/core/text/dateTexts'
import type { AlbumPhoto } from '@/media/album/useAlbumPhotos'

export interface AlbumDayGroup {
  label: string
  photos: AlbumPhoto[]
  /** Of its first photo in the whole list. */
  startIndex: number
}

/** 今天, 昨天, 3月9日, 2025年3月9日 */
export function dayLabelOf(createdAt: string | undefined, now: Date = new Date()): string {
  const day = createdAt ? toLocalDateKey(new Date(createdAt)) : ''
  if (!day) return ''
  if (day === toLocalDateKey(now)) return '今天'
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1)
  return day === toLocalDateKey(yesterday) ? '昨天' : formatDateKeyLabel(day, now)
}

/** Photos that follow each other and were stored on one day stand together. */
export function groupAlbumDays(photos: readonly AlbumPhoto[], now?: Date): AlbumDayGroup[] {
  const groups: AlbumDayGroup[] = []
  photos.forEach((photo, index) => {
    const label = dayLabelOf(photo.createdAt, now)
    const last = groups.at(-1)
    if (last?.label === label) last.photos.push(photo)
    else groups.push({ label, photos: [photo], startIndex: index })
  })
  return groups
}

const PIECE = 6

/** A long day is drawn in pieces. Each ends with a full row. */
export const cutDay = ({ photos, startIndex }: AlbumDayGroup): Pick<AlbumDayGroup, 'photos' | 'startIndex'>[] =>
  Array.from({ length: Math.ceil(photos.length / PIECE) }, (_, at) => ({
    photos: photos.slice(at * PIECE, (at + 1) * PIECE),
    startIndex: startIndex + at * PIECE,
  }))

/** Width by height, about: most rows have two photos. */
export function shapeOfRows(photos: readonly Pick<AlbumPhoto, 'width' | 'height'>[]): number {
  let height = 0
  for (let at = 0; at < photos.length; at += 2)
    height += 1 / photos.slice(at, at + 2).reduce((sum, photo) => sum + photo.width / photo.height, 0)
  return 1 / height
}
