import { twoDigits } from '@/core/text/twoDigits'

/** The start of a call, calculated from its end. Example: "2026年3月12日 18:42:10" */
export function formatCallStartTime(createdAt: string | undefined, durationSec: number): string {
  const start = new Date(Date.parse(createdAt ?? '') - durationSec * 1000)
  if (Number.isNaN(start.getTime())) return ''
  const clock = [start.getHours(), start.getMinutes(), start.getSeconds()].map(twoDigits).join(':')
  return `${start.getFullYear()}年${start.getMonth() + 1}月${start.getDate()}日 ${clock}`
}

/** Example: 185 → "3分05秒" */
export const formatCallDuration = (seconds: number): string =>
  `${Math.floor(seconds / 60)}分${twoDigits(Math.floor(seconds % 60))}秒`
