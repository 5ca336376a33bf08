/**
 * Runs what is due, once a second. What a run has said stands first, under ids that follow from the task's count of
 * runs; the task itself moves on last. So a server killed in between neither loses a run nor says it twice, and runs
 * missed while it was off happen once.
 */
import { sayFailure } from '../../http/refusals.ts'
import { addMessage, messagesOf } from '../../messages.ts'
import { assistantSettingsOf, isQuiet } from '../../settings/assistantSettings.ts'
import { userClock } from '../../userClock.ts'
import type { World } from '../../World.ts'
import { carryOut } from './carryOut.ts'
import { hasHappened } from './events.ts'
import { momentOn, nextRunAfter } from './schedule.ts'
import { scheduledRunsOf, scheduledTasksOf, type ScheduledTask } from './tasks.ts'

export function runScheduledTasks(world: World, now: number): void {
  for (const task of scheduledTasksOf(world).everyone())
    if (task.enabled) {
      if (hasOldRhythm(task)) retire(world, task)
      else if (isDue(world, task, now)) run(world, task, now)
      else followClock(world, task, now)
    }
}

/** Until January 2027 a task could also come every other day, in one week of the month, or until a day. */
const OLD_RHYTHM = { everyDays: undefined, weekOfMonth: undefined, endDate: undefined }
const hasOldRhythm = (task: object): boolean => Object.keys(OLD_RHYTHM).some((field) => field in task)

/** A medicine for every other day must not be called for each day. */
function retire(world: World, task: ScheduledTask): void {
  const { id, userId, title, scheduleText } = task
  const content = `「${title}」原来是${scheduleText}。定时任务现在只有每天、每周和每月的，我先停了它，免得在别的日子叫你。`
  const noticeTask = { id, title, scheduleText }
  addMessage(world, userId, { role: 'assistant', content, noticeType: 'schedule_task', noticeTask })
  scheduledTasksOf(world).update(task, { ...OLD_RHYTHM, enabled: false, nextRunAt: null })
}

function isDue(world: World, task: ScheduledTask, now: number): boolean {
  const { userId, triggerConfig, since, lastRunAt, nextRunAt } = task
  if (nextRunAt) return Date.parse(nextRunAt) <= now
  // What happened in the quiet hours is told at their end.
  if (!triggerConfig || isQuiet(assistantSettingsOf(world).read(userId), userClock(world, userId).time(now)))
    return false
  const restsUntil = lastRunAt ? Date.parse(lastRunAt) + triggerConfig.cooldownMinutes * 60_000 : 0
  // Events during the rest are never made up for.
  return hasHappened(world, userId, triggerConfig.eventType, Math.max(Date.parse(since), restsUntil), now)
}

/** Tasks run at the local hour of the user's present time zone. */
function followClock(world: World, task: ScheduledTask, now: number): void {
  const { userId, nextRunAt, time } = task
  if (!nextRunAt) return
  const clock = userClock(world, userId)
  if (clock.time(nextRunAt) === time) return
  const next = nextRunAfter(task, clock, now)
  if (next !== nextRunAt) scheduledTasksOf(world).update(task, { nextRunAt: next })
}

function run(world: World, task: ScheduledTask, now: number): void {
  const { id, userId, title, scheduleText, runCount, frequency } = task
  const runId = `${id}_${runCount + 1}`
  const runs = scheduledRunsOf(world)
  const known = runs.find(userId, runId)
  const result = known ?? { id: runId, taskId: id, ...attempt(world, task, now) }
  if (!messagesOf(world).find(userId, `schedule_${runId}`))
    addMessage(world, userId, {
      id: `schedule_${runId}`,
      role: 'assistant',
      content: result.error ? `这次没有做成：${result.error}` : result.content,
      noticeType: 'schedule_task',
      noticeTask: { id, title, scheduleText },
    })
  if (!known) runs.insert(userId, result)
  const isOver = frequency === 'once'
  scheduledTasksOf(world).update(task, {
    lastRunAt: new Date(now).toISOString(),
    lastRunStatus: result.status,
    runCount: runCount + 1,
    enabled: !isOver,
    nextRunAt: isOver ? null : nextRunAfter(task, userClock(world, userId), now),
  })
}

/** Of several missed hours the one of today. */
function dueSince(world: World, task: ScheduledTask, now: number): number {
  const clock = userClock(world, task.userId)
  const todays = momentOn(task, clock, clock.day(now))
  return Math.max(Date.parse(task.nextRunAt ?? '') || now, todays <= now ? todays : 0)
}

function attempt(world: World, task: ScheduledTask, now: number) {
  try {
    const content = carryOut(world, task.userId, task.requirement, now, dueSince(world, task, now))
    return { status: 'success', content, error: null } as const
  } catch (failure) {
    const error = sayFailure(failure, 'scheduled task', '读取记录时出了问题，下次到点会再试')
    return { status: 'failed', content: '', error } as const
  }
}
