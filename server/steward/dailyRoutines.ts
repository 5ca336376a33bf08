/**
 * The list of what 小汐 does by itself every day, and at what time. `runDailyRoutines.ts` runs the routines in this
 * order.
 */
import { permissionsOf } from '../cloudtasks/permissions.ts'
import { deleteExpiredRecords } from '../resources/deleteExpiredRecords.ts'
import { listGoals } from '../resources/goals.ts'
import {
  isProactive,
  isQuiet,
  quietHoursOf,
  validTimeOr,
  type AssistantSettings,
} from '../settings/assistantSettings.ts'
import type { UserClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { createInsight } from './createInsight.ts'
import { reminderHour, remindOfGoal } from './goalReminders.ts'
import { sendBriefing } from './sendBriefing.ts'
import { sendDiary } from './sendDiary.ts'
import { sendGoalNotices } from './sendGoalNotices.ts'
import { sendReview } from './sendReview.ts'
import { startResearch } from './startResearch.ts'
import { suggestTimedTasks } from './suggestTimedTasks.ts'

export interface DailyRoutine {
  /** Never rename a routine: its last run is stored under this name, so it could run twice on the same day. */
  name: string
  /** HH:mm in the user's time zone. False if the routine is switched off. */
  hour: string | false
  /** The default time. If `hour` is different, the user has changed it. */
  usual?: string
  /** HH:mm. If the server was off at `hour`, the routine still runs on the same day until this time. */
  until: string
  isItsDay?: (day: string) => boolean
  /** Does the work. Returns false if there was nothing to do. */
  perform: (run: RoutineRun) => boolean
  /**
   * Only for the reminder of a goal: when the goal was last changed. If its new reminder time had already passed then,
   * the first reminder comes on the next day.
   */
  changedAt?: string
}

export interface RoutineRun {
  world: World
  userId: string
  settings: AssistantSettings
  clock: UserClock
  /** The date in the user's time zone, and the present time. */
  day: string
  now: number
  /**
   * The key of this run. After a crash, the routine runs again with the same key, and nothing is created twice under
   * one key.
   */
  key: string
}

const MIDNIGHT = '24:00'
const CARE = '10:00'

export function dailyRoutinesOf(world: World, userId: string, settings: AssistantSettings): DailyRoutine[] {
  const briefing = validTimeOr('06:00', settings.morningGreetingTime)
  const insight = validTimeOr('09:00', settings.starInsightTime)
  const quiet = quietHoursOf(settings)
  const care = isQuiet(settings, CARE) ? quiet.end : CARE
  const { egressMode, privacy } = permissionsOf(world, userId)
  const mayResearch = world.web && egressMode === 'open' && settings.remoteJobPermissions?.proactiveResearch
  return [
    {
      name: 'diary',
      hour: settings.enableAutoDiary !== false && validTimeOr('03:00', settings.autoDiaryTime),
      usual: '03:00',
      until: MIDNIGHT,
      perform: sendDiary,
    },
    { name: 'clearing', hour: '04:00', usual: '04:00', until: MIDNIGHT, perform: clearUp },
    {
      name: 'suggestion',
      hour: isProactive(settings) && '05:00',
      usual: '05:00',
      until: MIDNIGHT,
      perform: suggestTimedTasks,
    },
    {
      name: 'briefing',
      hour: isProactive(settings) && settings.enableMorningGreeting === true && briefing,
      usual: '06:00',
      until: threeHoursAfter(briefing),
      perform: sendBriefing,
    },
    {
      name: 'insight',
      hour: settings.enableStarInsight !== false && privacy.diaries && insight,
      usual: '09:00',
      until: threeHoursAfter(insight),
      isItsDay: isMonday,
      perform: createInsight,
    },
    {
      name: 'research',
      hour: isProactive(settings) && mayResearch === true && '08:00',
      until: MIDNIGHT,
      perform: startResearch,
    },
    ...listGoals(world, userId).map((goal): DailyRoutine => {
      const hour = isProactive(settings) && reminderHour(goal)
      return {
        name: `reminder:${goal.id}`,
        hour,
        until: threeHoursAfter(hour || MIDNIGHT),
        perform: (run) => remindOfGoal(run, goal),
        changedAt: goal.updatedAt,
      }
    }),
    {
      name: 'care',
      hour: isProactive(settings) && care,
      usual: CARE,
      until: quiet.start > care ? quiet.start : MIDNIGHT,
      perform: sendGoalNotices,
    },
    {
      name: 'review',
      hour:
        isProactive(settings) &&
        settings.enableEveningReview === true &&
        validTimeOr('18:00', settings.eveningReviewTime),
      usual: '18:00',
      until: MIDNIGHT,
      perform: sendReview,
    },
  ]
}

function clearUp({ world, userId }: RoutineRun): boolean {
  deleteExpiredRecords(world, userId).catch((error: unknown) => console.error('clearing', error))
  return true
}

const isMonday = (day: string): boolean => new Date(day).getUTCDay() === 1

function threeHoursAfter(time: string): string {
  const hour = Number(time.slice(0, 2)) + 3
  return hour < 24 ? `${String(hour).padStart(2, '0')}${time.slice(2)}` : MIDNIGHT
}
