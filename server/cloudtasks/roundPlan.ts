/**
 * The steps of a cloud task's round, from which `roundProgress.ts` computes its progress. Real steps have the duration
 * 0, because nobody knows how long they will take. Scene words in the request, such as `#ask`, add invented steps with
 * a fixed duration before the real ones.
 */
import { randomUUID } from 'node:crypto'
import type { World } from '../World.ts'
import type { JobPermissions } from './permissions.ts'
import { answerTexts, planLogin, planQuestions, type Wait } from './waits.ts'

/** The categories of steps. The app shows how many steps each category has, as in "编辑 2 个文件". */
export type Work = 'create' | 'edit' | 'read' | 'search' | 'command' | 'plan' | 'web' | 'ask' | 'other'

export interface Step {
  text: string
  /** The planned duration, or 0 if it isn't known. For a question or login that is over: how long the user took. */
  ms: number
  tool: string
  /** Missing for the step that writes the file: the app must not count a file before it is finished. */
  work?: Work
  /** The agent's thought, shown before the step. */
  thought?: string
  /** The host on the internet that the step contacts, and the number of bytes sent there. */
  host?: string
  bytesOut?: number
  /** The round waits at this step until the user has replied. */
  wait?: Wait
  /** The step proposes changes to the user's records. The round goes on without waiting for the user's decision. */
  proposes?: boolean
}

export interface RoundPlan {
  /** Each step costs one credit. */
  steps: Step[]
  /** Only with the scene word `#fail` or `#pause`: the reason that is shown to the user when the round ends. */
  error?: string
  /** With the scene word `#pause`, the round ends with a partial result. The user can continue it. */
  pauses?: boolean
  /** The progress, in percent, that a round with `#fail` or `#pause` reaches. */
  reaches?: number
  /** The permissions at the start of the round. Later changes apply from the next round on. */
  permissions: JobPermissions
  /**
   * The id of the file that the round makes. It is chosen at the start, so a round that is finished twice because the
   * server crashed still makes only one file.
   */
  resultId: string
}
type Plan = Pick<RoundPlan, 'steps' | 'error' | 'reaches' | 'pauses'>

const SECOND = 1000

export const createStep = (text: string, tool: string, work?: Work): Step => ({ text, ms: 0, tool, work })

const INVENTED_STEPS: readonly Step[] = [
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

/** Inserts steps after the first one, in which the agent plans its work. */
const afterPlanning = (plan: Plan, ...added: Step[]): Plan => ({
  ...plan,
  steps: [...plan.steps.slice(0, 1), ...added, ...plan.steps.slice(1)],
})

const PROPOSAL: Step = { text: '推荐两件待办', ms: 2 * SECOND, tool: 'todo_write', work: 'plan', proposes: true }

/** A step that sends slightly more than the task's traffic limit allows. */
const exceedTrafficLimit = (limit: number): Step => ({
  text: '上传素材去转码',
  ms: 20 * SECOND,
  tool: 'web_fetch',
  work: 'web',
  host: 'transcode.example.com',
  bytesOut: Math.round(limit * 1.05),
})

/** Scene words in a request, and how each changes the plan. They can be combined, and are applied in this order. */
const SCENE_WORDS: Readonly<Record<string, (plan: Plan, permissions: JobPermissions) => Plan>> = {
  '#ask': (plan) => afterPlanning(plan, planQuestions()),
  '#login': (plan) => afterPlanning(plan, planLogin()),
  '#propose': (plan) => afterPlanning(plan, PROPOSAL),
  '#traffic': (plan, { egressMode, egressLimitBytes }) =>
    egressMode === 'open' ? afterPlanning(plan, exceedTrafficLimit(egressLimitBytes)) : plan,
  '#pause': (plan) => ({ ...plan, pauses: true, error: '这一轮的时间用完了', reaches: 60 }),
  '#fail': ({ steps }) => ({ steps: steps.slice(0, 3), error: '读到一半，素材打不开了', reaches: 45 }),
  '#slow': (plan) => paced(plan, 10),
  '#fast': (plan) => paced(plan, 0.1),
}

const ANY_SCENE_WORD = new RegExp(`(?:${Object.keys(SCENE_WORDS).join('|')}|#files \\d+|#damaged|#boot-error)\\b`, 'g')

/**
 * The request without the scene words. Other words with a "#", such as a colour, belong to the user's text and are
 * kept.
 */
export const withoutSceneWords = ({ playsScenes }: World, prompt: string): string =>
  (playsScenes ? prompt.replace(ANY_SCENE_WORD, '') : prompt).trim()

/** The user's own part of a request. After it, the app appends the settings of a skill for the agent. */
export const withoutSkillSettings = (prompt: string): string => prompt.split('\n\n--- 技能：')[0]!

/** `steps` are the real steps, without those that scene words add. */
export function planRound(world: World, prompt: string, permissions: JobPermissions, steps: Step[]): RoundPlan {
  const { playsScenes, pace } = world
  const changes = Object.entries(SCENE_WORDS).filter(([word]) => playsScenes && prompt.includes(word))
  // Scene words need steps with a duration, so invented ones are added if the real steps have none. Without a model,
  // the steps of a workspace have a duration.
  const areReal = steps.every(({ ms }) => !ms)
  const plan = changes.reduce<Plan>((known, [, change]) => change(known, permissions), {
    steps: changes.length && areReal ? [...INVENTED_STEPS, ...steps] : steps,
  })
  return { ...paced(plan, pace), permissions, resultId: randomUUID() }
}

/** The user's answers to the questions of the round, such as "人名：换成代号". */
export const answersGiven = (course?: RoundPlan): string[] =>
  course?.steps.flatMap(({ wait }) => (wait ? answerTexts(wait) : [])) ?? []

/** Removes the scene words that interrupt a round, so that a repeated or continued request isn't interrupted again. */
export const withoutInterruptions = ({ playsScenes }: World, prompt: string): string =>
  (playsScenes ? prompt.replace(/#(ask|login|propose|pause|fail)\b/g, '') : prompt).trim()
