/**
 * Questions of the model that writes a cloud task's file. Once in a round it can ask, before it writes anything. The
 * round then waits for the answers, and the model begins again with them.
 */
import type { JobQuestion } from '../../src/services/jobQuestions.ts'
import type { World } from '../World.ts'
import { leaveQuestionCard } from './chatCard.ts'
import type { Job } from './jobs.ts'
import { settle } from './replies.ts'
import { changeSteps } from './steps.ts'
import { answerTexts, planQuestions, type Wait } from './waits.ts'

const MAX_QUESTIONS = 3
const MAX_OPTIONS = 4

/**
 * Reads lines such as 天数：去几天？|两天|三天. Small models also number the questions, or write each answer on a line of
 * its own. Returns nothing for a text without a question, such as 没有要问的.
 */
export function readQuestions(text: string): JobQuestion[] {
  const asked: { words: string; labels: Set<string> }[] = []
  for (const part of text.split(/[|｜\n]/)) {
    const words = part.replace(/^[\s*]*(?:[-•]|[A-D\d][.、)）])?[\s*]*|[\s*`]+$/g, '')
    if (/[?？]$/.test(words)) asked.push({ words, labels: new Set() })
    else if (words) asked.at(-1)?.labels.add(words)
  }
  return asked.slice(0, MAX_QUESTIONS).map(({ words, labels }, at) => {
    const [, header, question = words] = /^([^：:]{1,10})[：:](.+)$/.exec(words) ?? []
    const options = [...labels].slice(0, MAX_OPTIONS).map((label) => ({ label }))
    return { id: String(at + 1), header, question, options }
  })
}

/**
 * Lets the round wait for the user's answers. After that, the model begins again. Its first step is taken from `job`,
 * which is the round as it was before the model began.
 */
export function askUser(world: World, job: Job, questions: JobQuestion[]): void {
  const step = planQuestions(questions)
  // Real steps have no duration, so the wait is counted from the start of the round.
  const patienceMs = step.wait!.patienceMs + Date.now() - Date.parse(job.startedAt!)
  const asking = { ...step, wait: { ...step.wait!, patienceMs, goesOn: true } }
  changeSteps(world, job, (steps) => [...steps.slice(0, -1), asking, job.course!.steps.at(-1)!])
}

/** Goes on with the first option of each question, the likeliest one. The user can still answer in the chat. */
export function assumeAnswers(world: World, job: Job, { since, ...wait }: Wait & { since: number }, now: number): void {
  const firstOf = ({ id, options = [] }: JobQuestion) => ({
    id,
    selected: options.slice(0, 1).map((each) => each.label),
  })
  settle(world, job, { ...wait, answers: wait.questions!.map(firstOf), isOver: true, isAssumed: true }, now - since)
  leaveQuestionCard(world, job, wait, 'pending')
}

export const remarksOnAssumptions = ({ course }: Job): string[] =>
  course!.steps.flatMap(({ wait }) =>
    wait?.isAssumed ? `没等到你回答，先这样写了（${answerTexts(wait).join('；')}）。` : [],
  )
