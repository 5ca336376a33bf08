import { ApiError } from '@/core/http/ApiError'
import { toLocalDateKey } from '@/core/text/dateTexts'
import type { GrowthReward } from '@/services/dispatchGrowthAward'
import { SystemApi } from '@/services/SystemApi'

const DAILY_USES = [
  ['/diaries', 'daily_diary'],
  ['/create-diary', 'daily_diary'],
  ['/diary-detail', 'daily_diary'],
  ['/goals', 'daily_goal'],
  ['/create-goal', 'daily_goal'],
  ['/goal-detail', 'daily_goal'],
  ['/todos', 'daily_todo'],
  ['/habits', 'daily_habit'],
  ['/workout', 'daily_workout'],
  ['/focus', 'daily_focus'],
  ['/mindfulness', 'daily_mindfulness'],
  ['/drive', 'daily_drive'],
  ['/daily-digest', 'daily_digest'],
] as const

/** The claims sent since the app was started, as "user:day:claim". */
const sent = new Set<string>()

/** Claims the awards for today's login and for the first use of the feature at `path`, once per user and day. */
export function sendDailyClaims(userId: string, path: string, show: (award: GrowthReward) => void): void {
  const claim = (name: string, send: () => Promise<GrowthReward>) => {
    const key = `${userId}:${toLocalDateKey()}:${name}`
    if (sent.has(key)) return
    sent.add(key)
    send().then(show, (failure: unknown) => {
      // Nothing was sent while offline, so the next page change tries again.
      if (failure instanceof ApiError && failure.code === 'OFFLINE') sent.delete(key)
    })
  }
  claim('daily_login', SystemApi.claimDailyLogin)
  const use = DAILY_USES.find(([prefix]) => path === prefix || path.startsWith(`${prefix}/`))?.[1]
  if (use) claim(use, () => SystemApi.claimDailyUse(use))
}
