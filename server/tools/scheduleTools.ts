/** Tools for timed tasks: creating, changing, stopping and listing them. */
import { z } from 'zod'
import { quoted } from '../assistant/wording.ts'
import { describeSchedule, readSchedule } from '../cloudtasks/scheduled/schedule.ts'
import { changeScheduledTask, scheduledRunsOf, scheduledTasksOf, slotsLeft } from '../cloudtasks/scheduled/tasks.ts'
import { canWriteScheduledMessage } from '../cloudtasks/scheduled/writeScheduledMessage.ts'
import { ApiError, badRequest } from '../http/errors.ts'
import { isWaiting, proposalsOf, propose, withdrawProposal, type Proposal } from '../proposals/proposals.ts'
import { findOwn } from '../resources/collection.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { naming, time, words } from './fields.ts'
import { nameOfDay } from './nameOfDay.ts'
import { tool, type ToolContext, type ToolResult } from './Tool.ts'

const CREATE = 'create_schedule_task'

const plan = z.object({
  title: naming,
  requirement: words.describe('到时做什么，如「提醒我吃药」'),
  frequency: z.enum(['daily', 'weekly', 'monthly']),
  time,
  daysOfWeek: z.array(z.number().min(0).max(6)).optional().describe('0 是周日'),
  dayOfMonth: z.number().optional(),
  months: z.array(z.number()).optional().describe('只在这几个月'),
})
type Plan = z.output<typeof plan>

const whenOf = (payload: Plan) => describeSchedule(readSchedule(payload))

/** Asks for the user's consent to all these tasks with a single card. */
function proposePlans({ world, userId, sessionId, isForModel }: ToolContext, wanted: readonly Plan[]): ToolResult {
  const plans = [...wanted].sort((a, b) => a.time.localeCompare(b.time))
  if (slotsLeft(world, userId) < plans.length)
    throw new ApiError(409, '定时任务最多十个，先停掉或删掉一个', 'SCHEDULE_LIMIT')
  // A new request with the same title replaces the one that still waits for consent: with both, the user would be
  // reminded twice. A model sees the waiting ones and can cancel them itself, so its requests replace nothing.
  const isEarlier = ({ title }: Plan) => !isForModel && plans.some((each) => each.title === title)
  for (const { proposal, plans: waiting } of waitingPlans(world, userId))
    if (waiting.every(isEarlier)) withdrawProposal(world, proposal)
  const operations = plans.map((payload) => {
    const summary = `${whenOf(payload)}：${payload.title}`
    return { type: CREATE, summary, payload: { ...payload, enabled: true } }
  })
  const { id: proposalId } = propose(world, userId, { sessionId, operations })
  // The days aren't repeated if they are the same: 每天 07:00、20:00
  const [first = '', ...others] = plans.map(whenOf)
  const days = first.slice(0, -5)
  const when = [first, ...others.map((each) => (each.startsWith(days) ? each.slice(days.length) : each))].join('、')
  return { said: `${when}，${quoted(plans[0]!.title)}。你点了确认，我就按时来。`, proposalId }
}

export const proposeSchedule = tool({
  name: CREATE,
  description: '新建定时任务，等用户确认',
  input: plan.extend({ moreTimes: z.array(time).max(9).optional().describe('一天几次，其余的时间') }),
  run(context, { moreTimes = [], ...first }) {
    if (!canWriteScheduledMessage(first.requirement)) throw badRequest('这件事还不会按时做，到点提醒你做什么可以')
    return proposePlans(context, [first, ...moreTimes.map((at) => ({ ...first, time: at }))])
  },
})

function waitingPlans(world: World, userId: string): { proposal: Proposal; plans: Plan[] }[] {
  return proposalsOf(world)
    .all(userId)
    .filter(isWaiting)
    .flatMap((proposal) => {
      const plans = proposal.operations.flatMap(({ type, payload }) =>
        type === CREATE ? (plan.safeParse(payload).data ?? []) : [],
      )
      return plans.length && plans.length === proposal.operations.length ? [{ proposal, plans }] : []
    })
}

/** A repeated reminder, also one that waits for consent. */
interface Repeated extends Plan {
  /** The id of the timed task, or of the proposal that waits for consent. */
  id: string
  isWaiting: boolean
  /** The task was stopped. */
  isOff: boolean
  when: string
}

/** All repeated reminders of the user, latest first. */
export const repeatedOf = (world: World, userId: string): Repeated[] =>
  [
    ...scheduledTasksOf(world)
      .all(userId)
      .flatMap((task) => {
        const { data } = plan.safeParse(task)
        return data ? [{ ...data, id: task.id, isWaiting: false, isOff: !task.enabled, when: task.scheduleText }] : []
      }),
    ...waitingPlans(world, userId).flatMap(({ proposal: { id }, plans }) =>
      plans.map((each) => ({ ...each, id, isWaiting: true, isOff: false, when: whenOf(each) })),
    ),
  ].reverse()

/** The text of a simple reminder is only 提醒我 with the title. A new title then also changes the text. */
const renamed = ({ title, requirement }: Plan, change: Partial<Plan>): Partial<Plan> =>
  change.title && requirement === `提醒我${title}` ? { requirement: `提醒我${change.title}`, ...change } : change

export const changeSchedule = tool({
  name: 'change_schedule_task',
  description: '改一个定时任务的时间或内容，停用的再打开；还没确认的重新等用户确认',
  input: z.object({
    id: z.string(),
    from: time.describe('它现在的时间，HH:mm'),
    change: plan.partial().extend({ enabled: z.boolean().optional() }),
  }),
  run(context, { id, from, change }) {
    const { world, userId } = context
    const waiting = waitingPlans(world, userId).find(({ proposal }) => proposal.id === id)
    if (waiting) {
      withdrawProposal(world, waiting.proposal)
      const { time: _, enabled: __, ...others } = change
      // A proposal can contain several tasks. A new time applies only to the task whose old time is `from`. Other
      // changes, such as a new title or other days, apply to all of them.
      const plans = waiting.plans.map((each) => ({ ...each, ...renamed(each, each.time === from ? change : others) }))
      return proposePlans(context, plans)
    }
    const task = findOwn(scheduledTasksOf(world), userId, id, '定时任务')
    const { title, scheduleText } = changeScheduledTask(world, task, { ...task, ...renamed(task as Plan, change) })
    return { said: `改好了：${scheduleText}，${quoted(title)}。` }
  },
})

export const stopSchedule = tool({
  name: 'stop_schedule_task',
  description: '停用一个定时任务，或撤回等确认的',
  input: z.object({ id: z.string(), only: time.optional().describe('等确认的有几个时间，只去掉这一个') }),
  run(context, { id, only }) {
    const { world, userId } = context
    const waiting = waitingPlans(world, userId).find(({ proposal }) => proposal.id === id)
    if (waiting) {
      withdrawProposal(world, waiting.proposal)
      const others = waiting.plans.filter((each) => only && each.time !== only)
      return others.length ? proposePlans(context, others) : { said: `好，${quoted(waiting.plans[0]!.title)}不定了。` }
    }
    const task = findOwn(scheduledTasksOf(world), userId, id, '定时任务')
    const { title, scheduleText } = changeScheduledTask(world, task, { enabled: false })
    return {
      said: `${quoted(title)}（${scheduleText}）停了，想要时在[定时任务](/scheduled-tasks)里再打开，或者跟我说。`,
    }
  },
})

export const tellSchedules = tool({
  name: 'tell_schedule_tasks',
  description: '说说有哪些定时任务、最近执行得怎么样',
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
      .filter(isWaiting)
      .flatMap(({ operations }) => operations.map(({ summary, type }) => `- ${summary || type}`))
    const parts = [
      lines.length ? `按时来的有 ${lines.length} 个：\n\n${lines.join('\n')}` : '还没有每天、每周按时来的提醒。',
    ]
    if (open.length) parts.push(`等你确认的：\n\n${open.join('\n')}`)
    return { said: parts.join('\n\n'), data: repeatedOf(world, userId) }
  },
})
