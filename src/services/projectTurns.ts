/** Parses the conversations of a project and their turns, so that screens never get missing or malformed fields. */
import type { JobQuestion, PendingQuestion } from './jobQuestions'

export type ProjectTurnStatus = 'queued' | 'running' | 'done' | 'failed' | 'canceled'

export interface TurnActivityEntry {
  kind: 'think' | 'tool' | 'step'
  text: string
  detail: string | null
  status: 'running' | 'done' | 'error' | null
}

export interface TurnActivity {
  phase: 'thinking' | 'tool' | 'step' | 'waiting'
  /** Number of steps so far. */
  step: number | null
  tool: string | null
  /** The latest steps. */
  items: TurnActivityEntry[]
}

/** One request of the user and its result. */
export interface ProjectTurn {
  id: string
  conversationId: string
  /** The first turn is 1. */
  round: number
  status: ProjectTurnStatus
  promptPreview: string
  resultText: string | null
  error: string | null
  /** A percentage. */
  progress: number
  currentStep: string | null
  activity: TurnActivity | null
  startedAt: string | null
  completedAt: string | null
  createdAt: string
}

export interface ProjectConversation {
  id: string
  projectId: string
  title: string
  status: 'idle' | 'queued' | 'running' | 'error'
  latestTurnAt: string | null
  latestTurn: ProjectTurn | null
}

/** The state of a text that was added to a running turn. */
export interface ProjectSteeringReceipt {
  id: string
  content: string
  status: 'queued' | 'applied' | 'expired'
}

export interface ProjectConversationDetail {
  conversation: ProjectConversation
  turns: ProjectTurn[]
  pendingQuestion: PendingQuestion | null
  steeringReceipts: ProjectSteeringReceipt[]
}

type Sent = Record<string, unknown>

const isSent = (value: unknown): value is Sent => typeof value === 'object' && value !== null
const sentOf = (value: unknown): Sent => (isSent(value) ? value : {})
const textOf = (value: unknown): string => (typeof value === 'string' ? value : '')

function clip(value: unknown, limit: number): string | null {
  const text = textOf(value).trim()
  if (!text) return null
  return text.length > limit ? `${text.slice(0, limit - 1)}…` : text
}

const countOf = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) ? Math.max(0, Math.trunc(value)) : null

const oneOf = <Word extends string>(value: unknown, words: readonly Word[]): Word | undefined =>
  words.find((word) => word === value)

/** Reads up to `most` items of a list. Items for which `read` returns null are left out. */
function listOf<Item>(value: unknown, most: number, read: (item: Sent) => Item | null): Item[] {
  const items: Item[] = []
  for (const each of Array.isArray(value) ? value : []) {
    if (items.length === most) break
    const item = isSent(each) ? read(each) : null
    if (item) items.push(item)
  }
  return items
}

export const clampTurnProgress = (progress: unknown): number =>
  typeof progress === 'number' && Number.isFinite(progress) ? Math.min(100, Math.max(0, Math.round(progress))) : 0

function readEntry({ kind, text, detail, status }: Sent): TurnActivityEntry | null {
  const words = clip(text, 200)
  if (!words) return null
  return {
    kind: oneOf(kind, ['think', 'tool']) ?? 'step',
    text: words,
    detail: clip(detail, 300),
    status: oneOf(status, ['running', 'done', 'error'] as const) ?? null,
  }
}

const readActivity = ({ phase, step, tool, items }: Sent): TurnActivity => ({
  phase: oneOf(phase, ['thinking', 'tool', 'step']) ?? 'waiting',
  step: countOf(step) || null,
  tool: clip(tool, 100),
  items: listOf(items, 10, readEntry),
})

export function readTurn(value: unknown): ProjectTurn {
  const turn = sentOf(value)
  return {
    id: textOf(turn.id),
    conversationId: textOf(turn.conversationId),
    round: countOf(turn.round) ?? 1,
    status: oneOf(turn.status, ['running', 'done', 'failed', 'canceled']) ?? 'queued',
    promptPreview: textOf(turn.promptPreview),
    resultText: clip(turn.resultText, 100_000),
    error: clip(turn.error, 2_000),
    progress: clampTurnProgress(turn.progress),
    currentStep: clip(turn.currentStep, 200),
    activity: isSent(turn.activity) ? readActivity(turn.activity) : null,
    startedAt: textOf(turn.startedAt) || null,
    completedAt: textOf(turn.completedAt) || null,
    createdAt: textOf(turn.createdAt),
  }
}

export function readConversation(value: unknown): ProjectConversation {
  const conversation = sentOf(value)
  return {
    id: textOf(conversation.id),
    projectId: textOf(conversation.projectId),
    title: textOf(conversation.title),
    status: oneOf(conversation.status, ['queued', 'running', 'error']) ?? 'idle',
    latestTurnAt: textOf(conversation.latestTurnAt) || null,
    latestTurn: isSent(conversation.latestTurn) ? readTurn(conversation.latestTurn) : null,
  }
}

function readQuestion({ id, question, header, options, multi_select }: Sent): JobQuestion | null {
  const [known, asked] = [clip(id, 100), clip(question, 1_000)]
  if (!known || !asked) return null
  const title = clip(header, 100)
  const choices = listOf(options, 20, (option) => {
    const [label, description] = [clip(option.label, 300), clip(option.description, 500)]
    return label ? { label, ...(description && { description }) } : null
  })
  return {
    id: known,
    question: asked,
    ...(title && { header: title }),
    ...(choices.length && { options: choices }),
    ...(typeof multi_select === 'boolean' && { multi_select }),
  }
}

function readPendingQuestion(value: unknown): PendingQuestion | null {
  const { requestId, questions } = sentOf(value)
  const id = clip(requestId, 100)
  const asked = listOf(questions, 5, readQuestion)
  return id && asked.length ? { requestId: id, questions: asked } : null
}

function readReceipt({ id, content, status: sent }: Sent): ProjectSteeringReceipt | null {
  const status = oneOf(sent, ['queued', 'applied', 'expired'])
  return typeof id === 'string' && typeof content === 'string' && status ? { id, content, status } : null
}

export function readConversationDetail(value: unknown): ProjectConversationDetail {
  const detail = sentOf(value)
  const conversation = readConversation(detail.conversation)
  if (!conversation.id) throw new Error('项目会话详情缺少会话数据')
  return {
    conversation,
    turns: listOf(detail.turns, Infinity, readTurn).filter(({ id }) => id),
    pendingQuestion: readPendingQuestion(detail.pendingQuestion),
    steeringReceipts: listOf(detail.steeringReceipts, Infinity, readReceipt),
  }
}
