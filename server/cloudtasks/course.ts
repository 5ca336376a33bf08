/** The course of a round, step by step: `position.ts` tells from it where the round stands. */
import type { JobPermissions } from './permissions.ts'
import { planLogin, planQuestions, type Wait } from './waits.ts'

/** Kinds of work as the app counts them. */
export type Work = 'create' | 'edit' | 'read' | 'search' | 'command' | 'plan' | 'web' | 'ask' | 'other'

export interface Step {
  text: string
  /** Of a wait that is over: how long it took. */
  ms: number
  tool: string
  work: Work
  /** The agent's thought before it. */
  thought?: string
  /** The place on the internet that it asks, and what it sends there. */
  host?: string
  bytesOut?: number
  /** Nothing goes on until the user has said something. */
  wait?: Wait
  /** It asks whether it may change the user's records, and doesn't wait for that. */
  proposes?: boolean
}

export interface Course {
  steps: Step[]
  /** Why the round will fail, or pause. */
  error?: string
  /** It stops with what it has, and can go on from there. */
  pauses?: boolean
  /** How far it will have come by then, as a percentage. */
  reaches?: number
  /** As they were when it began: a change holds from the next round on. */
  permissions: JobPermissions
  /** For the whole of it. */
  credits: number
  /** The file that it makes. Named beforehand, so that a round ended twice makes one file. */
  resultId: string
}
export type Plan = Pick<Course, 'steps' | 'error' | 'reaches' | 'pauses'>

const SECOND = 1000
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
  steps: plan.steps.map((step) => ({
    ...step,
    ms: step.ms * pace,
    ...(step.wait && { wait: { ...step.wait, patienceMs: step.wait.patienceMs * pace } }),
  })),
})

/** After the plan, while there is still something to decide. */
const early = (plan: Plan, ...added: Step[]): Plan => ({
  ...plan,
  steps: [...plan.steps.slice(0, 1), ...added, ...plan.steps.slice(1)],
})

const PROPOSAL: Step = { text: '推荐两件待办', ms: 2 * SECOND, tool: 'todo_write', work: 'plan', proposes: true }

/** As much as the task may send, and a little more. */
const sendMuch = (limit: number): Step => ({
  text: '上传素材去转码',
  ms: 20 * SECOND,
  tool: 'web_fetch',
  work: 'web',
  host: 'transcode.example.com',
  bytesOut: Math.round(limit * 1.05),
})

/** Words in the request that choose another course. Each changes the plan that the others have left. */
const WORDS: Readonly<Record<string, (plan: Plan, permissions: JobPermissions) => Plan>> = {
  '#ask': (plan) => early(plan, planQuestions()),
  '#login': (plan) => early(plan, planLogin()),
  '#propose': (plan) => early(plan, PROPOSAL),
  // Cut off at its limit, it asks no other place.
  '#traffic': ({ steps, ...plan }, { egressMode, egressLimitBytes }) =>
    egressMode === 'open'
      ? early({ ...plan, steps: steps.filter(({ host }) => !host) }, sendMuch(egressLimitBytes))
      : { ...plan, steps },
  '#pause': (plan) => ({ ...plan, pauses: true, error: '这一轮的时间用完了', reaches: 60 }),
  '#fail': ({ steps }) => ({ steps: steps.slice(0, 3), error: '读到一半，素材打不开了', reaches: 45 }),
  '#slow': (plan) => paced(plan, 10),
  '#fast': (plan) => paced(plan, 0.1),
}

export function planCourse(
  prompt: string,
  permissions: JobPermissions,
  pace: number,
  resultId: string,
  usual = usualPlan(prompt, permissions),
): Course {
  const plan = Object.entries(WORDS)
    .filter(([word]) => prompt.includes(word))
    .reduce((known, [, change]) => change(known, permissions), usual)
  const credits = Math.ceil(plan.steps.reduce((sum, { ms }) => sum + ms, 0) / MS_PER_CREDIT)
  return { ...paced(plan, pace), permissions, credits, resultId }
}

/** A request that is repeated or continued isn't stopped by the same word again. */
export const withoutStops = (prompt: string): string => prompt.replace(/#(ask|login|propose|pause|fail)\b/g, '').trim()
