import type { ChatMessage } from '@/chat/engine/types'
import type { RemoteJobThread, SteeringReceipt } from '@/services/RemoteJobsApi'

const said = (role: 'user' | 'assistant', id: string, content: string, timestamp: string): ChatMessage => ({
  id,
  role,
  type: 'text',
  content,
  timestamp,
  createdAt: timestamp,
})

/** While the task has no messages yet, shows the user's request as the first one. */
const withRequest = ({ root, prompt }: RemoteJobThread, messages: readonly ChatMessage[]): readonly ChatMessage[] =>
  messages.length || !prompt ? messages : [said('user', `task-prompt-${root.id}`, prompt, root.createdAt)]

/** For each message that was sent to a running round, adds whether the task has applied it. */
function mergeSteeringReceipts(
  messages: readonly ChatMessage[],
  receipts: readonly SteeringReceipt[] = [],
): readonly ChatMessage[] {
  if (!receipts.length) return messages
  const isAbout = ({ id, cardType, cardEntityId }: ChatMessage, receipt: SteeringReceipt) =>
    cardType === 'job_steering'
      ? receipt.id === cardEntityId
      : !!receipt.sourceMessageId && receipt.sourceMessageId === id
  return messages.map((message) => {
    const receipt = receipts.find((each) => isAbout(message, each))
    if (!receipt) return message
    const { status, appliedStep, error } = receipt
    return withSteering(message, { status, appliedStep: appliedStep ?? undefined, error: error ?? undefined })
  })
}

/**
 * Caches the copy that `withSteering` makes of each message. With a new copy after every poll, unchanged rows would be
 * rendered again.
 */
const steered = new WeakMap<ChatMessage, ChatMessage>()
function withSteering(message: ChatMessage, jobSteering: NonNullable<ChatMessage['jobSteering']>): ChatMessage {
  const known = steered.get(message)
  if (known && JSON.stringify(known.jobSteering) === JSON.stringify(jobSteering)) return known
  const made = { ...message, jobSteering }
  steered.set(message, made)
  return made
}

/** The messages of the task, with its request and the state of follow-up messages. */
export const conversationOf = (thread: RemoteJobThread, messages: readonly ChatMessage[]): readonly ChatMessage[] =>
  mergeSteeringReceipts(withRequest(thread, messages), thread.steerings)

/** Inserts the assistant's summary of the task after the user's first message. */
export function withBrief({ root }: RemoteJobThread, messages: readonly ChatMessage[]): readonly ChatMessage[] {
  const brief = root.taskBrief?.trim()
  if (!brief) return messages
  const at = messages.findIndex(({ role }) => role === 'user') + 1
  const message = said('assistant', `task-brief-${root.id}`, brief, root.createdAt)
  return [...messages.slice(0, at), message, ...messages.slice(at)]
}
