/**
 * All that 小汐 has said it does by itself at an hour: when, until when it is made up for after the server was off, for
 * whom, and what it does. `keepDuties.ts` looks at the clock for them, in this order.
 */
import { permissionsOf } from '../cloudtasks/permissions.ts'
import { clearWhatIsOver } from '../resources/clearing.ts'
import { listGoals } from '../resources/goals.ts'
import { cares, hourOr, isQuiet, quietHoursOf, type AssistantSettings } from '../settings/assistantSettings.ts'
import type { UserClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { bringBriefing } from './bringBriefing.ts'
import { bringDiary } from './bringDiary.ts'
import { bringInsight } from './bringInsight.ts'
import { bringReview } from './bringReview.ts'
import { careForGoals } from './careForGoals.ts'
import { reminderHour, remindOfGoal } from './goalReminders.ts'
import { startResearch } from './startResearch.ts'

export interface Duty {
  /** For good: what was done is kept under it. */
  name: string
  /** HH:mm by the user's clock. False for whom it doesn't concern. */
  hour: string | false
  /** What a new account has. Any other hour was set by its user. */
  usual?: string
  /** HH:mm, from which on it waits for its next day. */
  until: string
  isItsDay?: (day: string) => boolean
  /** False when there was nothing to tell. */
  keep: (turn: Turn) => boolean
  /** When the record was changed that names the hour, where that is not the settings alone. */
  changedAt?: string
}

export interface Turn {
  world: World
  userId: string
  settings: AssistantSettings
  clock: UserClock
  /** The user's day, and the moment itself. */
  day: string
  now: number
  /** The same when a killed server begins anew: what is made under it is made once. */
  key: string
}

const MIDNIGHT = '24:00'
const CARE = '10:00'

export function dutiesOf(world: World, userId: string, settings: AssistantSettings): Duty[] {
  const briefing = hourOr('06:00', settings.morningGreetingTime)
  const insight = hourOr('09:00', settings.starInsightTime)
  const quiet = quietHoursOf(settings)
  const care = isQuiet(settings, CARE) ? quiet.end : CARE
  const { egressMode, privacy } = permissionsOf(world, userId)
  const mayResearch = world.web && egressMode === 'open' && settings.remoteJobPermissions?.proactiveResearch
  return [
    {
      name: 'diary',
      hour: settings.enableAutoDiary !== false && hourOr('03:00', settings.autoDiaryTime),
      usual: '03:00',
      until: MIDNIGHT,
      keep: bringDiary,
    },
    { name: 'clearing', hour: '04:00', usual: '04:00', until: MIDNIGHT, keep: clearUp },
    {
      name: 'briefing',
      hour: cares(settings) && settings.enableMorningGreeting === true && briefing,
      usual: '06:00',
      until: threeHoursAfter(briefing),
      keep: bringBriefing,
    },
    {
      name: 'insight',
      hour: settings.enableStarInsight !== false && privacy.diaries && insight,
      usual: '09:00',
      until: threeHoursAfter(insight),
      isItsDay: isMonday,
      keep: bringInsight,
    },
    {
      name: 'research',
      hour: cares(settings) && mayResearch === true && '08:00',
      until: MIDNIGHT,
      keep: startResearch,
    },
    ...listGoals(world, userId).map((goal): Duty => {
      const hour = cares(settings) && reminderHour(goal)
      return {
        name: `reminder:${goal.id}`,
        hour,
        until: threeHoursAfter(hour || MIDNIGHT),
        keep: (turn) => remindOfGoal(turn, goal),
        changedAt: goal.updatedAt,
      }
    }),
    {
      name: 'care',
      hour: cares(settings) && care,
      usual: CARE,
      until: quiet.start > care ? quiet.start : MIDNIGHT,
      keep: careForGoals,
    },
    {
      name: 'review',
      hour: cares(settings) && settings.enableEveningReview === true && hourOr('18:00', settings.eveningReviewTime),
      usual: '18:00',
      until: MIDNIGHT,
      keep: bringReview,
    },
  ]
}

function clearUp({ world, userId }: Turn): boolean {
  clearWhatIsOver(world, userId).catch((error: unknown) => console.error('clearing', error))
  return true
}

const isMonday = (day: string): boolean => new Date(day).getUTCDay() === 1

function threeHoursAfter(time: string): string {
  const hour = Number(time.slice(0, 2)) + 3
  return hour < 24 ? `${String(hour).padStart(2, '0')}${time.slice(2)}` : MIDNIGHT
}
