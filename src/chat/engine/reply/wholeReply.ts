import { parseChatTokenSegments } from '../messages/chatTokens'
import { isAnswer } from '../messages/mergeChatMessages'
import { isClientOnlyMessageId, rowKeyOf } from '../messages/messageIds'
import type { ChatMessage, ReplyMessage } from '../types'

/** The server's copy of a reply that still grows here. */
export interface WholeReply {
  answer: ChatMessage
  /** So long the stream may be silent, in milliseconds, before it counts as dead. */
  patience: number
}

const PATIENCE_MS = 5_000
/** While the words don't tell whether it is this answer or another, such as the end of a task. */
const LONG_PATIENCE_MS = 20_000

/** Answers before the reply are older: it was asked for anew. */
export function findWholeReply(reply: ReplyMessage, messages: readonly ChatMessage[]): WholeReply | undefined {
  const at = messages.findIndex(({ id }) => id === reply.id)
  const later = at < 0 ? [] : messages.slice(at + 1)
  const nextQuestion = later.findIndex(({ role }) => role === 'user')
  const turn = nextQuestion < 0 ? later : later.slice(0, nextQuestion)
  const waiting = askedElsewhere(messages.slice(0, Math.max(at, 0)))
  const found = turn
    .filter(isAnswer)
    .map((answer, place) => ({ answer, patience: patienceWith(reply, answer, place < waiting) }))
  return found.filter(({ patience }) => patience < Infinity).sort((a, b) => a.patience - b.patience)[0]
}

/** Questions of other devices just before this one: the next answers are theirs. */
function askedElsewhere(before: readonly ChatMessage[]): number {
  const answered = before.map(({ role }) => role).lastIndexOf('assistant') + 1
  const questions = before.slice(answered).filter(({ role, type }) => role === 'user' && type === 'text')
  return questions.slice(0, -1).filter((message) => !isClientOnlyMessageId(rowKeyOf(message))).length
}

function patienceWith(reply: ReplyMessage, answer: ChatMessage, mayBeAnothers: boolean): number {
  // A tool or a picture takes its minute in silence.
  const isAtWork = Boolean(reply.thinking?.isStreaming || reply.pendingImage)
  const said = wordsIn(reply)
  if (said) {
    if (!wordsIn(answer).startsWith(said.slice(0, 20))) return Infinity
    // Cards, blocks and pictures count: they may be all that is missing.
    const missing = (answer.content ?? '').trim().length - reply.content.trim().length
    if (missing > 0) return PATIENCE_MS
    return isAtWork || missing < 0 ? Infinity : LONG_PATIENCE_MS
  }
  const thought = thoughtOf(reply)
  if (thought) return thoughtOf(answer).startsWith(thought) ? PATIENCE_MS : Infinity
  return mayBeAnothers || (isAtWork && !answer.thinking) ? Infinity : LONG_PATIENCE_MS
}

/** Without cards and blocks, also where the stream ended within the mark of one. */
const wordsIn = ({ content = '' }: ChatMessage): string =>
  parseChatTokenSegments(content)
    .map((segment) => (segment.type === 'text' ? segment.content : ''))
    .join('')
    .replace(/\s/g, '')

/** How it begins. Lines of progress take each other's place here, and the server keeps them all. */
const thoughtOf = ({ thinking }: ChatMessage): string =>
  (thinking?.content ?? '')
    .replace(/^.*⏳.*$/gm, '')
    .replace(/\s/g, '')
    .slice(0, 20)
