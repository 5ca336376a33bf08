import type { TaskRequirement } from '@/chat/engine/send/task/sendToTask'
import { isRefusal } from '@/core/http/ApiError'
import { RemoteJobsApi } from '@/services/RemoteJobsApi'
import type { TaskFeed } from './TaskFeed'

type Message = Omit<TaskRequirement, 'voice'>

interface Unanswered {
  text: string
  /** What the conversation held before. */
  known: ReadonlySet<string>
  at: number
}

/** Whoever writes the same later means it once more. */
const SAME_WORDS_MS = 300_000

/** What went out and got no answer: the task may have taken it all the same. */
const unanswered = new WeakMap<TaskFeed, Unanswered>()

const textOf = ({ content, attachments }: Message): string =>
  JSON.stringify([content, ...attachments.map(({ fileId }) => fileId)])

/** Says something to a task. A lost answer doesn't make it say the same twice. */
export async function deliverOnce(feed: TaskFeed, jobId: string, message: Message): Promise<void> {
  const text = textOf(message)
  const last = unanswered.get(feed)
  const earlier = last?.text === text && Date.now() - last.at < SAME_WORDS_MS ? last : undefined
  const known = earlier?.known ?? new Set(idsIn(feed))
  if (!earlier || !(await hasArrived(feed, message, known)))
    try {
      await RemoteJobsApi.sendMessage(jobId, message)
    } catch (failure) {
      if (isRefusal(failure)) throw failure
      if (!(await hasArrived(feed, message, known))) {
        unanswered.set(feed, { text, known, at: Date.now() })
        throw failure
      }
    }
  unanswered.delete(feed)
}

/** Of messages, rounds, and what was said to a running one. */
function idsIn(feed: TaskFeed): string[] {
  const { thread, messages = [] } = feed.store.getState()
  return [...messages, ...(thread?.jobs ?? []), ...(thread?.steerings ?? [])].map(({ id }) => id)
}

async function hasArrived(feed: TaskFeed, message: Message, known: ReadonlySet<string>): Promise<boolean> {
  await feed.refresh()
  const { thread, messages = [] } = feed.store.getState()
  const isNew = ({ id }: { id: string }) => !known.has(id)
  const { content, skipUserMessage, sourceMessageId } = message
  if (!skipUserMessage)
    return messages.some((each) => isNew(each) && each.role === 'user' && each.content?.trim() === content)
  // Its words stood there before: only what the task did with them tells.
  const isAbout = (receipt: { sourceMessageId?: string | null }) =>
    !sourceMessageId || receipt.sourceMessageId === sourceMessageId
  return !!thread?.jobs?.some(isNew) || !!thread?.steerings?.some((receipt) => isNew(receipt) && isAbout(receipt))
}
