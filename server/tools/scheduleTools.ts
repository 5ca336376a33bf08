/** What 小汐 does again and again by the clock: asked for, told of, stopped. */
import { z } from 'zod'
import { Refusal } from '../answers.ts'
import { describeSchedule, readSchedule } from '../cloudtasks/scheduled/schedule.ts'
import { changeScheduledTask, scheduledRunsOf, scheduledTasksOf, slotsLeft } from '../cloudtasks/scheduled/tasks.ts'
import { proposalsOf, propose } from '../proposals/proposals.ts'
import { findOwn } from '../resources/collection.ts'
import { quoted } from '../steward/wording.ts'
import { userClock } from '../userClock.ts'
import { time, words } from './fields.ts'
import { nameOfDay } from './nameOfDay.ts'
import { tool } from './Tool.ts'

const CREATE = 'create_schedule_task'

export const proposeSchedule = tool({
  name: CREATE,
  about: '新建定时任务，等用户确认',
  input: z.object({
    title: words,
    requirement: words,
    frequency: z.enum(['daily', 'weekly', 'monthly']),
    time,
    daysOfWeek: z.array(z.number()).optional(),
    dayOfMonth: z.number().optional(),
    months: z.array(z.number()).optional(),
  }),
  run({ world, userId, sessionId }, payload) {
    if (!slotsLeft(world, userId)) throw new Refusal(409, '定时任务已经有十个了，先停掉或删掉一个', 'SCHEDULE_LIMIT')
    // Its hour was put right: agreed to as well, the first one would speak beside it.
    const isEarlier = ({ type, payload: { title } }: { type: string; payload: Record<string, unknown> }) =>
      type === CREATE && title === payload.title
    for (const proposal of proposalsOf(world).all(userId))
      if (proposal.status === 'pending' && proposal.operations.every(isEarlier))
        proposalsOf(world).update(proposal, { status: 'rejected' })
    const when = describeSchedule(readSchedule(payload))
    const summary = `${when}：${payload.title}`
    const operations = [{ type: CREATE, summary, payload: { ...payload, enabled: true } }]
    const { id: proposalId } = propose(world, userId, { sessionId, operations })
    return { said: `${when}，${quoted(payload.title)}。你点了确认，我就按时来。`, proposalId }
  },
})

export const stopSchedule = tool({
  name: 'stop_schedule_task',
  about: '停用一个定时任务',
  input: z.object({ id: z.string() }),
  run({ world, userId }, { id }) {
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
    const parts = [lines.length ? `有 ${lines.length} 个定时任务：\n\n${lines.join('\n')}` : '还没有定时任务。']
    if (open.length) parts.push(`等你确认的：\n\n${open.join('\n')}`)
    return { said: parts.join('\n\n') }
  },
})
