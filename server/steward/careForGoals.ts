/** 小汐 asks after goals that end soon, and after those that nobody has touched for long. */
import { messagesOf } from '../messages.ts'
import type { Goal } from '../resources/goals.ts'
import { todosOf } from '../resources/todos.ts'
import { daysBetween, userClock } from '../userClock.ts'
import type { Turn } from './duties.ts'
import { daysLeftOf, goalsUnderWay, hasBegun } from './goalDays.ts'
import { say, wasSaid } from './say.ts'
import { daysLeftText, ofDay, quoted } from './wording.ts'

const SOON_DAYS = 3
const REST_DAYS = 14

/** Above the user's daily limit only the ends are told: a goal that rests waits for another day. */
export function careForGoals(turn: Turn): boolean {
  const { world, userId, day, settings } = turn
  const clock = userClock(world, userId)
  const goals = goalsUnderWay(world, userId, clock, day).filter((goal) => hasBegun(goal, clock, day))
  const leftOf = (goal: Goal) => daysLeftOf(goal, clock, day) ?? Infinity

  // A new end, and a new rest, are told anew.
  const ending = goals
    .filter((goal) => leftOf(goal) <= SOON_DAYS)
    .map((goal) => ({ goal, key: `goal_deadline:${goal.id}:${goal.targetDate}` }))
    .filter(({ key }) => !wasSaid(turn, key))
  const resting = goals
    .filter((goal) => leftOf(goal) > SOON_DAYS)
    .map((goal) => ({ goal, since: lastMoveOf(turn, goal) }))
    .map(({ goal, since }) => ({
      goal,
      days: daysBetween(clock.day(since), day),
      key: `goal_stagnation:${goal.id}:${since}`,
    }))
    .filter(({ days, key }) => days >= REST_DAYS && !wasSaid(turn, key))
    .sort((a, b) => b.days - a.days)
    .slice(0, Math.max(settings.maxProactivePerDay - ending.length, 0))

  for (const { goal, key } of ending) {
    const left = goal.keyResults.filter(({ completed }) => !completed).length
    const rest = left ? `，还剩 ${left} 个关键结果` : ''
    const content = `${quoted(goal.title)}${daysLeftText(leftOf(goal))}${rest}。${ofDay(day, ENDING)}`
    say(turn, key, { ...noticeOf('goal_deadline', goal), content })
  }
  for (const { goal, days, key } of resting) {
    const content = `${quoted(goal.title)}有 ${days} 天没有动静了。${ofDay(day, RESTING)}`
    say(turn, key, { ...noticeOf('goal_stagnation', goal), content })
  }
  return ending.length + resting.length > 0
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
  '要是不再想要它了，放下也可以。',
  '是卡住了，还是只是忙？和我说说。',
]

/** A step of its own, or one of its todos or jottings. */
function lastMoveOf({ world, userId }: Turn, goal: Goal): number {
  const isOfGoal = ({ goalId }: { goalId: string | null }) => goalId === goal.id
  const jottings = messagesOf(world)
    .all(userId)
    .filter(({ source }) => source === 'daily_note')
  const moves = [...todosOf(world).all(userId), ...jottings].filter(isOfGoal).map(({ updatedAt }) => updatedAt)
  const moments = [goal.createdAt, goal.createdDate, goal.lastUpdate, ...moves].map((move) => Date.parse(move ?? ''))
  return Math.max(...moments.filter((moment) => !Number.isNaN(moment)))
}
