/**
 * The course of a round, step by step: `position.ts` tells from it where the round stands. An ordinary one has the steps
 * in which its result is made. They take as long as they take, so none has a time. Words in the request put others before
 * them, which are played by the clock.
 */
import { randomUUID } from 'node:crypto'
import type { JobPermissions } from './permissions.ts'
import { planLogin, planQuestions, tellAnswers, type Wait } from './waits.ts'

/** Kinds of work as the app counts them. */
export type Work = 'create' | 'edit' | 'read' | 'search' | 'command' | 'plan' | 'web' | 'ask' | 'other'

export interface Step {
  text: string
  /** 0 where it takes as long as it takes. Of a wait that is over: how long it took. */
  ms: number
  tool: string
  /** None for the writing of a file: the file itself is counted. */
  work?: Work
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
  /** Each costs one credit. */
  steps: Step[]
  /** Why the round will fail, or pause. */
  error?: string
  /** It stops with what it has, and can go on from there. */
  pauses?: boolean
  /** How far it will have come by then, as a percentage. */
  reaches?: number
  /** As they were when it began: a change holds from the next round on. */
  permissions: JobPermissions
  /** The file that it makes. Named beforehand, so that a round ended twice makes one file. */
  resultId: string
}
type Plan = Pick<Course, 'steps' | 'error' | 'reaches' | 'pauses'>

const SECOND = 1000

export const doing = (text: string, tool: string, work?: Work): Step => ({ text, ms: 0, tool, work })

const PLAYED: readonly Step[] = [
  { text: '列出要做的事', ms: 4 * SECOND, tool: 'todo_write', work: 'plan', thought: '先看清楚你要什么。' },
  { text: '整理素材', ms: 8 * SECOND, tool: 'read_file', work: 'read' },
  { text: '打草稿', ms: 8 * SECOND, tool: 'edit_file', work: 'edit', thought: '先按时间排好，再挑最要紧的写。' },
]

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
  '#traffic': (plan, { egressMode, egressLimitBytes }) =>
    egressMode === 'open' ? early(plan, sendMuch(egressLimitBytes)) : plan,
  '#pause': (plan) => ({ ...plan, pauses: true, error: '这一轮的时间用完了', reaches: 60 }),
  '#fail': ({ steps }) => ({ steps: steps.slice(0, 3), error: '读到一半，素材打不开了', reaches: 45 }),
  '#slow': (plan) => paced(plan, 10),
  '#fast': (plan) => paced(plan, 0.1),
}

const LEADING = new RegExp(`(?:${Object.keys(WORDS).join('|')}|#files \\d+|#damaged|#boot-error)\\b`, 'g')

/** What the user wants. Other words with a "#" are theirs, as a colour is. */
export const withoutWords = (prompt: string): string => prompt.replace(LEADING, '').trim()

/** Behind the user's own words the app adds the settings of a skill, for the agent. */
export const withoutSettings = (prompt: string): string => prompt.split('\n\n--- 技能：')[0]!

/** `steps` are those in which the result is made. */
export function planCourse(prompt: string, permissions: JobPermissions, pace: number, steps: Step[]): Course {
  const changes = Object.entries(WORDS).filter(([word]) => prompt.includes(word))
  // Those of the workspace take their time already.
  const isQuick = steps.every(({ ms }) => !ms)
  const plan = changes.reduce<Plan>((known, [, change]) => change(known, permissions), {
    steps: changes.length && isQuick ? [...PLAYED, ...steps] : steps,
  })
  return { ...paced(plan, pace), permissions, resultId: randomUUID() }
}

/** What the user has answered in it: "人名：换成代号". */
export const answersGiven = (course?: Course): string[] =>
  course?.steps.flatMap(({ wait }) => (wait ? tellAnswers(wait) : [])) ?? []

/** A request that is repeated or continued isn't stopped by the same word again. */
export const withoutStops = (prompt: string): string => prompt.replace(/#(ask|login|propose|pause|fail)\b/g, '').trim()
