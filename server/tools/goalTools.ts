/** Tools for goals: creating and changing them, their key results and their progress. */
import { randomUUID } from 'node:crypto'
import { z } from 'zod'
import { listTitles, quoted } from '../assistant/wording.ts'
import { badRequest } from '../http/errors.ts'
import { proposeRemoval } from '../proposals/changeProposals.ts'
import { propose } from '../proposals/proposals.ts'
import { createGoal, describeGoal, goalsOf, listGoals, type Goal, type KeyResult } from '../resources/goals.ts'
import { findNotDeleted } from '../resources/trash.ts'
import { dayAfter, dayOf, daysBetween, dayText, userClock } from '../userClock.ts'
import { day, naming, words } from './fields.ts'
import { tool } from './Tool.ts'

/** The default length of a goal, as in the app's own form. */
const USUAL_DAYS = 90

/**
 * Goals that were only changed use this event, too.
 */
const cardOf = (goal: Goal) => ({ event: 'goal_created', card: { ...describeGoal(goal), type: 'goal' } })

/** For example 到2027年12月31日. Without the year if it is the present one. */
const untilOf = (today: string, end: string): string =>
  `到${end.slice(0, 4) === today.slice(0, 4) ? '' : `${end.slice(0, 4)}年`}${dayText(end)}`

/**
 * `from` is the number of key results that the goal already has: with three of them, the new ones
 * get the orders 3, 4 and so on.
 */
const newResults = (texts: readonly string[], from = 0) =>
  texts.map((text, at) => ({ id: randomUUID(), text, completed: false, order: from + at }))

export const createGoalTool = tool({
  name: 'create_goal',
  description: '定一个目标，写明到哪天为止',
  input: z.object({
    title: naming,
    targetDate: day.optional(),
    description: words.optional(),
    keyResults: z.array(words).max(10).optional().describe('关键结果：一步一步做到它'),
  }),
  run({ world, userId, clientId }, { title, targetDate, description = '', keyResults = [] }) {
    const today = userClock(world, userId).day()
    // Without a date, the goal ends 90 days after today, and `days` becomes 91.
    const end = targetDate ?? dayAfter(today, USUAL_DAYS)
    // The last day counts, too: a goal that ends today has one day left.
    const days = daysBetween(today, end) + 1
    // Holds only what a repeated request may change. What belongs to the creation is added in
    // `fields`.
    const told = { title, description, targetDate: end, daysLeft: days, totalDays: days }
    const fields = { ...told, createdDate: today, category: '自定义', clientId, keyResults: newResults(keyResults) }
    const { record, growthReward } = createGoal(world, userId, fields)
    // Without a `growthReward`, the returned record is updated with `told`, so that a title or
    // date edited in a repeated request takes effect. `fields` isn't used for this, because it
    // would replace the creation date and the key results, including those already completed.
    const goal = growthReward ? record : goalsOf(world).update(record, told)
    const until = untilOf(today, end)
    const said = targetDate
      ? `目标定好了：${quoted(title)}，${until}。`
      : `目标定好了：${quoted(title)}。没说期限，先放三个月，${until}。`
    const known = description && `${description}，也记着了。`
    return { said: said + known, data: describeGoal(goal), card: cardOf(goal) }
  },
})

/**
 * Decides only the tone of the answer. The progress is saved in the same way.
 */
const SETBACK = /挂了|没[过考做写]|不及格|退步|[胖重]了|反弹/

export const noteProgress = tool({
  name: 'note_goal_progress',
  description: '把一步进展记在目标里',
  input: z.object({ id: z.string(), progress: words }),
  run({ world, userId }, { id, progress }) {
    const goal = findNotDeleted(goalsOf(world), userId, id, '目标')
    // `isNoted` recognises notes by this form, a day followed by a full-width colon. If it changes
    // here, `stepsOf` no longer finds them.
    const line = `${dayText(userClock(world, userId).day())}：${progress}`
    // The new line goes to the end, because `stepsOf` takes the last lines as the latest. The
    // filter prevents a blank first line if the description is empty.
    const changed = goalsOf(world).update(goal, {
      description: [goal.description, line].filter(Boolean).join('\n'),
      lastUpdate: new Date().toISOString(),
    })
    return {
      said: `${SETBACK.test(progress) ? '没关系，慢慢来' : '又近了一步'}。记在${quoted(goal.title)}里了：${progress}。`,
      data: describeGoal(changed),
      card: cardOf(changed),
    }
  },
})

export const changeGoal = tool({
  name: 'change_goal',
  description: '给目标改名、改截止日期，加上关键结果，或勾掉做到的',
  input: z.object({
    id: z.string(),
    title: naming.optional(),
    targetDate: day.optional(),
    newKeyResults: z.array(words).max(10).optional(),
    doneKeyResults: z.array(z.string()).optional().describe('做到了的，它们的 id 或原文'),
  }),
  run({ world, userId }, { id, title, targetDate, newKeyResults = [], doneKeyResults = [] }) {
    const today = userClock(world, userId).day()
    const goal = findNotDeleted(goalsOf(world), userId, id, '目标')
    const added = newResults(newKeyResults, goal.keyResults.length)
    // A key result is meant by its id or by its exact text, so two with the same text are both
    // ticked off.
    const isDone = (each: KeyResult) => doneKeyResults.some((said) => said === each.id || said === each.text)
    // Throws before anything is saved. It is enough that one entry matches; entries that match
    // nothing are then ignored.
    if (doneKeyResults.length && !goal.keyResults.some(isDone)) throw badRequest('这个目标里没有这条关键结果')
    const done = goal.keyResults.filter(isDone).map(({ text }) => text)
    // Title and date are left out of the update unless they were given. A new date also needs new
    // day counts, both including the last day: for a goal created on 1 March and moved on 10 March
    // to 31 March, 22 days are left of 31 in total. If the creation day can't be read, the total
    // counts from today.
    const changed = goalsOf(world).update(goal, {
      ...(title && { title }),
      keyResults: [...goal.keyResults.map((each) => (isDone(each) ? { ...each, completed: true } : each)), ...added],
      ...(targetDate && {
        targetDate,
        daysLeft: daysBetween(today, targetDate) + 1,
        totalDays: daysBetween(dayOf(userClock(world, userId), goal.createdDate) || today, targetDate) + 1,
      }),
      lastUpdate: new Date().toISOString(),
    })
    // The goal's title is left out here if it was renamed, because the part before already names
    // it.
    const until = targetDate && `${title ? '' : quoted(changed.title)}${untilOf(today, targetDate)}`
    const results = added.length > 0 && `给${quoted(changed.title)}加了 ${added.length} 条关键结果`
    const steps = done.length > 0 && `${listTitles(done, '条')}做到了`
    const said = [title && `目标改名叫${quoted(title)}了`, until, results, steps].filter(Boolean).join('，')
    return { said: `${said}。`, data: describeGoal(changed), card: cardOf(changed) }
  },
})

export const removeKeyResults = tool({
  name: 'remove_key_results',
  description: '去掉目标里的关键结果，等用户确认',
  input: z.object({ id: z.string(), keyResults: z.array(z.string()).min(1).describe('它们的 id 或原文') }),
  run({ world, userId }, { id, keyResults }) {
    const goal = findNotDeleted(goalsOf(world), userId, id, '目标')
    // Only matching key results are passed on, and the goal itself isn't changed here. As in
    // `changeGoal`, the request fails only if nothing matches.
    const removed = goal.keyResults.filter((each) => keyResults.includes(each.id) || keyResults.includes(each.text))
    if (!removed.length) throw badRequest('这个目标里没有这条关键结果')
    const texts = removed.map(({ text }) => text)
    const said = `要从${quoted(goal.title)}里去掉${listTitles(texts, '条')}吗？你点了确认我才删。`
    return { said, card: proposeRemoval(world, goal, removed) }
  },
})

export const deleteGoal = tool({
  name: 'delete_goal',
  description: '删除目标，等用户确认',
  input: z.object({ id: z.string() }),
  run({ world, userId, sessionId }, { id: goalId }) {
    // The goal must be found before anything is proposed, so the summary on the card carries its
    // stored title.
    const title = quoted(findNotDeleted(goalsOf(world), userId, goalId, '目标').title)
    const operation = { type: 'delete_goal', summary: `删除目标${title}`, payload: { goalId } }
    // The deletion is only stored as an operation. The payload keeps the goal's id, and the
    // returned `proposalId` links the answer to the pending consent.
    const { id: proposalId } = propose(world, userId, { sessionId, operations: [operation] })
    return { said: `目标${title}要删掉吗？你点了确认我才删，30 天里还能从回收站找回来。`, proposalId }
  },
})

export const activeGoals = (goals: Goal[]): Goal[] => goals.filter((goal) => goal.isActive && !goal.completedDate)

const doneIn = ({ keyResults }: Goal) => keyResults.filter(({ completed }) => completed).length

export const tellGoals = tool({
  name: 'tell_goals',
  description: '说说目标进展到哪里了',
  input: z.object({ id: z.string().optional() }),
  run({ world, userId }, { id }) {
    const clock = userClock(world, userId)
    const leftOf = ({ targetDate }: Goal) => {
      const end = dayOf(clock, targetDate)
      if (!end) return '没有期限'
      // Today counts as a day: a goal that ends today has 1 day left, and one that ended yesterday
      // has 0 and is reported as expired.
      const left = daysBetween(clock.day(), end) + 1
      return left > 0 ? `还剩 ${left} 天` : '已经到期'
    }
    // The id is applied after the filter for active goals, so the id of a completed goal leads to
    // the answer that none is in progress.
    const goals = activeGoals(listGoals(world, userId)).filter((goal) => !id || goal.id === id)
    const [only, ...others] = goals
    if (!only) return { said: '现在没有进行中的目标。想做到什么、多久做到，说一句我就记下。' }
    const data = goals.map(({ id: goalId, title, keyResults }) => ({ id: goalId, title, keyResults }))
    // A single goal is told with its key results and notes, several with one line each.
    if (!others.length) return { said: `${quoted(only.title)}${leftOf(only)}${stepsOf(only)}`, data }
    const lines = goals.map((goal) => {
      const results = goal.keyResults.length ? `关键结果 ${doneIn(goal)}/${goal.keyResults.length}，` : ''
      return `- ${quoted(goal.title)}：${results}${leftOf(goal)}`
    })
    return { said: `有 ${lines.length} 个目标在进行：\n\n${lines.join('\n')}`, data }
  },
})

/**
 * Matches the lines that `noteProgress` writes, such as 3月5日：跑了五公里.
 */
const isNoted = (line: string) => /^\d+月\d+日：/.test(line)

/** The key results of a goal and the latest notes about its progress, which are lines in its description. */
function stepsOf(goal: Goal): string {
  const told = goal.description.split('\n')
  // Notes are appended in order of time, so these are the three latest.
  const noted = told.filter(isNoted).slice(-3)
  // The line with the value at the time when the goal was created, such as 现在132.
  const start = told.find((line) => /\d/.test(line) && !isNoted(line))
  // The starting value comes first, so that the notes can be compared with it. It is shown only
  // together with notes.
  const latest = start ? [`定目标时：${start}`, ...noted] : noted
  const results = goal.keyResults.map(({ text, completed }) => `- ${completed ? '✅' : '⬜'} ${quoted(text)}`)
  // A goal with notes but no key results passes this check, and its answer then begins with a full
  // stop and goes on to the notes.
  if (!results.length && !noted.length) return '，还没有拆出关键结果。'
  const said = results.length ? `，关键结果做到了 ${doneIn(goal)}/${results.length}：\n\n${results.join('\n')}` : '。'
  return noted.length ? `${said}\n\n最近的进展：\n${latest.map((line) => `- ${line}`).join('\n')}` : said
}
