import { addMessage, messagesOf, type MessageFields } from '../messages.ts'
import { wasMade } from '../resources/collection.ts'
import type { Turn } from './duties.ts'

/** Also when the user has deleted it since. */
export const wasSaid = ({ world, userId }: Turn, key: string): boolean => wasMade(messagesOf(world), userId, key)

/** Puts into the main chat what 小汐 brings up by itself: once under a key, also by a server that was killed over it. */
export function say(turn: Turn, key: string, fields: Partial<MessageFields>): void {
  if (!wasSaid(turn, key)) addMessage(turn.world, turn.userId, { ...fields, role: 'assistant', clientId: key })
}
