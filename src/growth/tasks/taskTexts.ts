/*
 * Turns the raw values of tasks, levels and boosters into the grades, percentages and texts that
 * the user reads. The functions keep no state, and both time texts accept the current time as an
 * argument, so that a test can fix it. Dates and clock times are in the local time zone of the
 * device.
 */
import { twoDigits } from '@/core/text/twoDigits'
import type { SystemProfile, SystemTask, SystemTaskCategory } from '@/services/SystemApi'

export const TASK_CATEGORY_LABELS: Readonly<Record<SystemTaskCategory, string>> = {
  daily: '日常',
  main: '主线',
  hidden: '隐藏',
  ai: 'AI推荐',
}

/**
 * Exists at run time so that a task's own grade can be checked against it. The type is derived
 * from the same list.
 */
const GRADES = ['SSS', 'SS', 'S', 'A', 'B', 'C'] as const
export type TaskGrade = (typeof GRADES)[number]

const GRADE_OF_CATEGORY: Partial<Record<string, TaskGrade>> = { main: 'A', hidden: 'SS', ai: 'B' }

/**
 * The task's own grade counts only if it is in GRADES. An ai task with the grade X therefore gets
 * B, and a daily task without a grade gets C.
 */
export const getTaskGrade = ({ criterion, category }: Pick<SystemTask, 'criterion' | 'category'>): TaskGrade =>
  GRADES.find((grade) => grade === criterion?.grade) ?? GRADE_OF_CATEGORY[category] ?? 'C'

const HOUR_MS = 3_600_000

/**
 * Zero stays 0, but anything above it shows at least one minute: 20 seconds give 1, and 1500 give
 * 25.
 */
export const toMinutes = (seconds: number): number => seconds && Math.max(1, Math.round(seconds / 60))

/** For example: 今日 24:00 截止 · 剩余 5 小时 */
export function formatTaskDeadline(deadline: string, now = new Date()): string {
  const end = new Date(deadline)
  const remaining = end.getTime() - now.getTime()
  // Written as a negation so that an unreadable deadline, whose difference is NaN, also ends here.
  if (!(remaining > 0)) return '已截止'
  const rest =
    remaining < HOUR_MS
      ? `${Math.max(1, Math.round(remaining / 60_000))} 分钟`
      : `${Math.floor(remaining / HOUR_MS)} 小时`
  // A deadline at midnight belongs to the day before.
  const isMidnight = end.getHours() === 0 && end.getMinutes() === 0
  // Day 0 rolls back to the previous month, so midnight on 1 April becomes 31 March.
  const day = new Date(end.getFullYear(), end.getMonth(), end.getDate() - (isMidnight ? 1 : 0))
  const today = new Date(now.getFullYear(), now.getMonth(), now.getDate())
  // Rounded because a day with a clock change has 23 or 25 hours.
  const days = Math.round((day.getTime() - today.getTime()) / (24 * HOUR_MS))
  // Only 0 and 1 have a word. A later day falls through to the date.
  const dayText = ['今日', '明日'][days] ?? `${day.getMonth() + 1}月${day.getDate()}日`
  const time = isMidnight ? '24:00' : `${twoDigits(end.getHours())}:${twoDigits(end.getMinutes())}`
  return `${dayText} ${time} 截止 · 剩余 ${rest}`
}

/** The progress to the next level. `remaining` is null at the last one. */
export function realmProgress({ growthValue, currentLevelGrowth, nextLevelGrowth }: SystemProfile) {
  if (nextLevelGrowth === null || nextLevelGrowth === undefined) return { percent: 100, remaining: null }
  // With 250 points between levels at 100 and 300, this is 150 / 200, which is 75%.
  const share = (growthValue - currentLevelGrowth) / (nextLevelGrowth - currentLevelGrowth)
  return { percent: Math.min(100, Math.round(share * 100)), remaining: nextLevelGrowth - growthValue }
}

/** For example 46 分钟 or 1 小时 5 分. Undefined once the booster has expired. */
export function formatBoosterRemaining(expiresAt: string | null | undefined, now: number): string | undefined {
  // Rounded up before the hours are split off, so 59.5 minutes become 60 and read as 1 hour 0
  // minutes.
  const minutes = expiresAt ? Math.ceil((Date.parse(expiresAt) - now) / 60_000) : 0
  if (!(minutes > 0)) return undefined
  return minutes < 60 ? `${minutes} 分钟` : `${Math.floor(minutes / 60)} 小时 ${minutes % 60} 分`
}
