/** Conversations of a project. Each request in them is a turn: a job like those of the cloud tasks, in the project's folder. */
import { asText, badRequest, Refusal } from '../../answers.ts'
import { addMessage, messagesOf } from '../../messages.ts'
import type { Stored } from '../../storage/RecordStore.ts'
import type { World } from '../../World.ts'
import { withoutWords } from '../course.ts'
import { isActive, jobsOf, sessionOfJob, type Job } from '../jobs.ts'
import { openWait, positionOf } from '../position.ts'
import { steeringsOf } from '../steerings.ts'
import { projectsOf } from './projectRecords.ts'

interface ConversationFields {
  projectId: string
  title: string
}
export type ProjectConversation = ConversationFields & Stored

const LONGEST_TITLE = 60
const MOST_STEPS = 10

export const conversationsOf = (world: World) => world.records.table<ConversationFields>('projectConversations')

/** The first one first. */
export const turnsOf = (world: World, { userId, id }: ProjectConversation): Job[] =>
  jobsOf(world)
    .all(userId)
    .filter(({ conversationId }) => conversationId === id)

export const conversationsIn = (world: World, userId: string, projectId: string): ProjectConversation[] =>
  conversationsOf(world)
    .all(userId)
    .filter((conversation) => conversation.projectId === projectId)

export interface TurnRequest extends Pick<Job, 'maker' | 'design'> {
  prompt: string
  fileIds: string[]
  /** It stands in the conversation already. */
  skipUserMessage: boolean
  clientId?: string
}

export function openConversation(world: World, userId: string, projectId: string, title: string, request: TurnRequest) {
  const begun = conversationsIn(world, userId, projectId).find((each) => findKnown(turnsOf(world, each), request))
  if (begun) return startTurn(world, begun, request)
  refuseArchived(world, userId, projectId)
  const [line = ''] = request.prompt.split('\n')
  const named = title.trim() || withoutWords(line)
  const conversation = conversationsOf(world).insert(userId, { projectId, title: named.slice(0, LONGEST_TITLE) })
  return startTurn(world, conversation, request)
}

/** The turn that this request has begun or joined already: a device that heard no answer sends it again. */
export const findKnown = (turns: readonly Job[], { clientId }: Pick<TurnRequest, 'clientId'>): Job | undefined =>
  turns.find((turn) => clientId && (turn.clientId === clientId || turn.steerings?.some(({ id }) => id === clientId)))

function refuseArchived(world: World, userId: string, projectId: string): void {
  if (projectsOf(world).find(userId, projectId)?.archivedAt)
    throw new Refusal(409, '项目已归档，恢复后才能继续', 'PROJECT_ARCHIVED')
}

type TurnFields = Pick<Job, 'prompt' | 'fileIds' | 'clientId' | 'maker' | 'design'>

/** A turn begins when the one before it is over, and makes the same kind of thing. */
export function addTurn(world: World, conversation: ProjectConversation, fields: TurnFields): Job {
  const { userId, id: conversationId, projectId, title } = conversation
  const maker = turnsOf(world, conversation).at(-1)?.maker
  const turn = jobsOf(world).insert(userId, { maker, ...fields, title, projectId, conversationId, status: 'queued' })
  const project = projectsOf(world).find(userId, projectId)
  if (project) projectsOf(world).update(project, { lastTaskAt: turn.createdAt })
  return turn
}

export function startTurn(world: World, conversation: ProjectConversation, request: TurnRequest) {
  const { skipUserMessage, ...fields } = request
  const turns = turnsOf(world, conversation)
  const known = findKnown(turns, request)
  if (known) {
    const delivery = known.clientId === request.clientId ? 'sent' : 'steered'
    return { ...describeSent(world, conversation, known), delivery }
  }
  refuseArchived(world, conversation.userId, conversation.projectId)
  const delivery = turns.some(isActive) ? 'queued' : 'sent'
  const turn = addTurn(world, conversation, fields)
  if (!skipUserMessage) addMessage(world, turn.userId, { sessionId: sessionOfJob(turn), content: request.prompt })
  return { ...describeSent(world, conversation, turn), delivery }
}

const describeSent = (world: World, conversation: ProjectConversation, turn: Job) => ({
  conversation: describeConversation(world, conversation),
  turn: describeTurn(world, turn, turnsOf(world, conversation).indexOf(turn) + 1),
})

/** The running turn takes the text up at its next step; where none runs, the text becomes a turn. It counts once. */
export function steer(world: World, conversation: ProjectConversation, request: TurnRequest & { clientId: string }) {
  const turns = turnsOf(world, conversation)
  const { prompt: content, clientId: id, skipUserMessage } = request
  const running = turns.find(isActive)
  if (!running || findKnown(turns, request)) return startTurn(world, conversation, request)
  const sessionId = sessionOfJob(running)
  const messageId = skipUserMessage ? '' : addMessage(world, running.userId, { sessionId, content }).id
  jobsOf(world).update(running, {
    steerings: [...(running.steerings ?? []), { id, messageId, content, at: Date.now() }],
  })
  return { delivery: 'steered' }
}

export function describeTurn(world: World, turn: Job, round: number, now = Date.now()) {
  const { id, conversationId, userId, prompt = '', messageId = '', createdAt } = turn
  const { status, progress, currentStep, activity, startedAt, completedAt, error } = positionOf(turn, now)
  const wait = openWait(turn, now)
  const items = activity?.items ?? []
  const isRunning = turn.status === 'running'
  // In words: the app shows it as it comes.
  const tool = isRunning && !wait ? items.at(-1)?.text : undefined
  return {
    id,
    conversationId,
    round,
    status: isRunning ? 'running' : status,
    promptPreview: prompt.slice(0, 200),
    resultText: status === 'done' ? (messagesOf(world).find(userId, messageId)?.content ?? null) : null,
    error,
    progress,
    currentStep,
    activity: activity && {
      phase: wait ? 'waiting' : tool ? 'tool' : 'thinking',
      step: items.length,
      tool,
      items: items.slice(-MOST_STEPS),
      updatedAt: new Date(now).toISOString(),
    },
    startedAt,
    completedAt,
    createdAt,
  }
}

export function describeConversation(world: World, conversation: ProjectConversation) {
  const { id, projectId, title } = conversation
  const turns = turnsOf(world, conversation)
  // Of those that are not over the first one is at work.
  const latest = turns.find(isActive) ?? turns.at(-1)
  const latestTurn = latest ? describeTurn(world, latest, turns.indexOf(latest) + 1) : null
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

export function describeThread(world: World, conversation: ProjectConversation) {
  const now = Date.now()
  const turns = turnsOf(world, conversation)
  const asking = turns.find((turn) => openWait(turn, now))
  const wait = asking && openWait(asking, now)
  return {
    conversation: describeConversation(world, conversation),
    turns: turns.map((turn, at) => describeTurn(world, turn, at + 1, now)),
    pendingQuestion: wait && {
      requestId: wait.requestId,
      questions: wait.questions,
      createdAt: new Date(wait.since).toISOString(),
      expiresAt: new Date(wait.since + wait.patienceMs).toISOString(),
    },
    // One that came too late can still be sent during the next turn; older ones and those sent again are left out.
    steeringReceipts: turns
      .slice(-2)
      .flatMap((turn) => steeringsOf(turn, now))
      .filter(({ id }) => !findKnown(turns, { clientId: `retry-${id}` }))
      .map(({ id, content, status }) => ({ id, content, status })),
  }
}

/** A conversation goes with its turns and its messages. */
export function removeConversation(world: World, conversation: ProjectConversation): void {
  const messages = messagesOf(world)
  const sessionId = `project:${conversation.id}`
  for (const message of messages.all(conversation.userId)) if (message.sessionId === sessionId) messages.remove(message)
  for (const turn of turnsOf(world, conversation)) jobsOf(world).remove(turn)
  conversationsOf(world).remove(conversation)
}

export function readRequest(body: Record<string, unknown>, fileIds: string[]): TurnRequest {
  const prompt = asText(body.prompt ?? body.content).trim()
  if (!prompt && !fileIds.length) throw badRequest('请先写下需求')
  const clientId = asText(body.clientId) || undefined
  return { prompt, fileIds, skipUserMessage: body.skipUserMessage === true, clientId }
}
