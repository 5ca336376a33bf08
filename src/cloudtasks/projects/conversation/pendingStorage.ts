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
      if (!messages.length) keyValueStore.remove(key)
      if (!messages.length || keyValueStore.write(key, JSON.stringify(messages))) refused.delete(key)
      else refused.set(key, messages)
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

/** Where the browser forbids its store, nothing was kept there either. */
const keptKeys = (): string[] => keyValueStore.names().filter((key) => key.startsWith(PREFIX))

/** Over all conversations. */
export const countPendingMessages = (): number =>
  [...new Set([...keptKeys(), ...refused.keys()])].reduce((sum, key) => sum + read(key).length, 0)

/** Forgets those of all conversations: the next user of this device must find none. */
export function forgetPendingMessages(): void {
  refused.clear()
  keptKeys().forEach((key) => keyValueStore.remove(key))
}
