import { parseChatTokenSegments } from '../messages/chatTokens'
import { isAnswer } from '../messages/mergeChatMessages'
import { isClientOnlyMessageId, rowKeyOf } from '../messages/messageIds'
import type { ChatMessage, ReplyMessage } from '../types'

/** The server's finished copy of a reply that is still streaming here. */
export interface WholeReply {
  answer: ChatMessage
  /** How long the stream may be silent before it counts as dead, in milliseconds. */
  maxSilenceMs: number
}

const MAX_SILENCE_MS = 5_000
/** Used if the found message may not be this reply but, for example, the result of a background task. */
const LONG_MAX_SILENCE_MS = 20_000

/**
 * Finds the server's finished copy of a reply that is still streaming here. Searches only below the reply: if it was
 * regenerated, the earlier answer is above it.
 */
export function findWholeReply(reply: ReplyMessage, messages: readonly ChatMessage[]): WholeReply | undefined {
  const at = messages.findIndex(({ id }) => id === reply.id)
  const later = at < 0 ? [] : messages.slice(at + 1)
  const nextQuestion = later.findIndex(({ role }) => role === 'user')
  const turn = nextQuestion < 0 ? later : later.slice(0, nextQuestion)
  const waiting = countQuestionsFromElsewhere(messages.slice(0, Math.max(at, 0)))
  const found = turn
    .filter(isAnswer)
    .map((answer, place) => ({ answer, maxSilenceMs: maxSilenceFor(reply, answer, place < waiting) }))
  return found.filter(({ maxSilenceMs }) => maxSilenceMs < Infinity).sort((a, b) => a.maxSilenceMs - b.maxSilenceMs)[0]
}

/** Counts earlier questions from other devices that have no answer yet. The next answers in the list belong to them. */
function countQuestionsFromElsewhere(before: readonly ChatMessage[]): number {
  const answered = before.map(({ role }) => role).lastIndexOf('assistant') + 1
  const questions = before.slice(answered).filter(({ role, type }) => role === 'user' && type === 'text')
  return questions.slice(0, -1).filter((message) => !isClientOnlyMessageId(rowKeyOf(message))).length
}

function maxSilenceFor(reply: ReplyMessage, answer: ChatMessage, mayAnswerAnother: boolean): number {
  // While a tool is running or an image is being created, a long silence is normal.
  const isAtWork = Boolean(reply.thinking?.isStreaming || reply.pendingImage)
  const said = wordsIn(reply)
  if (said) {
    if (!wordsIn(answer).startsWith(said.slice(0, 20))) return Infinity
    // Compare the lengths with tokens such as `[[card:…]]`, because the stream may lack only a card or an image.
    const missing = (answer.content ?? '').trim().length - reply.content.trim().length
    if (missing > 0) return MAX_SILENCE_MS
    return isAtWork || missing < 0 ? Infinity : LONG_MAX_SILENCE_MS
  }
  const thought = thinkingStart(reply)
  if (thought) return thinkingStart(answer).startsWith(thought) ? MAX_SILENCE_MS : Infinity
  return mayAnswerAnother || (isAtWork && !answer.thinking) ? Infinity : LONG_MAX_SILENCE_MS
}

/** Returns the text without white space and without tokens such as `[[card:…]]`, complete or not. */
const wordsIn = ({ content = '' }: ChatMessage): string =>
  parseChatTokenSegments(content)
    .map((segment) => (segment.type === 'text' ? segment.content : ''))
    .join('')
    .replace(/\s/g, '')

/**
 * Returns the beginning of the thinking text. Progress lines are left out, because only the server's copy contains all
 * of them.
 */
const thinkingStart = ({ thinking }: ChatMessage): string =>
  (thinking?.content ?? '')
    .replace(/^.*⏳.*$/gm, '')
    .replace(/\s/g, '')
    .slice(0, 20)
