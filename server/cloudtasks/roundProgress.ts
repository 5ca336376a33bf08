/**
 * Computes the progress of a cloud task's round at a given time, from its steps and the clock. The progress itself
 * isn't stored.
 */
import type { Job } from './jobs.ts'
import type { JobPermissions } from './permissions.ts'
import type { RoundPlan, Step, Work } from './roundPlan.ts'
import { LOGIN_DOMAIN, REFRESHING_LOGIN } from './waits.ts'

const PREPARING_MS = 3000

/** A step with its start and end. A wait for the user has the end `Infinity` until the user has replied. */
export type TimedStep = Step & { startsAt: number; endsAt: number }

const workMs = ({ steps }: RoundPlan): number => steps.reduce((sum, { wait, ms }) => sum + (wait ? 0 : ms), 0)

export function timesOf({ course, startedAt }: Pick<Job, 'course' | 'startedAt'>): TimedStep[] {
  if (!course || !startedAt) return []
  let endsAt = Date.parse(startedAt) + Math.min(PREPARING_MS, workMs(course) / 4)
  return course.steps.map((step) => {
    const startsAt = endsAt
    endsAt = step.wait && !step.wait.isOver ? Infinity : startsAt + step.ms
    return { ...step, startsAt, endsAt }
  })
}

export const reachedSteps = (job: Job, now: number): TimedStep[] =>
  timesOf(job).filter(({ startsAt }) => startsAt <= now)

/** The question or login that the round waits for at this moment. */
export function openWait(job: Job, now: number) {
  const { wait, startsAt } = (job.status === 'running' && reachedSteps(job, now).at(-1)) || {}
  return wait && !wait.isOver ? { ...wait, since: startsAt! } : undefined
}

/** Whether the time of all steps is over, so that the result can be made. */
export const areStepsFinished = (job: Job, now: number): boolean => now >= (timesOf(job).at(-1)?.endsAt ?? Infinity)

/** Status, step, activity, traffic and credits of a round at a moment. */
export function progressOf(job: Job, now = Date.now()) {
  const { course, status, startedAt = null, completedAt = null, error = null, creditsCharged = 0 } = job
  const known = { status, startedAt, completedAt, error, creditsCharged, progress: status === 'done' ? 100 : 0 }
  if (!course || !startedAt)
    return { ...known, currentStep: null, creditsEstimated: null, egress: null, activity: null }

  const isRunning = status === 'running'
  const until = isRunning ? now : Date.parse(completedAt ?? startedAt)
  const reached = reachedSteps(job, until)
  const worked = reached.reduce((sum, { wait, startsAt, endsAt }) => {
    return wait ? sum : sum + Math.min(endsAt, until) - startsAt
  }, 0)
  // If the steps have no duration, the progress is the share of steps reached.
  const share = workMs(course)
    ? Math.min(worked / workMs(course), 1)
    : Math.max(reached.length - 1, 0) / course.steps.length
  const current = reached.at(-1)
  const wait = openWait(job, now)
  return {
    ...known,
    ...(isRunning && !current && { status: 'claimed' }),
    ...(wait && { status: wait.kind === 'login' ? 'waiting_input' : 'waiting_question' }),
    ...(isRunning && { creditsCharged: Math.floor(course.steps.length * share) }),
    currentStep: isRunning ? describeStep(reached) : null,
    ...(isRunning && current?.text.startsWith('登录') && { authDomain: LOGIN_DOMAIN }),
    ...(isRunning && current?.text === REFRESHING_LOGIN && { loginUrl: `https://${LOGIN_DOMAIN}/login` }),
    // The progress stays at 99% until the file is finished.
    progress: known.progress || Math.min(Math.floor(share * (course.reaches ?? 100)), 99),
    creditsEstimated: isRunning ? course.steps.length : creditsCharged,
    egress: trafficOf(reached, until, course.permissions),
    activity: activityOf(reached, job),
  }
}

function describeStep(reached: readonly TimedStep[]): string {
  const current = reached.at(-1)
  if (!current) return '正在准备云电脑'
  return current.text === REFRESHING_LOGIN ? current.text : `第 ${reached.length} 步 · ${current.text}`
}

function activityOf(steps: readonly TimedStep[], { status, course, artifactFileIds }: Job) {
  const stats: Partial<Record<Work, number>> = {}
  const lastly = status === 'running' ? 'running' : status === 'failed' ? 'error' : 'done'
  const items = steps.flatMap(({ text, tool, work, thought, startsAt }, at) => {
    if (work) stats[work] = (stats[work] ?? 0) + 1
    const ts = new Date(startsAt).toISOString()
    const call = { kind: 'tool', tool, status: at === steps.length - 1 ? lastly : 'done', ts, text }
    return thought ? [{ kind: 'think', status: 'done', ts, text: '思考', detail: thought }, call] : [call]
  })
  if (artifactFileIds?.includes(course!.resultId)) stats.create = 1
  return { items, truncated: 0, stats }
}

/** The internet traffic of the round. At its limit the round loses its internet access and goes on without it. */
function trafficOf(steps: readonly TimedStep[], until: number, { egressLimitBytes: hardLimitBytes }: JobPermissions) {
  let left = hardLimitBytes
  const sent = steps
    .filter(({ host }) => host)
    .map(({ host, bytesOut = 0, startsAt, endsAt }) => {
      const share = endsAt > startsAt ? Math.min((until - startsAt) / (endsAt - startsAt), 1) : 1
      const taken = Math.min(Math.round(bytesOut * share), left)
      left -= taken
      return { host, bytesOut: taken }
    })
  if (!sent.length) return null
  const domains = [...new Set(sent.map(({ host }) => host))].map((host) => {
    const own = sent.filter((each) => each.host === host)
    return { host, requests: own.length, bytesOut: own.reduce((sum, each) => sum + each.bytesOut, 0) }
  })
  const bytesOut = hardLimitBytes - left
  return { requests: sent.length, domains, domainTotal: domains.length, blocked: !left, bytesOut, hardLimitBytes }
}
