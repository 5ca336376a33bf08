/*
 * Picks the data for the notice card out of a chat message, whose notice fields are loosely typed.
 * Lists come back as arrays even when absent, so callers can map them directly.
 */
import type { ChatCardData } from '@/chat/engine/cards/types'
import type { ChatMessage } from '@/chat/engine/types'
import type { DailyDigest } from '@/services/DailyDigestApi'
import type { ReminderHabit } from './useHabitCheckIns'

export interface NoticeGoal {
  id: string
  title?: string
  deleted?: boolean
}

export type DigestCard = ChatCardData & DailyDigest

interface NoticeTask {
  id: string
  title?: string
  scheduleText?: string
  deleted?: boolean
}

/**
 * Checks only that the value is an array; the items are cast without a look at their fields.
 */
const listOf = <Item>(value: unknown): Item[] => (Array.isArray(value) ? (value as Item[]) : [])

/** The task, goals, habits or digest that a notification is about. */
export function readNoticeDetails({
  noticeType,
  noticeTask,
  noticeGoals,
  noticeHabits,
  noticeCard,
  goal,
}: ChatMessage): {
  task?: NoticeTask
  goals: NoticeGoal[]
  habits: ReminderHabit[]
  digest?: DigestCard
} {
  const goals = listOf<NoticeGoal>(noticeGoals)
  // A task or digest counts only with its matching notice type. The single `goal` is used only
  // when `noticeGoals` has no entries.
  return {
    task: noticeType === 'schedule_task' && noticeTask ? (noticeTask as NoticeTask) : undefined,
    goals: goals.length || !goal ? goals : [goal],
    habits: listOf(noticeHabits),
    digest: noticeType === 'daily_digest' ? (noticeCard as DigestCard | undefined) : undefined,
  }
}
