/** The records of the user's timed tasks and of their runs. */
import { ApiError, badRequest } from '../../http/errors.ts'
import { asText } from '../../http/readRequest.ts'
import type { Fields, Stored } from '../../storage/RecordStore.ts'
import { userClock } from '../../userClock.ts'
import type { World } from '../../World.ts'
import { describeSchedule, momentOn, nextRunAfter, readSchedule, type Schedule } from './schedule.ts'
import { needsWeb, refuseWithoutWeb } from './writeScheduledMessage.ts'

interface ScheduledTaskFields extends Schedule {
  clientId?: string
  title: string
  /** What 小汐 has to do at each run. */
  requirement: string
  enabled: boolean
  scheduleText: string
  /** Null while the task is disabled, and for tasks that are started by events. */
  nextRunAt: string | null
  /** The time when the task was made, changed or switched on. Events before this time don't start it. */
  since: string
  lastRunAt: string | null
  lastRunStatus: string | null
  runCount: number
}
export type ScheduledTask = ScheduledTaskFields & Stored

export interface ScheduledRunFields {
  taskId: string
  status: 'success' | 'failed'
  content: string
  error: string | null
}

const MAX_TASKS = 10

export const scheduledTasksOf = (world: World) => world.records.table<ScheduledTaskFields>('scheduleTasks')
export const scheduledRunsOf = (world: World) => world.records.table<ScheduledRunFields>('scheduleRuns')

export const slotsLeft = (world: World, userId: string): number =>
  Math.max(MAX_TASKS - scheduledTasksOf(world).all(userId).length, 0)

/** The tasks that will still run on this day. */
export function scheduledOn(world: World, userId: string, day: string): ScheduledTask[] {
  const clock = userClock(world, userId)
  const isOnlyOn = ({ frequency, nextRunAt }: ScheduledTask) =>
    frequency !== 'once' || (nextRunAt && clock.day(nextRunAt) === day)
  return scheduledTasksOf(world)
    .all(userId)
    .filter((task) => task.enabled && isOnlyOn(task) && momentOn(task, clock, day) > Date.now())
}

export const describeScheduledTask = ({ since: _since, clientId: _clientId, ...task }: ScheduledTask) => task

const described = (schedule: Schedule) => ({ ...schedule, scheduleText: describeSchedule(schedule) })

function fromNowOn(world: World, userId: string, schedule: Schedule, enabled: boolean) {
  const now = Date.now()
  return {
    enabled,
    nextRunAt: enabled ? nextRunAfter(schedule, userClock(world, userId), now) : null,
    since: new Date(now).toISOString(),
  }
}

function readWords(sent: Fields): { title: string; requirement: string } {
  const title = asText(sent.title).trim()
  const requirement = asText(sent.requirement).trim() || title
  if (!title) throw badRequest('请填写任务标题')
  return { title, requirement }
}

export function addScheduledTask(world: World, userId: string, sent: Fields): ScheduledTask {
  const tasks = scheduledTasksOf(world)
  const clientId = asText(sent.clientId) || undefined
  const known = clientId && tasks.all(userId).find((task) => task.clientId === clientId)
  if (known) return known
  const words = readWords(sent)
  if (needsWeb(words.requirement)) refuseWithoutWeb()
  const schedule = described(readSchedule(sent))
  if (!slotsLeft(world, userId)) throw new ApiError(409, '定时任务已达上限，先删掉一个再试', 'SCHEDULE_LIMIT')
  return tasks.insert(userId, {
    ...words,
    ...schedule,
    ...fromNowOn(world, userId, schedule, sent.enabled !== false),
    clientId,
    lastRunAt: null,
    lastRunStatus: null,
    runCount: 0,
  })
}

export function changeScheduledTask(world: World, task: ScheduledTask, sent: Fields): ScheduledTask {
  const words = readWords({ ...task, ...sent })
  if (words.requirement !== task.requirement && needsWeb(words.requirement)) refuseWithoutWeb()
  const hasSchedule = sent.triggerType !== undefined || sent.frequency !== undefined || sent.time !== undefined
  const enabled = typeof sent.enabled === 'boolean' ? sent.enabled : task.enabled
  const schedule = hasSchedule && described(readSchedule(sent))
  const isNewPlan = schedule || enabled !== task.enabled
  const plan = isNewPlan && fromNowOn(world, task.userId, schedule || task, enabled)
  return scheduledTasksOf(world).update(task, { ...words, ...schedule, ...plan })
}

export function removeScheduledTask(world: World, task: ScheduledTask): void {
  const runs = scheduledRunsOf(world)
  for (const run of runs.all(task.userId)) if (run.taskId === task.id) runs.remove(run)
  scheduledTasksOf(world).remove(task)
}
