/**
 * The user's replies to a cloud task's round that waits for them: answers to its questions, or a code for its login.
 */
import { ApiError, badRequest } from '../http/errors.ts'
import { asText } from '../http/readRequest.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { updateQuestionCard } from './chatCard.ts'
import { isActive, type Job, type Thread } from './jobs.ts'
import type { Step } from './roundPlan.ts'
import { openWait } from './roundProgress.ts'
import { repeatOrContinue } from './rounds.ts'
import { changeSteps } from './steps.ts'
import { LOGIN_DOMAIN, LOGIN_REFRESH, planLogin, readAnswers, type Wait } from './waits.ts'

export const siteLoginsOf = (world: World) => world.records.table<{ domain: string }>('siteLogins')

function findWait({ jobs }: Thread, requestId: unknown) {
  for (const job of jobs)
    for (const { wait } of job.course?.steps ?? []) if (wait && wait.requestId === requestId) return { job, wait }
  throw new ApiError(404, '这个请求已经不在了', 'NOT_FOUND')
}

/** Saves the changed `wait`, which lasted `ms` milliseconds, and inserts the steps `then` after it. */
export const settle = (world: World, job: Job, wait: Wait, ms = 0, then: Step[] = []): void =>
  changeSteps(world, job, (steps) =>
    steps.flatMap((step) => (step.wait?.requestId === wait.requestId ? [{ ...step, ms, wait }, ...then] : step)),
  )

export function reply(world: World, thread: Thread, { requestId, answers, value }: Fields): void {
  const { job, wait } = findWait(thread, requestId)
  // The app repeats a reply if it didn't receive the response. So a reply that was already handled is ignored.
  if (wait.isOver) return
  const now = Date.now()
  const open = openWait(job, now)
  if (open?.requestId !== wait.requestId) throw new ApiError(409, '任务已经不再等这个回答', 'NOT_WAITING')
  const then = wait.kind === 'login' ? logIn(world, job.userId, asText(value).trim()) : []
  const given = wait.questions && { answers: readAnswers(wait.questions, answers) }
  settle(world, job, { ...wait, ...given, isOver: true }, now - open.since, then)
}

/** Handles the user's reply to a login request. Returns the steps that follow it. */
function logIn(world: World, userId: string, value: string): Step[] {
  if (value === '重新截图') return [LOGIN_REFRESH, planLogin()]
  if (value !== '完成' && !/^\d{4,8}$/.test(value)) throw badRequest('验证码不对，请看清截图后再发一次')
  const logins = siteLoginsOf(world)
  if (!logins.all(userId).some(({ domain }) => domain === LOGIN_DOMAIN)) logins.insert(userId, { domain: LOGIN_DOMAIN })
  return [LOGIN_REFRESH]
}

/**
 * Accepts answers that come too late: the round has stopped waiting for them. A new round continues the work with the
 * answers. Returns the id of the new round.
 */
export function answerLate(world: World, thread: Thread, { requestId, answers: sent }: Fields): string {
  const { job, wait } = findWait(thread, requestId)
  if (wait.nextId) return wait.nextId
  if (isActive(thread.latest)) throw new ApiError(409, '任务正在执行，结束后再回答', 'TASK_ACTIVE')
  const answers = readAnswers(wait.questions ?? [], sent)
  const nextId = repeatOrContinue(world, thread, thread.latest.id).id
  // Don't set `isOver` here: the app would then show the steps after the wait as done.
  settle(world, job, { ...wait, answers, nextId })
  updateQuestionCard(world, job.userId, wait.requestId, { answers, reansweredAt: new Date().toISOString() })
  return nextId
}
