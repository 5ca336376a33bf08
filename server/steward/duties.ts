/**
 * What 小汐 does by itself every day ("duties"): at what time, until when it is made up for if the server was off, for
 * which users, and what it does. `keepDuties.ts` runs the duties in this order.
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
  /** Must never be changed, because what was done is stored under this name. */
  name: string
  /** HH:mm in the user's time zone. False if the duty is switched off. */
  hour: string | false
  /** The default of `hour`. Any other time was set by the user. */
  usual?: string
  /** HH:mm. After this time, a missed duty isn't made up for any more on the same day. */
  until: string
  isItsDay?: (day: string) => boolean
  /** Does the work. Returns false if there was nothing to do. */
  keep: (run: DutyRun) => boolean
  /** When the record that contains the time was changed, if that isn't the settings. */
  changedAt?: string
}

export interface DutyRun {
  world: World
  userId: string
  settings: AssistantSettings
  clock: UserClock
  /** The date in the user's time zone, and the present time. */
  day: string
  now: number
  /**
   * The key of this run. After a crash, the duty runs again with the same key, and nothing is created twice under one
   * key.
   */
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
        keep: (run) => remindOfGoal(run, goal),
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

function clearUp({ world, userId }: DutyRun): boolean {
  clearWhatIsOver(world, userId).catch((error: unknown) => console.error('clearing', error))
  return true
}

const isMonday = (day: string): boolean => new Date(day).getUTCDay() === 1

function threeHoursAfter(time: string): string {
  const hour = Number(time.slice(0, 2)) + 3
  return hour < 24 ? `${String(hour).padStart(2, '0')}${time.slice(2)}` : MIDNIGHT
}
