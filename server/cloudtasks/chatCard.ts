/** Cards in the chat: of a task that was started there, and of questions that were not answered in time. */
import { addMessage, messagesOf, type Message } from '../messages.ts'
import type { World } from '../World.ts'
import { describeJob, type Job } from './jobs.ts'
import { steeringReceipts } from './steerings.ts'
import type { Answer, Wait } from './waits.ts'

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
    followUpApplied: steeringReceipts(job, now).filter((receipt) => receipt.status === 'applied').length,
    lastFollowUp: said.at(-1)?.content ?? '',
  }
}

function cardsOf(world: World, userId: string, wanted: { type: string; id: string }): Message[] {
  const isWanted = ({ card }: Message) => {
    const { type, id } = (card ?? {}) as Partial<typeof wanted>
    return type === wanted.type && id === wanted.id
  }
  return messagesOf(world).all(userId).filter(isWanted)
}

/** As the round stands now. */
export function updateChatCard(world: World, job: Job, now: number): void {
  const card = progressCard(job, now)
  for (const message of cardsOf(world, job.userId, card))
    if (JSON.stringify(message.card) !== JSON.stringify(card)) messagesOf(world).update(message, { card })
}

/** The task can still be answered from the chat. */
export function leaveQuestionCard(world: World, job: Job, { requestId: id, questions }: Wait): void {
  const card = { type: QUESTION, id, jobId: job.id, status: 'expired', questions, answers: [], canReanswer: true }
  if (!cardsOf(world, job.userId, card).length)
    addMessage(world, job.userId, { role: 'assistant', type: 'card', card: { ...card, reansweredAt: null } })
}

interface QuestionCardChanges {
  status: string
  canReanswer: boolean
  reansweredAt?: string
  answers?: Answer[]
}

export function updateQuestionCard(world: World, userId: string, id: string, changes: QuestionCardChanges): void {
  for (const message of cardsOf(world, userId, { type: QUESTION, id }))
    messagesOf(world).update(message, { card: { ...(message.card as object), ...changes } })
}

/** What the round had asked in vain waits no longer: the task has gone on ("answered") or has ended ("canceled"). */
export function withdrawQuestions(world: World, { userId, course }: Job, status: 'answered' | 'canceled'): void {
  for (const { wait } of course?.steps ?? [])
    if (wait && !wait.nextId) updateQuestionCard(world, userId, wait.requestId, { status, canReanswer: false })
}
