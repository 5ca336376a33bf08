/*
 * Builds the one-line summary of an imported chat: message count, participants and period, joined
 * by dots. Each part is left out when its data is missing or unusable, so the formatters return
 * undefined instead of an empty text.
 */
import { formatClockTime, formatDateKey, formatFullDateLabel, type DateLike } from '@/core/text/dateTexts'

export interface ChatRecordStats {
  messageCount?: number | null
  participants?: readonly string[] | null
  startAt?: string | null
  endAt?: string | null
}

const dayOf = (time: DateLike): string => formatFullDateLabel(formatDateKey(time))
const momentOf = (time: DateLike): string => `${dayOf(time)} ${formatClockTime(time)}`
/**
 * A time for which `formatDateKey` yields nothing counts as missing.
 */
const validTime = (time?: string | null): string | undefined => (time && formatDateKey(time) ? time : undefined)

/** 2024年3月5日 09:07 */
export const formatWechatRecordDateTime = (time?: DateLike | null): string | undefined =>
  time && formatDateKey(time) ? momentOf(time) : undefined

/** 2024年3月5日 09:07 – 18:30 */
export function formatWechatRecordRange(startAt?: string | null, endAt?: string | null): string | undefined {
  const start = validTime(startAt)
  const end = validTime(endAt)
  // With one usable end, that moment is shown alone.
  if (!start || !end) return start || end ? momentOf((start ?? end)!) : undefined
  return `${momentOf(start)} – ${dayOf(start) === dayOf(end) ? formatClockTime(end) : momentOf(end)}`
}

/** 甲、乙、丙 等 4 人 */
export function formatWechatRecordParticipants(names?: readonly string[] | null, most = 3): string | undefined {
  if (!names?.length) return undefined
  // Cuts before it drops blank names, while the total counts all entries: 甲, a blank, 乙 and 丙 give
  // "甲、乙 等 4 人".
  const shown = names
    .slice(0, most)
    .filter((name) => name.trim())
    .join('、')
  if (!shown) return undefined
  return names.length > most ? `${shown} 等 ${names.length} 人` : shown
}

export function formatWechatRecordStats({ messageCount, participants, startAt, endAt }: ChatRecordStats): string {
  // Not a check for truth, because a count of 0 is shown too.
  const hasCount = messageCount !== null && messageCount !== undefined
  const parts = [
    hasCount && `${messageCount} 条消息`,
    formatWechatRecordParticipants(participants),
    formatWechatRecordRange(startAt, endAt),
  ]
  return parts.filter(Boolean).join(' · ') || '已导入'
}
