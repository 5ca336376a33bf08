/**
 * Conversations of a project. Each request in them is a turn: a job like those of cloud tasks, but it works in the
 * project's folder.
 */
import { ApiError } from '../../http/errors.ts'
import { messagesOf } from '../../messages.ts'
import type { Stored } from '../../storage/RecordStore.ts'
import type { World } from '../../World.ts'
import { isActive, jobsOf, latestOf, removeRounds, type Job } from '../jobs.ts'
import { describeSteerings, findKnown, keepMessage, steer, type TaskRequest } from '../requests.ts'
import { withoutSceneWords } from '../roundPlan.ts'
import { openWait, progressOf } from '../roundProgress.ts'
import { projectsOf } from './projectRecords.ts'

interface ConversationFields {
  projectId: string
  title: string
}
export type ProjectConversation = ConversationFields & Stored

const MAX_TITLE_LENGTH = 60
const MAX_STEPS = 10

export const conversationsOf = (world: World) => world.records.table<ConversationFields>('projectConversations')

/** The turns of a conversation, oldest first. */
export const turnsOf = (world: World, { userId, id }: ProjectConversation): Job[] =>
  jobsOf(world)
    .all(userId)
    .filter(({ conversationId }) => conversationId === id)

export const conversationsIn = (world: World, userId: string, projectId: string): ProjectConversation[] =>
  conversationsOf(world)
    .all(userId)
    .filter((conversation) => conversation.projectId === projectId)

export type TurnRequest = TaskRequest & Pick<Job, 'maker' | 'design'>

export function openConversation(world: World, userId: string, projectId: string, title: string, request: TurnRequest) {
  const begun = conversationsIn(world, userId, projectId).find((each) => findKnown(turnsOf(world, each), request.id))
  if (begun) return startTurn(world, begun, request)
  refuseArchived(world, userId, projectId)
  const [line = ''] = request.content.split('\n')
  const named = title.trim() || withoutSceneWords(world, line)
  const conversation = conversationsOf(world).insert(userId, { projectId, title: named.slice(0, MAX_TITLE_LENGTH) })
  return startTurn(world, conversation, request)
}

function refuseArchived(world: World, userId: string, projectId: string): void {
  if (projectsOf(world).find(userId, projectId)?.archivedAt)
    throw new ApiError(409, '项目已归档，恢复后才能继续', 'PROJECT_ARCHIVED')
}

type TurnFields = Pick<Job, 'prompt' | 'fileIds' | 'clientId' | 'maker' | 'design'>

/**
 * Adds a turn to the queue: it begins when the turn before it has ended. Unless `fields` has a `maker`, the new turn
 * does the same kind of work as the last one.
 */
export function addTurn(world: World, conversation: ProjectConversation, fields: TurnFields): Job {
  const { userId, id: conversationId, projectId, title } = conversation
  const maker = turnsOf(world, conversation).at(-1)?.maker
  return jobsOf(world).insert(userId, { maker, ...fields, title, projectId, conversationId, status: 'queued' })
}

export function startTurn(world: World, conversation: ProjectConversation, request: TurnRequest) {
  const { id: clientId, content: prompt, messageId: _messageId, ...fields } = request
  const turns = turnsOf(world, conversation)
  const known = findKnown(turns, clientId)
  if (known) return describeSent(world, conversation, known, known.clientId === clientId ? 'sent' : 'steered')
  refuseArchived(world, conversation.userId, conversation.projectId)
  const turn = addTurn(world, conversation, { ...fields, prompt, clientId })
  keepMessage(world, turn, request)
  return describeSent(world, conversation, turn, turns.some(isActive) ? 'queued' : 'sent')
}

const describeSent = (world: World, conversation: ProjectConversation, turn: Job, delivery: string) => ({
  conversation: describeConversation(world, conversation),
  turn: describeTurn(world, turn, turnsOf(world, conversation)),
  delivery,
})

/**
 * Passes a message to the running turn, or starts a new turn if none is running. A repeated request has no further
 * effect.
 */
export function steerConversation(world: World, conversation: ProjectConversation, request: TurnRequest) {
  const turns = turnsOf(world, conversation)
  const running = turns.find(isActive)
  if (!running || findKnown(turns, request.id)) return startTurn(world, conversation, request)
  steer(world, running, request)
  return { delivery: 'steered' }
}

export function describeTurn(world: World, turn: Job, turns: readonly Job[], now = Date.now()) {
  const { id, userId, conversationId, createdAt, prompt, messageId = '' } = turn
  const { activity, status, ...position } = progressOf(turn, now)
  const isWaiting = !!openWait(turn, now)
  const items = activity?.items ?? []
  const isRunning = turn.status === 'running'
  // The app shows `tool` unchanged, so it contains the Chinese text of the step instead of the tool's name.
  const tool = isRunning && !isWaiting ? items.at(-1)?.text : undefined
  return {
    ...position,
    id,
    conversationId,
    createdAt,
    round: turns.indexOf(turn) + 1,
    status: isRunning ? 'running' : status,
    promptPreview: prompt?.slice(0, 200),
    resultText: status === 'done' ? messagesOf(world).find(userId, messageId)?.content : null,
    activity: activity && {
      phase: isWaiting ? 'waiting' : tool ? 'tool' : 'thinking',
      step: items.length,
      tool,
      items: items.slice(-MAX_STEPS),
    },
  }
}

export function describeConversation(world: World, conversation: ProjectConversation) {
  const { id, projectId, title } = conversation
  const turns = turnsOf(world, conversation)
  const latest = latestOf(turns)
  const latestTurn = latest ? describeTurn(world, latest, turns) : null
  const status = latestTurn?.status ?? ''
  return {
    id,
    projectId,
    title,
    status: status === 'failed' ? 'error' : /^(queued|running)$/.test(status) ? status : 'idle',
    latestTurnAt: latest?.completedAt ?? latest?.startedAt ?? latest?.createdAt ?? null,
    latestTurn,
  }
}

export function describeWithTurns(world: World, conversation: ProjectConversation) {
  const now = Date.now()
  const turns = turnsOf(world, conversation)
  const [wait] = turns.flatMap((turn) => openWait(turn, now) ?? [])
  return {
    conversation: describeConversation(world, conversation),
    turns: turns.map((turn) => describeTurn(world, turn, turns, now)),
    pendingQuestion: wait && { requestId: wait.requestId, questions: wait.questions },
    // If a turn ends before it has used a message, the app offers to send the message again, also during the next turn.
    // So the messages of the last two turns are included, except those that were already sent again.
    steeringReceipts: turns
      .slice(-2)
      .flatMap((turn) => describeSteerings(turn, now, 'queued'))
      .filter(({ id }) => !findKnown(turns, `retry-${id}`)),
  }
}

/** Deletes a conversation with its turns and messages. */
export function removeConversation(world: World, conversation: ProjectConversation): void {
  removeRounds(world, turnsOf(world, conversation))
  conversationsOf(world).remove(conversation)
}
