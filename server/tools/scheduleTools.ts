/** What 小汐 does again and again by the clock: asked for, told of, stopped. */
import { z } from 'zod'
import { Refusal } from '../answers.ts'
import { describeSchedule, readSchedule } from '../cloudtasks/scheduled/schedule.ts'
import { changeScheduledTask, scheduledRunsOf, scheduledTasksOf, slotsLeft } from '../cloudtasks/scheduled/tasks.ts'
import { proposalsOf, propose, type Proposal } from '../proposals/proposals.ts'
import { findOwn } from '../resources/collection.ts'
import { openTodos } from '../steward/openTodos.ts'
import { quoted } from '../steward/wording.ts'
import { isRemindedOf } from '../todos/todoReminders.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { day, naming, time, words } from './fields.ts'
import { nameOfDay } from './nameOfDay.ts'
import { tool, type Asked, type Outcome } from './Tool.ts'

const CREATE = 'create_schedule_task'

const plan = z.object({
  title: naming,
  requirement: words,
  frequency: z.enum(['daily', 'weekly', 'monthly']),
  time,
  daysOfWeek: z.array(z.number()).optional(),
  dayOfMonth: z.number().optional(),
  months: z.array(z.number()).optional(),
  everyDays: z.number().optional(),
  weekOfMonth: z.number().optional(),
  startDate: day.optional(),
  endDate: day.optional(),
  daysOff: z.array(day).optional(),
})
type Plan = z.output<typeof plan>

const whenOf = (payload: Plan) => describeSchedule(readSchedule(payload))

/** One card for all of them. */
function proposePlans({ world, userId, sessionId }: Asked, wanted: readonly Plan[]): Outcome {
  const plans = [...wanted].sort((a, b) => a.time.localeCompare(b.time))
  if (slotsLeft(world, userId) < plans.length)
    throw new Refusal(409, '定时任务最多十个，先停掉或删掉一个', 'SCHEDULE_LIMIT')
  // Its hour was put right: agreed to as well, the first one would speak beside it.
  const isEarlier = ({ title }: Plan) => plans.some((each) => each.title === title)
  for (const { proposal, plans: waiting } of waitingPlans(world, userId))
    if (waiting.every(isEarlier)) proposalsOf(world).update(proposal, { status: 'rejected' })
  const operations = plans.map((payload) => {
    const summary = `${whenOf(payload)}：${payload.title}`
    return { type: CREATE, summary, payload: { ...payload, enabled: true } }
  })
  const { id: proposalId } = propose(world, userId, { sessionId, operations })
  // 每天 07:00、20:00
  const [first = '', ...others] = plans.map(whenOf)
  const days = first.slice(0, -5)
  const when = [first, ...others.map((each) => (each.startsWith(days) ? each.slice(days.length) : each))].join('、')
  return { said: `${when}，${quoted(plans[0]!.title)}。你点了确认，我就按时来。`, proposalId }
}

export const proposeSchedule = tool({
  name: CREATE,
  about: '新建定时任务，等用户确认',
  input: plan.extend({ moreTimes: z.array(time).max(9).optional(), moreDates: z.array(z.number()).max(9).optional() }),
  run: (asked, { moreTimes = [], moreDates = [], ...first }) =>
    proposePlans(asked, [
      first,
      ...moreTimes.map((at) => ({ ...first, time: at })),
      ...moreDates.map((dayOfMonth) => ({ ...first, dayOfMonth })),
    ]),
})

function waitingPlans(world: World, userId: string): { proposal: Proposal; plans: Plan[] }[] {
  return proposalsOf(world)
    .all(userId)
    .filter(({ status, expiresAt }) => status === 'pending' && Date.parse(expiresAt) > Date.now())
    .flatMap((proposal) => {
      const plans = proposal.operations.flatMap(({ type, payload }) =>
        type === CREATE ? (plan.safeParse(payload).data ?? []) : [],
      )
      return plans.length && plans.length === proposal.operations.length ? [{ proposal, plans }] : []
    })
}

/** A repeated reminder that goes on, or waits for consent. */
export interface Repeated extends Plan {
  /** Of the timed task, or of what waits. */
  id: string
  isWaiting: boolean
  when: string
}

/** The latest first. */
export const repeatedOf = (world: World, userId: string): Repeated[] =>
  [
    ...scheduledTasksOf(world)
      .all(userId)
      .flatMap((task) => {
        const { data } = plan.safeParse(task)
        return data && task.enabled ? [{ ...data, id: task.id, isWaiting: false, when: whenOf(data) }] : []
      }),
    ...waitingPlans(world, userId).flatMap(({ proposal: { id }, plans }) =>
      plans.map((each) => ({ ...each, id, isWaiting: true, when: whenOf(each) })),
    ),
  ].reverse()

export const changeSchedule = tool({
  name: 'change_schedule_task',
  about: '改一个定时任务的时间或内容；还没确认的重新等用户确认',
  input: z.object({ id: z.string(), from: time, change: plan.partial() }),
  run(asked, { id, from, change: told }) {
    const { world, userId } = asked
    // 改成每天 of what came every other day
    const change = told.frequency ? { everyDays: undefined, weekOfMonth: undefined, ...told } : told
    const waiting = waitingPlans(world, userId).find(({ proposal }) => proposal.id === id)
    if (waiting) {
      proposalsOf(world).update(waiting.proposal, { status: 'rejected' })
      const { title, requirement } = change
      const called = title && requirement ? { title, requirement } : {}
      return proposePlans(
        asked,
        // Both hours of a medicine get its new name, and come on the same days.
        waiting.plans.map((each) => ({ ...each, ...(each.time === from || !change.time ? change : called) })),
      )
    }
    const task = findOwn(scheduledTasksOf(world), userId, id, '定时任务')
    const { title, scheduleText } = changeScheduledTask(world, task, { ...task, ...change })
    return { said: `改好了：${scheduleText}，${quoted(title)}。` }
  },
})

export const stopSchedule = tool({
  name: 'stop_schedule_task',
  about: '停用一个定时任务，或撤回等确认的',
  input: z.object({ id: z.string(), only: time.optional() }),
  run(asked, { id, only }) {
    const { world, userId } = asked
    const waiting = waitingPlans(world, userId).find(({ proposal }) => proposal.id === id)
    if (waiting) {
      proposalsOf(world).update(waiting.proposal, { status: 'rejected' })
      const others = waiting.plans.filter((each) => only && each.time !== only)
      return others.length ? proposePlans(asked, others) : { said: `好，${quoted(waiting.plans[0]!.title)}不定了。` }
    }
    const task = findOwn(scheduledTasksOf(world), userId, id, '定时任务')
    const { title, scheduleText } = changeScheduledTask(world, task, { enabled: false })
    return { said: `${quoted(title)}（${scheduleText}）停了，想要时再打开就好。` }
  },
})

export const tellSchedules = tool({
  name: 'tell_schedule_tasks',
  about: '说说有哪些定时任务、最近执行得怎么样',
  input: z.object({}),
  run({ world, userId }) {
    const clock = userClock(world, userId)
    const momentOf = (at: string) => `${nameOfDay(clock.day(), clock.day(at))} ${clock.time(at)}`
    const runs = scheduledRunsOf(world).all(userId)
    const lines = scheduledTasksOf(world)
      .all(userId)
      .map(({ id, title, scheduleText, enabled, lastRunAt, lastRunStatus, nextRunAt }) => {
        const failure = lastRunStatus === 'failed' && runs.filter(({ taskId }) => taskId === id).at(-1)?.error
        const last = lastRunAt && `上次 ${momentOf(lastRunAt)} ${failure ? `没做成：${failure}` : '正常'}`
        const next = enabled ? nextRunAt && `下次 ${momentOf(nextRunAt)}` : '已停用'
        return `- ${quoted(title)}，${[scheduleText, last, next].filter(Boolean).join('，')}`
      })
    const open = proposalsOf(world)
      .all(userId)
      .filter(({ status, expiresAt }) => status === 'pending' && Date.parse(expiresAt) > Date.now())
      .flatMap(({ operations }) => operations.map(({ summary, type }) => `- ${summary || type}`))
    const parts = [
      lines.length ? `按时来的有 ${lines.length} 个：\n\n${lines.join('\n')}` : '还没有每天、每周按时来的提醒。',
    ]
    if (open.length) parts.push(`等你确认的：\n\n${open.join('\n')}`)
    return { said: parts.join('\n\n') }
  },
})

export const tellReminders = tool({
  name: 'tell_reminders',
  about: '说说定了哪些提醒，一次的和按时来的',
  input: z.object({}),
  run({ world, userId }) {
    const today = userClock(world, userId).day()
    const repeated = repeatedOf(world, userId).map(
      ({ when, title, isWaiting }) => `- ${when} ${quoted(title)}${isWaiting ? '，等你确认' : ''}`,
    )
    const once = openTodos({ world, userId })
      .filter((todo) => isRemindedOf(world, todo))
      .sort((a, b) => `${a.date} ${a.time}`.localeCompare(`${b.date} ${b.time}`))
      .map(({ date, time: at, title }) => `- ${nameOfDay(today, date)} ${at} ${quoted(title)}`)
    const lines = [...once, ...repeated]
    return { said: lines.length ? `有 ${lines.length} 个提醒：\n\n${lines.join('\n')}` : '现在没有定着的提醒。' }
  },
})
