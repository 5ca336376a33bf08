import { readAuthSession } from '@/auth/sessionRecord'
import { keyValueStore } from '@/core/storage/keyValueStore'
import type { TurnAttachment } from '@/services/ProjectConversationApi'
import { WaitingTurns, type Shelf } from '../../thread/WaitingTurns'

/** A message written while a turn ran, as the device keeps it. */
export interface PendingProjectMessage {
  id: string
  content: string
  attachments: TurnAttachment[]
  /** It stands in the conversation already. */
  skipUserMessage?: boolean
  /** Whose it is; earlier releases didn't say. */
  userId?: string
}

const PREFIX = 'velmorine:project-conversation-pending:'

const pendingKey = (conversationId: string): string => PREFIX + conversationId

function isMessage(value: unknown): value is PendingProjectMessage {
  const { id, content, attachments } = (value ?? {}) as Partial<PendingProjectMessage>
  return typeof id === 'string' && typeof content === 'string' && Array.isArray(attachments)
}

function readPending(key: string): PendingProjectMessage[] {
  try {
    const stored: unknown = JSON.parse(keyValueStore.read(key) ?? '[]')
    return Array.isArray(stored) ? stored.filter(isMessage) : []
  } catch {
    return []
  }
}

/** What the device refuses to keep, by its key. It outlasts the page. */
const refused = new Map<string, readonly PendingProjectMessage[]>()

const read = (key: string): readonly PendingProjectMessage[] => refused.get(key) ?? readPending(key)

/** All windows send from the same one. */
function shelfOnDevice(conversationId: string): Shelf<PendingProjectMessage> {
  const key = pendingKey(conversationId)
  const userId = readAuthSession()?.user.id
  return {
    name: conversationId,
    isLasting: true,
    read: () => read(key),
    write(messages) {
      // A late answer leaves nothing for the next user.
      if (readAuthSession()?.user.id !== userId) return
      const owned = messages.map((message) => ({ ...message, userId }))
      if (!owned.length) keyValueStore.remove(key)
      if (!owned.length || keyValueStore.write(key, JSON.stringify(owned))) refused.delete(key)
      else refused.set(key, owned)
    },
  }
}

/** A stopped turn lets the next message go, too. */
export const projectTurns = (conversationId: string) =>
  new WaitingTurns(shelfOnDevice(conversationId), ['done', 'failed', 'canceled'])

export type ProjectTurns = ReturnType<typeof projectTurns>

/** Calls back when another window has changed what waits; gives back how to end that. */
export function onPendingChange(conversationId: string, changed: () => void): () => void {
  const listener = ({ key }: StorageEvent) => {
    if (key === null || key === pendingKey(conversationId)) changed()
  }
  window.addEventListener('storage', listener)
  return () => window.removeEventListener('storage', listener)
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
  for (const key of keysOf(userId)) {
    refused.delete(key)
    keyValueStore.remove(key)
  }
}
