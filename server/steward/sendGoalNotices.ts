/** Sends messages about goals that end soon, and about goals without progress for a long time. */
import { endText, pickForDay, quoted } from '../assistant/wording.ts'
import { messagesOf } from '../messages.ts'
import type { Goal } from '../resources/goals.ts'
import { isJotting } from '../resources/notes.ts'
import { todosOf } from '../resources/todos.ts'
import { dayAfter, daysBetween } from '../userClock.ts'
import type { RoutineRun } from './dailyRoutines.ts'
import { daysLeftOf, goalsUnderWay, openSteps } from './goalDays.ts'
import { reminderHour } from './goalReminders.ts'
import { sendProactiveMessage, sentMessageKeys } from './sendProactiveMessage.ts'

const SOON_DAYS = 3
const REST_DAYS = 14

/**
 * If there are more messages than the user's daily limit, those about ending goals come first. The others wait for
 * another day.
 */
export function sendGoalNotices(run: RoutineRun): boolean {
  const { clock, day, settings } = run
  const goals = goalsUnderWay(run)
    // Goals created today are left out: the user knows when they end.
    .filter(({ createdAt }) => clock.day(createdAt) < day)
    .map((goal) => ({ goal, daysLeft: daysLeftOf(goal, clock, day) }))
  const said = [...sentMessageKeys(run)]

  const ending = goals
    .filter(({ daysLeft }) => daysLeft <= SOON_DAYS)
    // On the last two days, the end is mentioned by the goal's own reminder, if it has one.
    .filter(({ goal, daysLeft }) => daysLeft > 1 || !isReminded(run, goal, said))
    // The key contains the end date, so the message is sent again if that date changes.
    .map((each) => ({ ...each, key: `goal_deadline:${each.goal.id}:${each.goal.targetDate}` }))
    .filter(({ key }) => !said.includes(key))
  const resting = goals
    .filter(({ daysLeft }) => daysLeft > SOON_DAYS)
    .map(({ goal }) => ({ goal, since: lastMoveOf(run, goal), kind: `goal_stagnation:${goal.id}:` }))
    .map((each) => ({ ...each, days: daysBetween(clock.day(each.since), day) }))
    // The key of each such message ends with the time of the goal's last progress. The user gets another message about
    // this goal only after newer progress.
    .filter(({ kind, since }) => !said.some((key) => key.startsWith(kind) && Number(key.slice(kind.length)) >= since))
    .filter(({ days }) => days >= REST_DAYS)
    .sort((a, b) => b.days - a.days)
    .slice(0, Math.max(settings.maxProactivePerDay - ending.length, 0))

  for (const [at, { goal, daysLeft, key }] of ending.entries()) {
    const left = openSteps(goal).length
    const rest = left ? `，还有 ${left} 项关键成果没完成` : ''
    const content = `${quoted(goal.title)}${endText(day, daysLeft)}${rest}。${pickForDay(dayAfter(day, at), ENDING)}`
    sendProactiveMessage(run, key, { ...noticeOf('goal_deadline', goal), content })
  }
  for (const [at, { goal, days, kind, since }] of resting.entries()) {
    const content = `${quoted(goal.title)}有 ${days} 天没有动静了。${pickForDay(dayAfter(day, at), RESTING)}`
    sendProactiveMessage(run, kind + since, { ...noticeOf('goal_stagnation', goal), content })
  }
  return ending.length + resting.length > 0
}

/**
 * Whether the user gets the goal's own reminder today. If its time has passed, this checks that it was really sent: the
 * server may have been off at that time.
 */
function isReminded({ clock, day, now }: RoutineRun, goal: Goal, said: readonly string[]): boolean {
  const hour = reminderHour(goal)
  return !!hour && (hour > clock.time(now) || said.some((key) => key.startsWith(`reminder:${goal.id}_${day}_`)))
}

const noticeOf = (kind: string, { id, title }: Goal) => ({
  noticeType: kind,
  cardType: `proactive:${kind}`,
  goalId: id,
  noticeGoals: [{ id, title }],
})

const ENDING = [
  '来得及的，先挑最要紧的一步。',
  '时间不够也没关系，可以把日子往后挪一挪。',
  '看看还差哪一步，我陪你收尾。',
]
const RESTING = [
  '还想继续的话，今天做一小步就好。',
  '如果它已经不重要了，放下也可以。',
  '是卡住了，还是只是忙？和我说说。',
]

/** When the goal itself, or one of its todos or jottings, was last changed. */
function lastMoveOf({ world, userId }: RoutineRun, goal: Goal): number {
  const isOfGoal = ({ goalId }: { goalId: string | null }) => goalId === goal.id
  const jottings = messagesOf(world).all(userId).filter(isJotting)
  const moves = [...todosOf(world).all(userId), ...jottings].filter(isOfGoal).map(({ updatedAt }) => updatedAt)
  const moments = [goal.createdAt, goal.createdDate, goal.lastUpdate, ...moves].map((move) => Date.parse(move ?? ''))
  return Math.max(...moments.filter((moment) => !Number.isNaN(moment)))
}
