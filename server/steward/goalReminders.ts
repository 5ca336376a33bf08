/** The daily reminder of a goal. It is sent in the chat, and phones get the reminders of the next week in advance. */
import { listTitles, pickForDay, quoted } from '../assistant/wording.ts'
import { listGoals, type Goal } from '../resources/goals.ts'
import { assistantSettingsOf, isProactive, validTimeOr } from '../settings/assistantSettings.ts'
import { dayAfter, userClock, type UserClock } from '../userClock.ts'
import type { World } from '../World.ts'
import type { RoutineRun } from './dailyRoutines.ts'
import { daysLeftOf, isWithinDates, openSteps } from './goalDays.ts'
import { sendProactiveMessage } from './sendProactiveMessage.ts'

/** False for a goal that is reached, paused or has no reminder. */
export const reminderHour = (goal: Goal): string | false =>
  goal.isActive && goal.reminderEnabled === true && validTimeOr('09:00', goal.reminderTime)

/** The reminder on a given day. Undefined before the goal begins and after its end. */
function reminderOn(goal: Goal, clock: UserClock, day: string): { type: string; body: string } | undefined {
  if (!isWithinDates(goal, clock, day)) return undefined
  const daysLeft = daysLeftOf(goal, clock, day)
  const open = openSteps(goal)
  if (daysLeft === 1)
    return {
      type: 'goal_deadline',
      body: open.length ? `明天到期，还差${listTitles(open, '步')}。` : '明天到期，看看它走到哪儿了。',
    }
  const next = open[0] && quoted(open[0])
  const words = next
    ? [`下一步是${next}，今天做一点就好。`, `今天从${next}开始吧。`, `${next}在等你，十分钟也算数。`]
    : ['今天也给它留一点时间。', '今天走一小步就好。', '想起它的时候，就去做十分钟。']
  return { type: 'goal_reminder', body: (daysLeft === 0 ? '今天是最后一天。' : '') + pickForDay(day, words) }
}

export function remindOfGoal(run: RoutineRun, goal: Goal): boolean {
  const reminder = reminderOn(goal, run.clock, run.day)
  if (!reminder) return false
  const { id, title } = goal
  const content = `${quoted(title)}：${reminder.body}`
  sendProactiveMessage(run, run.key, { content, noticeType: 'goal_reminder', noticeGoals: [{ id, title }] })
  return true
}

const DAYS_AHEAD = 7

/**
 * The reminders of the next week, which phones show by themselves. A reminder must have the same id in every response.
 * Otherwise the phone would get a reminder again that it has already shown or deleted.
 */
export function remindersAhead(world: World, userId: string, now = Date.now()) {
  const clock = userClock(world, userId)
  if (!isProactive(assistantSettingsOf(world).read(userId))) return []
  return listGoals(world, userId).flatMap((goal) => {
    const hour = reminderHour(goal)
    if (!hour) return []
    return Array.from({ length: DAYS_AHEAD + 1 }, (_, ahead) => dayAfter(clock.day(now), ahead)).flatMap((day) => {
      const at = clock.at(day, hour)
      const reminder = reminderOn(goal, clock, day)
      if (!reminder || at <= now || at > now + DAYS_AHEAD * 24 * 3600_000) return []
      const { id: goalId, title } = goal
      // Removes the backslashes of markdown, which notifications on a phone don't support.
      const body = reminder.body.replace(/\\(.)/g, '$1')
      return [{ ...reminder, id: `${goalId}_${day}`, title, body, scheduledAt: new Date(at).toISOString(), goalId }]
    })
  })
}
