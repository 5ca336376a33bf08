import { isRefusal } from '@/core/http/ApiError'
import { UnknownOutcome } from '@/core/http/UnknownOutcome'
import type { ThreadFeed } from './ThreadFeed'

interface Message {
  content: string
  attachments: readonly { fileId: string }[]
  /** The app has already stored the message in the conversation, so this request must not store it again. */
  skipUserMessage?: boolean
  sourceMessageId?: string
}

interface Unanswered {
  text: string
  /** Ids of the messages and rounds that existed before this message was sent. */
  known: ReadonlySet<string>
  at: number
}

/** If a message got no response, sending the same text again within this time counts as another attempt. */
const SAME_WORDS_MS = 300_000

/** The last message of each thread that got no response. The server may have received it all the same. */
const unanswered = new WeakMap<object, Unanswered>()

const textOf = ({ content, attachments }: Message): string =>
  JSON.stringify([content, ...attachments.map(({ fileId }) => fileId)])

/**
 * Sends a message to a thread. If the response is lost, looks in the thread whether the message has arrived, so that it
 * isn't sent twice. Returns `undefined` if it has arrived but its response was lost.
 */
export async function sendToThreadOnce<Thread, Answer>(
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
  if (!feed.store.getState().isComplete) throw new UnknownOutcome()
  const isNew = ({ id }: { id: string }) => !known.has(id)
  const { content, skipUserMessage, sourceMessageId } = message
  if (!skipUserMessage) {
    const { messages = [] } = feed.store.getState()
    return messages.some((each) => isNew(each) && each.role === 'user' && each.content?.trim() === content)
  }
  // The app stored the message in the conversation before it sent this request. So the message itself doesn't show
  // whether the request has arrived, but new work of the task does.
  return feed
    .work()
    .some((each) => isNew(each) && (!sourceMessageId || !each.source || each.source.messageId === sourceMessageId))
}
