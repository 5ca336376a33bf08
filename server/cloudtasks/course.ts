/** What a round does, step by step, and where it stands at a moment. It follows from the clock: nobody counts along. */
import type { Job } from './jobs.ts'
import type { JobPermissions } from './permissions.ts'

/** Kinds of work as the app counts them. */
type Work = 'create' | 'edit' | 'read' | 'search' | 'command' | 'plan' | 'web' | 'ask' | 'other'

interface Step {
  text: string
  ms: number
  tool: string
  work: Work
  /** What the agent thought before it. */
  thought?: string
  /** The place on the internet that it asks, and what it sends there. */
  host?: string
  bytesOut?: number
}

export interface Course {
  steps: Step[]
  /** Why the round will fail. */
  error?: string
  /** How far it will have come by then, as a percentage. */
  reaches?: number
  /** As they were when it began: a change holds from the next round on. */
  permissions: JobPermissions
  /** For the whole of it. */
  credits: number
  /** The file that it makes. Named beforehand, so that a round ended twice makes one file. */
  resultId: string
}
type Plan = Pick<Course, 'steps' | 'error' | 'reaches'>

const SECOND = 1000
const PREPARING_MS = 3 * SECOND
const MS_PER_CREDIT = 5 * SECOND

const READS = [
  ['日记', 'diaries'],
  ['随记', 'notes'],
  ['待办', 'todos'],
  ['目标', 'goals'],
] as const

/** Whether the request carries the settings of the app's skill "MG动画". */
export const wantsVideo = (prompt: string): boolean => prompt.includes('技能：MG 动画')

const VIDEO_STEPS: Step[] = [
  { text: '排出分镜', ms: 5 * SECOND, tool: 'todo_write', work: 'plan', thought: '先定片头，再排镜头。' },
  { text: '整理素材', ms: 5 * SECOND, tool: 'read_image', work: 'read' },
  { text: '渲染成片', ms: 18 * SECOND, tool: 'bash', work: 'command' },
]

function usualPlan(prompt: string, { egressMode, privacy }: JobPermissions): Plan {
  if (wantsVideo(prompt)) return { steps: VIDEO_STEPS }
  const named = READS.filter(([label]) => prompt.includes(label))
  const read = (named.length ? named : READS)
    .filter(([, scope]) => privacy[scope])
    .map(([label]): Step => ({ text: `读你的${label}`, ms: 5 * SECOND, tool: 'read_file', work: 'read' }))
  const lookUp: Step = {
    text: '查资料',
    ms: 6 * SECOND,
    tool: 'web_fetch',
    work: 'web',
    host: 'zh.wikipedia.org',
    bytesOut: 46_000,
  }
  const write: Step[] = [
    { text: '写出初稿', ms: 9 * SECOND, tool: 'write_file', work: 'create', thought: '先按时间排好，再挑最要紧的写。' },
    { text: '核对一遍', ms: 5 * SECOND, tool: 'read_file', work: 'read' },
  ]
  const plan: Step = {
    text: '列出要做的事',
    ms: 4 * SECOND,
    tool: 'todo_write',
    work: 'plan',
    thought: '先看清楚你要什么。',
  }
  return { steps: [plan, ...read, ...(egressMode === 'open' ? [lookUp] : []), ...write] }
}

const paced = (plan: Plan, pace: number): Plan => ({
  ...plan,
  steps: plan.steps.map((step) => ({ ...step, ms: step.ms * pace })),
})

/** Words in the request that choose another course. Each changes the plan that the others have left. */
const WORDS: Readonly<Record<string, (plan: Plan) => Plan>> = {
  '#fail': ({ steps }) => ({ steps: steps.slice(0, 3), error: '读到一半，素材打不开了', reaches: 45 }),
  '#slow': (plan) => paced(plan, 10),
  '#fast': (plan) => paced(plan, 0.1),
}

export function planCourse(prompt: string, permissions: JobPermissions, pace: number, resultId: string): Course {
  const plan = Object.entries(WORDS)
    .filter(([word]) => prompt.includes(word))
    .reduce((known, [, change]) => change(known), usualPlan(prompt, permissions))
  const credits = Math.ceil(plan.steps.reduce((sum, { ms }) => sum + ms, 0) / MS_PER_CREDIT)
  return { ...plan, steps: plan.steps.map((step) => ({ ...step, ms: step.ms * pace })), permissions, credits, resultId }
}

const lengthOf = ({ steps }: Course): number => steps.reduce((sum, { ms }) => sum + ms, 0)
const preparingMs = (course: Course): number => Math.min(PREPARING_MS, lengthOf(course) / 4)

/** Whether all its steps are behind it. */
export function isOver({ course, startedAt }: Job, now: number): boolean {
  if (!course || !startedAt) return false
  return now >= Date.parse(startedAt) + preparingMs(course) + lengthOf(course)
}

/** Status, step, activity, traffic and credits of a round at a moment. */
export function positionOf(job: Job, now: number) {
  const { course, startedAt = null, completedAt = null, error = null, status } = job
  const isRunning = status === 'running'
  const known = { status, startedAt, completedAt, error, creditsCharged: job.creditsCharged ?? 0 }
  if (!course || !startedAt)
    return {
      ...known,
      currentStep: null,
      progress: status === 'done' ? 100 : 0,
      creditsEstimated: null,
      egress: null,
      activity: null,
    }

  const begun = Date.parse(startedAt) + preparingMs(course)
  const until = isRunning ? now : Date.parse(completedAt ?? startedAt)
  let endsAt = begun
  const steps = course.steps.map((step) => ({ ...step, startsAt: endsAt, endsAt: (endsAt += step.ms) }))
  const reached = steps.filter(({ startsAt }) => startsAt <= until)
  const total = Math.max(endsAt - begun, 1)
  const share = Math.min(Math.max((until - begun) / total, 0), 1)
  const current = reached.at(-1)
  return {
    ...known,
    ...(isRunning && !current && { status: 'claimed' }),
    ...(isRunning && { creditsCharged: Math.floor(course.credits * share) }),
    currentStep: isRunning ? (current ? `第 ${reached.length} 步 · ${current.text}` : '正在准备云电脑') : null,
    // The last hundredth is the file itself.
    progress: status === 'done' ? 100 : Math.min(Math.floor(share * (course.reaches ?? 100)), 99),
    creditsEstimated: isRunning ? course.credits : known.creditsCharged,
    egress: trafficOf(reached, until, course.permissions),
    activity: activityOf(reached, isRunning),
  }
}

type Reached = Step & { startsAt: number; endsAt: number }

function activityOf(steps: Reached[], isRunning: boolean) {
  const stats: Partial<Record<Work, number>> = {}
  const items = steps.flatMap(({ text, tool, work, thought, startsAt }, at) => {
    stats[work] = (stats[work] ?? 0) + 1
    const ts = new Date(startsAt).toISOString()
    const status = isRunning && at === steps.length - 1 ? 'running' : 'done'
    const call = { kind: 'tool', tool, status, ts, text }
    return thought ? [{ kind: 'think', status: 'done', ts, text: thought, detail: thought }, call] : [call]
  })
  return { items, truncated: 0, stats }
}

function trafficOf(steps: Reached[], until: number, { egressLimitBytes: hardLimitBytes }: JobPermissions) {
  const domains = steps
    .filter(({ host }) => host)
    .map(({ host, bytesOut = 0, startsAt, endsAt }) => {
      const share = endsAt > startsAt ? Math.min((until - startsAt) / (endsAt - startsAt), 1) : 1
      return { host, requests: 1, bytesOut: Math.round(bytesOut * share) }
    })
  if (!domains.length) return null
  const bytesOut = domains.reduce((sum, domain) => sum + domain.bytesOut, 0)
  const blocked = bytesOut >= hardLimitBytes
  return { requests: domains.length, domains, domainTotal: domains.length, blocked, bytesOut, hardLimitBytes }
}
