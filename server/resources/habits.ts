/** Habits and the days on which they were done, in the user's time zone. */
import { Hono } from 'hono'
import { creditsOf } from '../credits.ts'
import { badRequest } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import { dayAfter, mondayOf, userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { findOwn, insertOnce } from './collection.ts'

interface HabitFields {
  clientId?: string
  name: string
  icon?: string
  description?: string
  /** "daily" or "weekly" */
  frequencyType?: string
  weeklyTarget?: number
  /** YYYY-MM-DD, or empty for no limit. */
  startDate?: string
  endDate?: string
  reminderEnabled?: boolean
  /** HH:mm */
  reminderTime?: string
  /** The day of the latest reminder. */
  remindedOn?: string
  isActive?: boolean
  /** The credits for a check-in. A check-in for an earlier day earns none. Users can't set this. */
  creditReward?: number
  /** The habit is part of a campaign, so its name, description and dates can't be changed. */
  isRewardLocked?: boolean
}
export type Habit = HabitFields & Stored

interface HabitDay {
  habitId: string
  date: string
}

export const habitsOf = (world: World) => world.records.table<HabitFields>('habits')

const MAKEUP_DAYS = 7

/** Functions that read a user's habits and check-ins. `now` decides which day is today. */
export function habitTracker(world: World, userId: string, now = Date.now()) {
  const clock = userClock(world, userId)
  const today = clock.day(now)
  const checkIns = world.records.table<HabitDay>('habitCheckIns')
  const daysOf = (habitId: string) =>
    new Set(checkIns.all(userId).flatMap((record) => (record.habitId === habitId ? [record.date] : [])))

  const describe = (habit: Habit) => {
    const days = daysOf(habit.id)
    const todayChecked = days.has(today)
    let currentStreak = todayChecked ? 1 : 0
    while (days.has(dayAfter(today, -(todayChecked ? currentStreak : currentStreak + 1)))) currentStreak += 1
    const monday = mondayOf(today)
    return {
      ...habit,
      isActive: habit.isActive !== false && (!habit.endDate || habit.endDate >= today),
      todayChecked,
      currentStreak,
      totalCount: days.size,
      weeklyCount: [...days].filter((day) => day >= monday && day <= today).length,
    }
  }
  return { today, time: clock.time(now), checkIns, daysOf, describe }
}

/**
 * Pays the credits for a check-in, but only once for each habit and day, even if the check-in is undone and repeated.
 */
function reward(world: World, { userId, id: habitId, name, creditReward = 0 }: Habit, date: string): number {
  const rewards = world.records.table<HabitDay>('habitRewards')
  if (!creditReward || rewards.all(userId).some((paid) => paid.habitId === habitId && paid.date === date)) return 0
  rewards.insert(userId, { habitId, date })
  const month = date.slice(0, 7)
  creditsOf(world, userId).earn(creditReward, { scene: 'habit_checkin', label: `打卡：${name}`, month })
  return creditReward
}

/** Checks in for a day, by default today. Returns the credits that were paid. */
export function checkIn(world: World, userId: string, habitId: string, wanted?: string): { creditReward: number } {
  const habit = findOwn(habitsOf(world), userId, habitId, '习惯')
  const { today, checkIns, daysOf } = habitTracker(world, userId)
  const date = wanted ?? today
  if (!isDay(date)) throw badRequest('日期格式不正确')
  if (date > today) throw badRequest('还没到这一天，不能提前打卡')
  if (date < dayAfter(today, -MAKEUP_DAYS)) throw badRequest('仅支持补最近 7 天')
  if ((habit.startDate && date < habit.startDate) || (habit.endDate && date > habit.endDate))
    throw badRequest('这一天不在习惯的活动周期内')
  if (daysOf(habit.id).has(date)) throw badRequest(date === today ? '今天已打卡' : '这一天已打卡')
  checkIns.insert(userId, { habitId: habit.id, date })
  return { creditReward: date === today ? reward(world, habit, date) : 0 }
}

function editable(world: World, userId: string, body: Partial<HabitFields>, known?: Habit): Partial<HabitFields> {
  const fields = readHabit(body, known)
  const { reminderTime } = { ...known, ...fields }
  const { today, time } = habitTracker(world, userId)
  // If the reminder's time has already passed today, the first reminder comes tomorrow.
  return { ...fields, remindedOn: reminderTime && reminderTime <= time ? today : '' }
}

export function createHabit(world: World, userId: string, { clientId, ...body }: Partial<HabitFields>): Habit {
  const fields = { name: '', ...editable(world, userId, body), ...(clientId && { clientId }) }
  if (!fields.name) throw badRequest('请填写习惯名称')
  return insertOnce(habitsOf(world), userId, fields).record
}

export function changeHabit(world: World, habit: Habit, body: Partial<HabitFields>): Habit {
  return habitsOf(world).update(habit, editable(world, habit.userId, body, habit))
}

export function habitRoutes(world: World) {
  const habits = habitsOf(world)
  return new Hono<SignedIn>()
    .get('/records', (c) => {
      const { startDate = '', endDate = '9999' } = c.req.query()
      const { checkIns } = habitTracker(world, c.var.userId)
      return c.json(checkIns.all(c.var.userId).filter(({ date }) => date >= startDate && date <= endDate))
    })
    .post('/:id/check-in', async (c) => {
      const { date } = await readBody<HabitDay>(c)
      return c.json(checkIn(world, c.var.userId, c.req.param('id'), date))
    })
    .delete('/:id/check-in', (c) => {
      const { today, checkIns } = habitTracker(world, c.var.userId)
      const day = c.req.query('date') ?? today
      const id = c.req.param('id')
      const record = checkIns.all(c.var.userId).find(({ habitId, date }) => habitId === id && date === day)
      if (record) checkIns.remove(record)
      return c.json({ message: 'ok' })
    })
    .post('/', async (c) => {
      const { userId } = c.var
      return c.json(habitTracker(world, userId).describe(createHabit(world, userId, await readBody(c))), 201)
    })
    .on(['PUT', 'PATCH'], '/:id', async (c) => {
      const { userId } = c.var
      const habit = findOwn(habits, userId, c.req.param('id'), '习惯')
      return c.json(habitTracker(world, userId).describe(changeHabit(world, habit, await readBody(c))))
    })
    .delete('/:id', (c) => {
      habits.remove(findOwn(habits, c.var.userId, c.req.param('id'), '习惯'))
      return c.json({ message: 'ok' })
    })
    .get('/', (c) => {
      const { describe } = habitTracker(world, c.var.userId)
      return c.json(habits.all(c.var.userId).map(describe))
    })
    .get('/:id', (c) => {
      const habit = findOwn(habits, c.var.userId, c.req.param('id'), '习惯')
      return c.json(habitTracker(world, c.var.userId).describe(habit))
    })
}

const isDay = (value: unknown): value is string =>
  typeof value === 'string' && /^\d{4}-\d\d-\d\d$/.test(value) && !Number.isNaN(Date.parse(value))

/** Reads the fields that a user may change. `creditReward` is not one of them. */
function readHabit(body: Partial<HabitFields>, known?: Habit): Partial<HabitFields> {
  const changes: Partial<HabitFields> = {}
  const { name, icon, description, frequencyType, weeklyTarget, startDate, endDate } = body
  if (icon !== undefined) changes.icon = asText(icon) || '⭐'
  if (frequencyType !== undefined) changes.frequencyType = frequencyType === 'weekly' ? 'weekly' : 'daily'
  if (weeklyTarget !== undefined) changes.weeklyTarget = Math.min(7, Math.max(1, Math.round(Number(weeklyTarget)) || 1))
  if (body.reminderEnabled !== undefined) changes.reminderEnabled = body.reminderEnabled === true
  if (/^([01]\d|2[0-3]):[0-5]\d$/.test(asText(body.reminderTime))) changes.reminderTime = body.reminderTime

  const isFixed = [name, description, startDate, endDate].some((value) => value !== undefined) && known?.isRewardLocked
  if (isFixed) throw badRequest('签到送积分活动的名称、描述和活动周期不可修改')
  if (name !== undefined) {
    changes.name = asText(name).trim()
    if (!changes.name) throw badRequest('请填写习惯名称')
  }
  if (description !== undefined) changes.description = asText(description).trim()
  for (const [field, day] of Object.entries({ startDate, endDate }))
    if (day !== undefined) {
      if (day && !isDay(day)) throw badRequest('日期格式不正确')
      changes[field as 'startDate' | 'endDate'] = day || ''
    }
  const { startDate: start, endDate: end } = { ...known, ...changes }
  if (start && end && start > end) throw badRequest('结束日期不能早于开始日期')
  return changes
}
