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

/** The request, while the task has no conversation yet. */
const withRequest = ({ root, prompt }: RemoteJobThread, messages: readonly ChatMessage[]): readonly ChatMessage[] =>
  messages.length || !prompt ? messages : [said('user', `task-prompt-${root.id}`, prompt, root.createdAt)]

/** Messages that were sent to a running round say what became of them. */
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

/** The same message for the same state, so that its row isn't drawn again with every look at the task. */
const steered = new WeakMap<ChatMessage, ChatMessage>()
function withSteering(message: ChatMessage, jobSteering: NonNullable<ChatMessage['jobSteering']>): ChatMessage {
  const known = steered.get(message)
  if (known && JSON.stringify(known.jobSteering) === JSON.stringify(jobSteering)) return known
  const made = { ...message, jobSteering }
  steered.set(message, made)
  return made
}

/** The conversation as the server has it. */
export const conversationOf = (thread: RemoteJobThread, messages: readonly ChatMessage[]): readonly ChatMessage[] =>
  mergeSteeringReceipts(withRequest(thread, messages), thread.steerings)

/** Behind the first request stands what the assistant has made of it. */
export function withBrief({ root }: RemoteJobThread, messages: readonly ChatMessage[]): readonly ChatMessage[] {
  const brief = root.taskBrief?.trim()
  if (!brief) return messages
  const at = messages.findIndex(({ role }) => role === 'user') + 1
  const message = said('assistant', `task-brief-${root.id}`, brief, root.createdAt)
  return [...messages.slice(0, at), message, ...messages.slice(at)]
}
