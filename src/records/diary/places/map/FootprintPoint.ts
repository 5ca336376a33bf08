import { formatDateKeyLabel, formatDateKey } from '@/core/text/dateTexts'
import type { Position } from '../placeTexts'

/** A diary or a photo with the position where it was made. */
export interface FootprintPoint extends Position {
  id: string
  type: 'diary' | 'image'
  /** ISO time. */
  date: string
  title?: string
  url?: string
  thumbnailUrl?: string
  locationName?: string
}

export const isPhoto = ({ type, url }: FootprintPoint): boolean => type === 'image' && Boolean(url)

export const newestFirst = (points: readonly FootprintPoint[]): FootprintPoint[] =>
  [...points].sort((one, other) => other.date.localeCompare(one.date))

/** 3月5日, with the year if it is not the current one. */
export function pointDateLabel({ date }: FootprintPoint, today: string): string {
  return formatDateKeyLabel(formatDateKey(date), today)
}

/** The name that most of the points have. If two names are equally frequent, the one of the newest point wins. */
export function placeTitle(points: readonly FootprintPoint[]): string {
  const counts = new Map<string, number>()
  for (const { locationName } of points) {
    const name = locationName?.trim()
    if (name) counts.set(name, (counts.get(name) ?? 0) + 1)
  }
  const most = Math.max(...counts.values())
  return [...counts].find(([, count]) => count === most)?.[0] ?? '足迹相册'
}
