import { readAuthSession } from '@/auth/sessionRecord'
import { durableStore } from '@/core/storage/durableStore'
import { keyValueStore } from '@/core/storage/keyValueStore'
import type { TurnAttachment } from '@/services/ProjectConversationApi'
import type { QueueStorage } from './TurnQueue'

/** A message that waits for the end of a round, as it is stored on the device. */
export interface PendingMessage {
  id: string
  content: string
  attachments: TurnAttachment[]
  /** The message is already in the conversation. */
  skipUserMessage?: boolean
  createdAt?: string
  /** The user who wrote the message. Missing in data from earlier releases. */
  userId?: string
}

/**
 * The prefix of the storage keys for projects and also for cloud tasks. It must stay the same, because phones already
 * have data under these keys.
 */
const PREFIX = 'velmorine:project-conversation-pending:'

function isMessage(value: unknown): value is PendingMessage {
  const { id, content, attachments } = (value ?? {}) as Partial<PendingMessage>
  return typeof id === 'string' && typeof content === 'string' && Array.isArray(attachments)
}

function readPending(key: string): PendingMessage[] {
  try {
    const stored: unknown = JSON.parse(keyValueStore.read(key) ?? '[]')
    return Array.isArray(stored) ? stored.filter(isMessage) : []
  } catch {
    return []
  }
}

/** Messages that couldn't be written to the device's storage, by key. They are kept in memory when the page is left. */
const refused = new Map<string, readonly PendingMessage[]>()

const read = (key: string): readonly PendingMessage[] => refused.get(key) ?? readPending(key)

function write(key: string, messages: readonly PendingMessage[]): void {
  try {
    if (messages.length) durableStore.write(key, JSON.stringify(messages))
    else durableStore.remove(key)
    refused.delete(key)
  } catch {
    refused.set(key, messages)
  }
}

/** Stores the queued text of one conversation. All windows share it. */
export function pendingMessageStorage(conversation: string): QueueStorage<PendingMessage> {
  const key = PREFIX + conversation
  const userId = readAuthSession()?.user.id
  return {
    key,
    read: () => read(key),
    write(messages) {
      // A late response must not write anything for the next user.
      if (readAuthSession()?.user.id !== userId) return
      write(
        key,
        messages.map((message) => ({ ...message, userId })),
      )
    },
  }
}

/** The storage keys of the conversations in which the user has queued messages. */
const keysOf = (userId: string): string[] =>
  // If the browser blocks its storage, `names()` is empty, and only the messages in memory are found.
  [...new Set([...keyValueStore.names().filter((key) => key.startsWith(PREFIX)), ...refused.keys()])].filter((key) =>
    read(key).every((message) => (message.userId ?? userId) === userId),
  )

/** Counts the user's queued messages in all conversations. */
export const countPendingMessages = (userId: string): number =>
  keysOf(userId).reduce((sum, key) => sum + read(key).length, 0)

/** Called at sign-out. Queued messages of other users of this device are kept. */
export function forgetPendingMessages(userId: string): void {
  for (const key of keysOf(userId)) write(key, [])
}
