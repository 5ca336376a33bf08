/** One check-in a day, with its rewards. */
import { Hono } from 'hono'
import { creditsOf } from '../credits.ts'
import { ApiError } from '../http/errors.ts'
import type { SignedIn } from '../session.ts'
import { dayAfter, userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { grantStorage, MB } from './storageGrants.ts'

interface CheckIn {
  date: string
  streakDays: number
}

const EVERY_DAY = { storage: 50 * MB, credits: 100 }
/** Extra rewards each time a streak has grown by this many days. */
const STREAKS = [
  { days: 7, storage: 500 * MB, credits: 1000 },
  { days: 30, storage: 2048 * MB, credits: 5000 },
]

export function checkinRoutes(world: World) {
  const table = world.records.table<CheckIn>('checkIns')
  const onDay = (userId: string, day: string) => table.all(userId).find(({ date }) => date === day)

  return new Hono<SignedIn>()
    .get('/status', (c) => {
      const { userId } = c.var
      const today = userClock(world, userId).day()
      const current = onDay(userId, today) ?? onDay(userId, dayAfter(today, -1))
      return c.json({
        todayCheckedIn: !!onDay(userId, today),
        totalCheckIns: table.all(userId).length,
        currentStreak: current?.streakDays ?? 0,
        last30Days: table
          .all(userId)
          .filter(({ date }) => date > dayAfter(today, -30))
          .map(({ date, streakDays }) => ({ date, streakDays })),
      })
    })
    .post('/', (c) => {
      const { userId } = c.var
      const today = userClock(world, userId).day()
      if (onDay(userId, today)) throw new ApiError(409, '今天已经签到过了', 'CHECKIN_ALREADY_DONE')
      const streakDays = (onDay(userId, dayAfter(today, -1))?.streakDays ?? 0) + 1
      table.insert(userId, { date: today, streakDays })

      const credits = creditsOf(world, userId)
      credits.earn(EVERY_DAY.credits, { scene: 'system', label: '每日签到', month: today.slice(0, 7) })
      grantStorage(world, userId, EVERY_DAY.storage, '每日签到')
      const reached = STREAKS.filter(({ days }) => streakDays % days === 0)
      for (const { days, ...extra } of reached) {
        const label = `连续签到 ${days} 天`
        credits.earn(extra.credits, { scene: 'system', label })
        grantStorage(world, userId, extra.storage, label)
      }
      const [isStreak7, isStreak30] = STREAKS.map((streak) => reached.includes(streak))
      return c.json({ rewards: EVERY_DAY, isStreak7, isStreak30 })
    })
}
