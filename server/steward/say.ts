import { addMessage, messagesOf, type MessageFields } from '../messages.ts'
import { madeUnder } from '../resources/collection.ts'
import type { Turn } from './duties.ts'

/** The keys of all that 小汐 has brought up, also of what the user has deleted since. */
export const saidKeys = ({ world, userId }: Turn): Set<string> => madeUnder(messagesOf(world), userId)

/** Puts into the main chat what 小汐 brings up by itself: once under a key, also by a server that was killed over it. */
export function say(turn: Turn, key: string, fields: Partial<MessageFields>): void {
  if (!saidKeys(turn).has(key)) addMessage(turn.world, turn.userId, { ...fields, role: 'assistant', clientId: key })
}
