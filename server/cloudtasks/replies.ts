/** The user's replies to a round that waits: answers to its questions, or a code for its login. */
import { asText, badRequest, Refusal } from '../answers.ts'
import type { World } from '../World.ts'
import { updateQuestionCard } from './chatCard.ts'
import type { Step } from './course.ts'
import { isActive, jobsOf, type Job, type Thread } from './jobs.ts'
import { openWait } from './position.ts'
import { goOn } from './rounds.ts'
import { LOGIN_DOMAIN, planLogin, planLoginRefresh, readAnswers, type Wait } from './waits.ts'

export const siteLoginsOf = (world: World) => world.records.table<{ domain: string }>('siteLogins')

const waitOf = ({ jobs }: Thread, requestId: string) => {
  for (const job of jobs)
    for (const { wait } of job.course?.steps ?? []) if (wait?.requestId === requestId) return { job, wait }
  throw new Refusal(404, '这个请求已经不在了', 'NOT_FOUND')
}

/** The wait takes the time that it took; `then` follows it. */
function settle(world: World, job: Job, wait: Wait & { since: number }, given: Partial<Wait>, then: Step[] = []): void {
  const steps = job.course!.steps.flatMap((step) => {
    if (step.wait?.requestId !== wait.requestId) return step
    const ms = Math.max(Date.now() - wait.since, 0)
    return [{ ...step, ms, wait: { ...step.wait, ...given, isOver: true } }, ...then]
  })
  jobsOf(world).update(job, { course: { ...job.course!, steps } })
}

function requireOpen(job: Job, requestId: string) {
  const open = openWait(job, Date.now())
  if (open?.requestId !== requestId) throw new Refusal(409, '任务已经不再等这个回答', 'NOT_WAITING')
  return open
}

export function answerQuestions(world: World, thread: Thread, requestId: string, sent: unknown): void {
  const { job, wait } = waitOf(thread, requestId)
  // A device that heard no answer asks again.
  if (wait.isOver) return
  const open = requireOpen(job, requestId)
  settle(world, job, open, { answers: readAnswers(wait.questions ?? [], sent) })
}

/** The round has stopped waiting: another one goes on with the answers. Gives back its id. */
export function answerLate(world: World, thread: Thread, requestId: string, sent: unknown): string {
  const { job, wait } = waitOf(thread, requestId)
  if (wait.nextId) return wait.nextId
  if (isActive(thread.latest)) throw new Refusal(409, '任务正在执行，结束后再回答', 'TASK_ACTIVE')
  const answers = readAnswers(wait.questions ?? [], sent)
  const nextId = goOn(world, thread, thread.latest.id).id
  // The steps behind it stay those that never began.
  const steps = job.course!.steps.map((step) =>
    step.wait?.requestId === requestId ? { ...step, wait: { ...step.wait, answers, nextId } } : step,
  )
  jobsOf(world).update(job, { course: { ...job.course!, steps } })
  const reansweredAt = new Date().toISOString()
  updateQuestionCard(world, job.userId, requestId, { status: 'answered', canReanswer: false, answers, reansweredAt })
  return nextId
}

export function replyToLogin(world: World, thread: Thread, requestId: string, sent: unknown): void {
  const { job, wait } = waitOf(thread, requestId)
  if (wait.isOver) return
  const open = requireOpen(job, requestId)
  const value = asText(sent).trim()
  if (value === '重新截图') {
    settle(world, job, open, {}, [planLoginRefresh(), planLogin()])
    return
  }
  if (value !== '完成' && !/^\d{4,8}$/.test(value)) throw badRequest('验证码不对，请看清截图后再发一次')
  settle(world, job, open, {}, [planLoginRefresh()])
  const logins = siteLoginsOf(world)
  if (!logins.all(job.userId).some(({ domain }) => domain === LOGIN_DOMAIN))
    logins.insert(job.userId, { domain: LOGIN_DOMAIN })
}
