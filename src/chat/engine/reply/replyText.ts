import type { ReplyMessage } from '../types'

/** The changes that stream events make to a reply. Each function returns a new reply. */

const MARKDOWN_IMAGE = /!\[[^\]]*\]\([^)\s]+\)/

export function appendContent(reply: ReplyMessage, piece: string): ReplyMessage {
  const content = reply.content + piece
  const { pendingImage } = reply
  const hasArrived = pendingImage && MARKDOWN_IMAGE.test(content.slice(pendingImage.contentAtStart))
  return { ...reply, content, pendingImage: hasArrived ? undefined : pendingImage }
}

export const startThinking = (reply: ReplyMessage, tools?: string[]): ReplyMessage => ({
  ...reply,
  thinking: { content: reply.thinking?.content ?? '', isStreaming: true, isComplete: false, tools },
})

const PROGRESS_LINE = /⏳[^]*请稍候/
const TRAILING_PROGRESS = /(?:^|\n)[ \t]*⏳[^\n]*请稍候[^\n]*\s*$/

/** A progress line replaces the previous progress line. Any other text is appended. */
export function appendThinking(reply: ReplyMessage, piece: string): ReplyMessage {
  const { thinking } = reply
  if (!thinking) return reply
  let { content } = thinking
  if (PROGRESS_LINE.test(piece)) {
    while (TRAILING_PROGRESS.test(content)) content = content.replace(TRAILING_PROGRESS, '')
    content = [content.trimEnd(), piece.replace(/^\n+/, '').trimEnd()].filter(Boolean).join('\n')
  } else content += piece
  return { ...reply, thinking: { ...thinking, content } }
}

export const endThinking = (reply: ReplyMessage): ReplyMessage =>
  reply.thinking ? { ...reply, thinking: { ...reply.thinking, isStreaming: false, isComplete: true } } : reply

export function addImages(reply: ReplyMessage, ids: readonly string[]): ReplyMessage {
  const known = reply.imageIds ?? []
  const added = ids.filter((id) => !known.includes(id))
  return added.length ? { ...reply, imageIds: [...known, ...added] } : reply
}

const MAX_SUGGESTION_LENGTH = 48

/** Returns the time fields of a message. Some servers send only the time of day: `createdAt` is then left out. */
export const serverTimes = (timestamp?: string): Pick<ReplyMessage, 'timestamp' | 'createdAt'> => ({
  ...(timestamp && { timestamp }),
  ...(timestamp?.includes('T') && { createdAt: timestamp }),
})

export interface ReplyEnd {
  id?: string
  timestamp?: string
  suggestedReplies?: unknown
}

export function finishReply(reply: ReplyMessage, { id, timestamp, suggestedReplies }: ReplyEnd): ReplyMessage {
  const suggestions = (Array.isArray(suggestedReplies) ? suggestedReplies : []).filter(
    (text): text is string => typeof text === 'string' && Boolean(text.trim()) && text.length <= MAX_SUGGESTION_LENGTH,
  )
  return {
    ...endThinking(reply),
    id: id ?? reply.id,
    ...serverTimes(timestamp),
    isStreaming: false,
    pendingImage: undefined,
    suggestedReplies: suggestions.slice(0, 2),
  }
}

/** Marks a reply as failed. It keeps its text and shows the cards of bills that were already saved. */
export function failReply(reply: ReplyMessage, refusal?: string): ReplyMessage {
  const tokens = (reply.savedFinanceIds ?? [])
    .map((id) => `[[card:finance:${id}]]`)
    .filter((token) => !reply.content.includes(token))
  return {
    ...endThinking(reply),
    content: [reply.content, ...tokens].filter(Boolean).join('\n\n'),
    isStreaming: false,
    pendingImage: undefined,
    error: true,
    ...(refusal && { refusal }),
  }
}
