import { writeOnce } from '@/core/http/writeOnce'
import { getCurrentUserId } from '@/localdata/currentUser'
import type { GroupMessage, GroupMessageInput } from './GroupsApi'

/** What can be sent to a group: a message, an excerpt of a conversation, or a web page by its token. */
export type GroupDelivery =
  | GroupMessageInput
  | { type: 'share'; messageIds?: string[] }
  | { type: 'card'; token: string }

interface Sending {
  groupId: string
  delivery: GroupDelivery
  send: () => Promise<GroupMessage>
  readNewest: () => Promise<{ messages: GroupMessage[] }>
  /** The messages of the group that are on the screen. */
  shown?: readonly GroupMessage[]
}

/** If a message got no response, sending the same content again within this time counts as a retry. */
const RETRY_WINDOW_MS = 300_000
/** By how much the clocks of this device and the server may differ. */
const CLOCK_TOLERANCE_MS = 300_000
const MAX_ANSWERED = 100

interface Attempt {
  since: number
  /** Ids of the messages that were in the group before the attempt. */
  earlier: readonly string[]
}

/** Attempts without a response, by group and content. */
const unanswered = new Map<string, Attempt>()
/**
 * Ids of messages that were sent successfully. If the user sends the same text again and the response is lost, `find`
 * must not return the first message, because the second one may not have arrived.
 */
const answered = new Set<string>()

/** Sends something to a group only once, even if the response is lost and the user tries again. */
export async function sendToGroupOnce({
  groupId,
  delivery,
  send,
  readNewest,
  shown = [],
}: Sending): Promise<GroupMessage> {
  const key = JSON.stringify([groupId, delivery])
  const now = Date.now()
  const before = unanswered.get(key)
  const isAgain = before !== undefined && now - before.since < RETRY_WINDOW_MS
  const readEarlier = async () => (isShare(delivery) ? (await readNewest()).messages : shown).map(({ id }) => id)
  const attempt = isAgain ? before : { since: now, earlier: await readEarlier() }
  const find = async () => {
    const { messages } = await readNewest()
    return messages.find(
      (message) =>
        !answered.has(message.id) &&
        !attempt.earlier.includes(message.id) &&
        message.author?.id === getCurrentUserId() &&
        Date.parse(message.createdAt) > attempt.since - CLOCK_TOLERANCE_MS &&
        holds(message, delivery),
    )
  }
  unanswered.set(key, attempt)
  const sent = (isAgain && (await find())) || (await writeOnce(send, find))
  unanswered.delete(key)
  answered.add(sent.id)
  if (answered.size > MAX_ANSWERED) answered.delete(answered.values().next().value!)
  return sent
}

/**
 * A new share may look exactly like an older one. So the group's messages are loaded before a share is sent: the new
 * share is the one that wasn't among them.
 */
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
