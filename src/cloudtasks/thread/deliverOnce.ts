import { isRefusal } from '@/core/http/ApiError'
import { UnknownOutcome } from '@/core/http/UnknownOutcome'
import type { ThreadFeed } from './ThreadFeed'

interface Message {
  content: string
  attachments: readonly { fileId: string }[]
  /** It stands in the conversation already. */
  skipUserMessage?: boolean
  sourceMessageId?: string
}

interface Unanswered {
  text: string
  /** The ids that the conversation held before. */
  known: ReadonlySet<string>
  at: number
}

/** The same words written later are a new message. */
const SAME_WORDS_MS = 300_000

/** Messages without an answer: the server may have taken them all the same. */
const unanswered = new WeakMap<object, Unanswered>()

const textOf = ({ content, attachments }: Message): string =>
  JSON.stringify([content, ...attachments.map(({ fileId }) => fileId)])

/** Says something in a conversation. A lost answer doesn't make it say the same twice; then nothing comes back. */
export async function deliverOnce<Thread, Answer>(
  feed: ThreadFeed<Thread>,
  message: Message,
  send: (hasArrived: () => Promise<boolean>) => Promise<Answer | true>,
): Promise<Answer | undefined> {
  const text = textOf(message)
  const last = unanswered.get(feed)
  const earlier = last?.text === text && Date.now() - last.at < SAME_WORDS_MS ? last : undefined
  const known = earlier?.known ?? new Set(idsIn(feed))
  const look = () => hasArrived(feed, message, known)
  try {
    const answer = earlier && (await look()) ? true : await send(look)
    unanswered.delete(feed)
    return answer === true ? undefined : (answer as Answer)
  } catch (failure) {
    if (!isRefusal(failure)) unanswered.set(feed, { text, known, at: Date.now() })
    throw failure
  }
}

const idsIn = <Thread>(feed: ThreadFeed<Thread>): string[] =>
  [...(feed.store.getState().messages ?? []), ...feed.work()].map(({ id }) => id)

async function hasArrived<Thread>(
  feed: ThreadFeed<Thread>,
  message: Message,
  known: ReadonlySet<string>,
): Promise<boolean> {
  await feed.refresh()
  if (!feed.store.getState().isWhole) throw new UnknownOutcome()
  const isNew = ({ id }: { id: string }) => !known.has(id)
  const { content, skipUserMessage, sourceMessageId } = message
  if (!skipUserMessage) {
    const { messages = [] } = feed.store.getState()
    return messages.some((each) => isNew(each) && each.role === 'user' && each.content?.trim() === content)
  }
  // Its words stood there before: only what was done with them tells.
  return feed
    .work()
    .some((each) => isNew(each) && (!sourceMessageId || !each.source || each.source.messageId === sourceMessageId))
}
