/**
 * Reveals new replies in a project's conversation step by step. Replies that were there when it was opened are shown in
 * full.
 */
import type { ChatMessage } from '@/chat/engine/types'

export interface Reveal {
  seen: ReadonlySet<string>
  /** The number of visible characters of each reply that is being revealed. */
  shown: Readonly<Partial<Record<string, number>>>
}

const STEPS = 90

const textOf = ({ role, type, content = '' }: ChatMessage): string =>
  role === 'assistant' && type === 'text' && content.trim() ? content : ''

/** The assistant's newest text. */
export const newestReply = (messages: readonly ChatMessage[]): ChatMessage | undefined => messages.filter(textOf).at(-1)

export const openReveal = (messages: readonly ChatMessage[]): Reveal => ({
  seen: new Set(messages.map(({ id }) => id)),
  shown: {},
})

/** Starts to reveal the replies that are new. Returns the same object if no message is new. */
export function noticeNew(reveal: Reveal, messages: readonly ChatMessage[]): Reveal {
  const fresh = messages.filter(({ id }) => !reveal.seen.has(id))
  if (!fresh.length) return reveal
  const begun = fresh.filter(textOf).map(({ id }) => [id, 1] as const)
  return {
    seen: new Set([...reveal.seen, ...fresh.map(({ id }) => id)]),
    shown: { ...reveal.shown, ...Object.fromEntries(begun) },
  }
}

/** Reveals a bit more of each reply. A long reply takes as many steps as a short one. */
export function revealMore({ seen, shown }: Reveal, messages: readonly ChatMessage[]): Reveal {
  const further = messages.flatMap((message) => {
    const { length } = textOf(message)
    const next = (shown[message.id] ?? length) + Math.max(1, Math.ceil(length / STEPS))
    return next < length ? [[message.id, next] as const] : []
  })
  return { seen, shown: Object.fromEntries(further) }
}

/** Never cuts an emoji in half. */
function cut(text: string, length: number): string {
  const last = text.charCodeAt(length - 1)
  const isHalf = last >= 0xd800 && last <= 0xdbff
  return text.slice(0, isHalf ? length - 1 : length)
}

/** Shortens each reply to the part that is already revealed. All other messages stay the same objects. */
export const cutToRevealed = (messages: readonly ChatMessage[], { shown }: Reveal): readonly ChatMessage[] =>
  messages.some(({ id }) => id in shown)
    ? messages.map((message) => {
        const length = shown[message.id]
        if (length === undefined) return message
        // `isStreaming` keeps the chat from collapsing a long reply while it is being revealed.
        return { ...message, content: cut(message.content ?? '', length), isStreaming: true }
      })
    : messages
