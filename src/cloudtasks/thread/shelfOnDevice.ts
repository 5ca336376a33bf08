import { readAuthSession } from '@/auth/sessionRecord'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { lastingStore } from '@/core/storage/lastingStore'
import type { TurnAttachment } from '@/services/ProjectConversationApi'
import type { Shelf } from './WaitingTurns'

/** A message written while a round ran, as the device keeps it. */
export interface PendingMessage {
  id: string
  content: string
  attachments: TurnAttachment[]
  /** It stands in the conversation already. */
  skipUserMessage?: boolean
  /** When it was written, where the list shows that. */
  createdAt?: string
  /** Whose it is; earlier releases didn't say. */
  userId?: string
}

/** Tasks came later, and phones in use know the name. */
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

/** What the device refuses to keep, by its key. It outlasts the page. */
const refused = new Map<string, readonly PendingMessage[]>()

const read = (key: string): readonly PendingMessage[] => refused.get(key) ?? readPending(key)

function write(key: string, messages: readonly PendingMessage[]): void {
  try {
    if (messages.length) lastingStore.write(key, JSON.stringify(messages))
    else lastingStore.remove(key)
    refused.delete(key)
  } catch {
    refused.set(key, messages)
  }
}

/** What waits in one conversation. All windows send from the same one. */
export function shelfOnDevice(conversation: string): Shelf<PendingMessage> {
  const key = PREFIX + conversation
  const userId = readAuthSession()?.user.id
  return {
    key,
    read: () => read(key),
    write(messages) {
      // A late answer leaves nothing for the next user.
      if (readAuthSession()?.user.id !== userId) return
      write(
        key,
        messages.map((message) => ({ ...message, userId })),
      )
    },
  }
}

/** The conversations in which something of a user's waits, by their keys. */
const keysOf = (userId: string): string[] =>
  // Where the browser forbids its store, nothing was kept there either.
  [...new Set([...keyValueStore.names().filter((key) => key.startsWith(PREFIX)), ...refused.keys()])].filter((key) =>
    read(key).every((message) => (message.userId ?? userId) === userId),
  )

/** Over all conversations. */
export const countPendingMessages = (userId: string): number =>
  keysOf(userId).reduce((sum, key) => sum + read(key).length, 0)

/** At a sign-out. The next user may be writing already. */
export function forgetPendingMessages(userId: string): void {
  for (const key of keysOf(userId)) write(key, [])
}
