/** One check-in a day, with its rewards. */
import { Hono } from 'hono'
import { Refusal } from '../answers.ts'
import { dayKey } from '../dayKey.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'

interface CheckIn {
  date: string
  streakDays: number
}
const dayAgo = (days: number) => dayKey(Date.now() - days * 24 * 3600_000)

export function checkinRoutes(world: World) {
  const table = world.records.table<CheckIn>('checkIns')
  const onDay = (userId: string, day: string) => table.all(userId).find(({ date }) => date === day)

  return new Hono<SignedIn>()
    .get('/status', (c) => {
      const { userId } = c.var
      const current = onDay(userId, dayKey()) ?? onDay(userId, dayAgo(1))
      return c.json({
        todayCheckedIn: !!onDay(userId, dayKey()),
        totalCheckIns: table.all(userId).length,
        currentStreak: current?.streakDays ?? 0,
        last30Days: table
          .all(userId)
          .filter(({ date }) => date > dayAgo(30))
          .map(({ date, streakDays }) => ({ date, streakDays })),
      })
    })
    .post('/', (c) => {
      const { userId } = c.var
      if (onDay(userId, dayKey())) throw new Refusal(409, '今天已经签到过了', 'CHECKIN_ALREADY_DONE')
      const streakDays = (onDay(userId, dayAgo(1))?.streakDays ?? 0) + 1
      table.insert(userId, { date: dayKey(), streakDays })
      const [isStreak7, isStreak30] = [streakDays % 7 === 0, streakDays % 30 === 0]
      return c.json({ rewards: { storage: 1024 * 1024, credits: isStreak7 ? 50 : 10 }, isStreak7, isStreak30 })
    })
}
