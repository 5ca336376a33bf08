import { doOnce } from '@/core/http/doOnce'
import { getCurrentUserId } from '@/localdata/currentUser'
import type { GroupMessage, GroupMessageInput } from './GroupsApi'

/** What goes into a group: a message, an excerpt of a conversation, or a web page by its token. */
export type GroupDelivery =
  | GroupMessageInput
  | { type: 'share'; messageIds?: string[] }
  | { type: 'card'; token: string }

interface Sending {
  groupId: string
  delivery: GroupDelivery
  send: () => Promise<GroupMessage>
  readNewest: () => Promise<{ messages: GroupMessage[] }>
  /** What the user sees in the group. */
  shown?: readonly GroupMessage[]
}

/** The clocks of the device and the server may differ by as much. The same words after that are meant once more. */
const SAME_MS = 300_000
const MOST_ANSWERED = 100

interface Attempt {
  since: number
  /** Ids of what stood in the group before. */
  earlier: readonly string[]
}

/** What was sent and got no answer. */
const unanswered = new Map<string, Attempt>()
/** Ids of what arrived for certain: the same words again are another message. */
const answered = new Set<string>()

/** Puts something before all members once, also when the answer is lost and the user presses again. */
export async function sendOnce({ groupId, delivery, send, readNewest, shown = [] }: Sending): Promise<GroupMessage> {
  const key = JSON.stringify([groupId, delivery])
  const now = Date.now()
  const before = unanswered.get(key)
  const isAgain = before !== undefined && now - before.since < SAME_MS
  const readEarlier = async () => (isShare(delivery) ? (await readNewest()).messages : shown).map(({ id }) => id)
  const attempt = isAgain ? before : { since: now, earlier: await readEarlier() }
  const find = async () => {
    const { messages } = await readNewest()
    return messages.find(
      (message) =>
        !answered.has(message.id) &&
        !attempt.earlier.includes(message.id) &&
        message.author?.id === getCurrentUserId() &&
        Date.parse(message.createdAt) > attempt.since - SAME_MS &&
        holds(message, delivery),
    )
  }
  unanswered.set(key, attempt)
  const sent = (isAgain && (await find())) || (await doOnce(send, find))
  unanswered.delete(key)
  answered.add(sent.id)
  if (answered.size > MOST_ANSWERED) answered.delete(answered.values().next().value!)
  return sent
}

/** One share looks like another: only one that wasn't there before can be this one. */
const isShare = ({ type }: GroupDelivery): boolean => type === 'share' || type === 'card'

function holds({ type, content, image, audio, video, file, card }: GroupMessage, delivery: GroupDelivery): boolean {
  if (type !== delivery.type) return false
  if (delivery.type === 'text') return content === delivery.content
  if (delivery.type === 'card') return card?.id === delivery.token
  if (delivery.type === 'share') return true
  const { id } = image ?? audio ?? video ?? file ?? {}
  if (delivery.type === 'image') return id === delivery.imageFileId
  return id === (delivery.type === 'voice' ? delivery.audioFileId : delivery.fileId)
}
