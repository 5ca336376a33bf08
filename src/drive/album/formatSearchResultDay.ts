import { formatDateKey } from '@/core/text/dateTexts'

const DAY_MS = 86_400_000

/** Returns 今天, 昨天, 3天前, or the date. Counts periods of 24 hours, not calendar days. */
export function formatSearchResultDay(createdAt: string | null | undefined, now = Date.now()): string {
  if (!createdAt) return ''
  const days = Math.floor((now - Date.parse(createdAt)) / DAY_MS)
  if (days < 1) return '今天'
  if (days === 1) return '昨天'
  if (days < 7) return `${days}天前`
  return formatDateKey(createdAt) && new Date(createdAt).toLocaleDateString('zh-CN')
}
