import { TRASH_SOURCES, TRASH_TYPES, type TrashItem } from './trashSources'

const DAY_MS = 86_400_000
const KEPT_MS = 30 * DAY_MS

/** The number of days until the server deletes the item. Never below 0. */
export function daysUntilExpiry(deletedAt: string | null | undefined, now = Date.now()): number {
  if (!deletedAt) return 0
  return Math.max(0, Math.ceil((Date.parse(deletedAt) + KEPT_MS - now) / DAY_MS))
}

/** For example "3 篇日记" and "1 个训练课程". Types without items are left out. */
export const summarizeTrashCounts = (items: readonly TrashItem[]): string[] =>
  TRASH_TYPES.flatMap((type) => {
    const count = items.filter((item) => item.type === type).length
    return count ? [`${count} ${TRASH_SOURCES[type].counted}`] : []
  })

const FILE_KINDS: Partial<Record<string, string>> = { image: '图片', video: '视频', audio: '音频' }
const LABELS = { diary: '日记', goal: '目标', webpage: '网页', workout: '训练课程' }

export const trashItemLabel = (item: TrashItem): string =>
  item.type === 'drive' ? (FILE_KINDS[item.category] ?? '文件') : LABELS[item.type]
