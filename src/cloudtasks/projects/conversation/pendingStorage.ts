import { keyValueStore } from '@/core/storage/keyValueStore'
import type { TurnAttachment } from '@/services/ProjectConversationApi'

/** What was said while a turn ran, as the device keeps it. */
export interface PendingProjectMessage {
  id: string
  content: string
  attachments: TurnAttachment[]
  /** It stands in the conversation already. */
  skipUserMessage?: boolean
}

const PREFIX = 'velmorine:project-conversation-pending:'

export const pendingKey = (conversationId: string): string => PREFIX + conversationId

function isMessage(value: unknown): value is PendingProjectMessage {
  const { id, content, attachments } = (value ?? {}) as Partial<PendingProjectMessage>
  return typeof id === 'string' && typeof content === 'string' && Array.isArray(attachments)
}

export function readPending(conversationId: string): PendingProjectMessage[] {
  try {
    const stored: unknown = JSON.parse(keyValueStore.read(pendingKey(conversationId)) ?? '[]')
    return Array.isArray(stored) ? stored.filter(isMessage) : []
  } catch {
    return []
  }
}

export function writePending(conversationId: string, messages: readonly PendingProjectMessage[]): void {
  if (messages.length) keyValueStore.write(pendingKey(conversationId), JSON.stringify(messages))
  else keyValueStore.remove(pendingKey(conversationId))
}

/** Of all conversations: the next user of this device must find none. */
export function forgetPendingMessages(): void {
  try {
    for (const key of Object.keys(localStorage)) if (key.startsWith(PREFIX)) localStorage.removeItem(key)
  } catch {
    // Forbidden: then nothing was kept either.
  }
}
