/**
 * Two kinds of cards in the chat: the progress of a task that was started there, and questions of a task that the user
 * didn't answer in time.
 */
import { addMessage, messagesOf } from '../messages.ts'
import type { World } from '../World.ts'
import { describeJob, type Job } from './jobs.ts'
import { describeSteerings } from './requests.ts'
import type { Wait } from './waits.ts'

const PROGRESS = 'agent_progress'
const QUESTION = 'job_question'

export function progressCard(job: Job, now = Date.now()) {
  const { title, status, progress, currentStep, startedAt, completedAt, createdAt, error } = describeJob(job, now)
  const step = status === 'done' ? '已完成' : (currentStep ?? '')
  const id = job.rootId ?? job.id
  const said = job.steerings ?? []
  return {
    type: PROGRESS,
    id,
    title,
    status,
    progress,
    step,
    createdAt,
    startedAt,
    completedAt,
    error,
    followUpCount: said.length,
    followUpApplied: describeSteerings(job, now).filter((each) => each.status === 'applied').length,
    lastFollowUp: said.at(-1)?.content ?? '',
  }
}

interface Card {
  type: string
  id: string
}

function changeCard(world: World, userId: string, { type, id }: Card, changes: object): void {
  for (const message of messagesOf(world).all(userId)) {
    const known = message.card as Card | undefined
    if (known?.type !== type || known.id !== id) continue
    const card = { ...known, ...changes }
    if (JSON.stringify(card) !== JSON.stringify(known)) messagesOf(world).update(message, { card })
  }
}

/** Updates the progress card in the chat to the present state of the task. */
export function updateChatCard(world: World, job: Job, now: number): void {
  const card = progressCard(job, now)
  changeCard(world, job.userId, card, card)
}

/** Lets the progress card of a deleted task say that it is gone, because the card would still lead to the task. */
export const markChatCardDeleted = (world: World, { id, userId }: Job): void =>
  changeCard(world, userId, { type: PROGRESS, id }, { deleted: true })

/** Adds a card with the unanswered questions to the chat, where the user can still answer them. */
export function leaveQuestionCard(world: World, job: Job, { requestId: id, questions }: Wait, status = 'expired') {
  const card = { type: QUESTION, id, jobId: job.id, status, questions, answers: [], canReanswer: true }
  addMessage(world, job.userId, { role: 'assistant', type: 'card', card: { ...card, reansweredAt: null } })
}

export const updateQuestionCard = (world: World, userId: string, id: string, changes: object): void =>
  changeCard(world, userId, { type: QUESTION, id }, changes)

/**
 * Closes the cards of unanswered questions, because the task has gone on without the answers ("answered") or has ended
 * ("canceled").
 */
export function withdrawQuestions(world: World, { userId, course }: Job, status: 'answered' | 'canceled'): void {
  for (const { wait } of course?.steps ?? [])
    if (wait && !wait.nextId) updateQuestionCard(world, userId, wait.requestId, { status, canReanswer: false })
}
