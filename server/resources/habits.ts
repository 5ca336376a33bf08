/** Habits and the days on which they were kept. */
import { Hono } from 'hono'
import { badRequest, readBody } from '../answers.ts'
import { dayKey } from '../dayKey.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { collection, findOwn } from './collection.ts'

interface HabitFields {
  name: string
  icon?: string
  /** "daily" or "weekly" */
  frequencyType?: string
  weeklyTarget?: number
  isActive?: boolean
  creditReward?: number
}
interface CheckIn {
  habitId: string
  date: string
}

export const habitsOf = (world: World) => world.records.table<HabitFields>('habits')

const DAY_MS = 24 * 3600_000

export function habitRoutes(world: World) {
  const habits = habitsOf(world)
  const checkIns = world.records.table<CheckIn>('habitCheckIns')
  const daysOf = (userId: string, habitId: string) =>
    new Set(checkIns.all(userId).flatMap((record) => (record.habitId === habitId ? [record.date] : [])))

  const describe = (habit: HabitFields & Stored) => {
    const days = daysOf(habit.userId, habit.id)
    const dayBefore = (count: number) => dayKey(new Date(Date.now() - count * DAY_MS))
    const isKept = days.has(dayBefore(0))
    let currentStreak = isKept ? 1 : 0
    while (days.has(dayBefore(isKept ? currentStreak : currentStreak + 1))) currentStreak += 1
    const monday = (new Date().getDay() + 6) % 7
    return {
      ...habit,
      todayChecked: isKept,
      currentStreak,
      totalCount: days.size,
      weeklyCount: Array.from({ length: monday + 1 }, (_, back) => dayBefore(back)).filter((day) => days.has(day))
        .length,
    }
  }
  return new Hono<SignedIn>()
    .get('/records', (c) => {
      const { startDate = '', endDate = '9999' } = c.req.query()
      return c.json(checkIns.all(c.var.userId).filter(({ date }) => date >= startDate && date <= endDate))
    })
    .post('/:id/check-in', async (c) => {
      const habit = findOwn(habits, c.var.userId, c.req.param('id'), '习惯')
      const { date = dayKey() } = await readBody<CheckIn>(c)
      if (daysOf(c.var.userId, habit.id).has(date)) throw badRequest('今天已打卡')
      checkIns.insert(c.var.userId, { habitId: habit.id, date })
      return c.json({ creditReward: habit.creditReward ?? 0 })
    })
    .delete('/:id/check-in', (c) => {
      const day = c.req.query('date') ?? dayKey()
      const id = c.req.param('id')
      const record = checkIns.all(c.var.userId).find(({ habitId, date }) => habitId === id && date === day)
      if (record) checkIns.remove(record)
      return c.json({ message: 'ok' })
    })
    .route(
      '/',
      collection<HabitFields>(habits, {
        defaults: () => ({ icon: '⭐', frequencyType: 'daily', weeklyTarget: 1, isActive: true }),
        describe,
      }),
    )
}
