/** The message store: jottings ("daily_note") and the chat, told apart by their source. */
import type { RecordTable, Stored } from './storage/RecordStore.ts'
import type { World } from './World.ts'

export interface MessageFields {
  clientId?: string
  source: string
  sessionId: string | null
  goalId: string | null
  role: 'user' | 'assistant' | 'system'
  type: string
  content: string
  timestamp: string
  [field: string]: unknown
}
export type Message = MessageFields & Stored

export const messagesOf = (world: World): RecordTable<MessageFields> => world.records.table<MessageFields>('messages')

/** Devices ask for what is newer than their latest message, so no two of a user may share a moment. */
export function nextTimestamp(world: World, userId: string): string {
  const last = messagesOf(world).all(userId).at(-1)
  return new Date(Math.max(Date.now(), last ? Date.parse(last.timestamp) + 1 : 0)).toISOString()
}

export function addMessage(world: World, userId: string, fields: Partial<MessageFields>): Message {
  const timestamp = nextTimestamp(world, userId)
  return messagesOf(world).insert(userId, {
    source: 'chat',
    sessionId: null,
    goalId: null,
    role: 'user',
    type: 'text',
    content: '',
    ...fields,
    timestamp,
    createdAt: timestamp,
  })
}
