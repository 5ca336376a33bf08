/**
 * Runs the timed tasks that are due. The server calls this once a second.
 *
 * A run saves its message first, then its record, and then updates the task. The ids of the message and the record
 * contain the number of the run. So if the server is killed in between, no run is lost and no message is sent twice. A
 * task that has missed several runs while the server was off runs only once.
 */
import { errorMessageOf } from '../../http/errors.ts'
import { addMessage, messagesOf } from '../../messages.ts'
import { assistantSettingsOf, isQuiet } from '../../settings/assistantSettings.ts'
import { userClock } from '../../userClock.ts'
import type { World } from '../../World.ts'
import { hasHappened } from './events.ts'
import { momentOn, nextRunAfter } from './schedule.ts'
import { scheduledRunsOf, scheduledTasksOf, type ScheduledTask } from './tasks.ts'
import { writeScheduledMessage } from './writeScheduledMessage.ts'

export function runScheduledTasks(world: World, now: number): void {
  for (const task of scheduledTasksOf(world).ofAllUsers())
    if (task.enabled) {
      if (hasOldRhythm(task)) switchOff(world, task)
      else if (isDue(world, task, now)) run(world, task, now)
      else adjustToTimeZone(world, task, now)
    }
}

/**
 * Fields of an earlier release: until January 2027 a task could also run every few days, in one week of the month, or
 * until an end date.
 */
const OLD_RHYTHM = { everyDays: undefined, weekOfMonth: undefined, endDate: undefined }
const hasOldRhythm = (task: object): boolean => Object.keys(OLD_RHYTHM).some((field) => field in task)

/**
 * Switches off a task that has fields of `OLD_RHYTHM`, and tells the user. Otherwise a reminder for every other day,
 * perhaps to take a medicine, would come every day.
 */
function switchOff(world: World, task: ScheduledTask): void {
  const { id, userId, title, scheduleText } = task
  const content = `「${title}」原来是${scheduleText}。定时任务现在只有每天、每周和每月的，我先停了它，免得在别的日子叫你。`
  const noticeTask = { id, title, scheduleText }
  addMessage(world, userId, { role: 'assistant', content, noticeType: 'schedule_task', noticeTask })
  scheduledTasksOf(world).update(task, { ...OLD_RHYTHM, enabled: false, nextRunAt: null })
}

function isDue(world: World, task: ScheduledTask, now: number): boolean {
  const { userId, triggerConfig, since, lastRunAt, nextRunAt } = task
  if (nextRunAt) return Date.parse(nextRunAt) <= now
  // Events during the quiet hours start their task when the quiet hours end.
  if (!triggerConfig || isQuiet(assistantSettingsOf(world).read(userId), userClock(world, userId).time(now)))
    return false
  const restsUntil = lastRunAt ? Date.parse(lastRunAt) + triggerConfig.cooldownMinutes * 60_000 : 0
  // Events during the cooldown after a run are ignored for good.
  return hasHappened(world, userId, triggerConfig.eventType, Math.max(Date.parse(since), restsUntil), now)
}

/** Adjusts the next run if the user's time zone has changed: tasks run at the user's local time. */
function adjustToTimeZone(world: World, task: ScheduledTask, now: number): void {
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

/** When the run was due. If several runs were missed, and today's is one of them, this is the time of today's run. */
function dueSince(world: World, task: ScheduledTask, now: number): number {
  const clock = userClock(world, task.userId)
  const todays = momentOn(task, clock, clock.day(now))
  return Math.max(Date.parse(task.nextRunAt ?? '') || now, todays <= now ? todays : 0)
}

function attempt(world: World, task: ScheduledTask, now: number) {
  try {
    const content = writeScheduledMessage(world, task.userId, task.requirement, now, dueSince(world, task, now))
    return { status: 'success', content, error: null } as const
  } catch (failure) {
    const error = errorMessageOf(failure, 'scheduled task', '读取记录时出了问题，下次到点会再试')
    return { status: 'failed', content: '', error } as const
  }
}
