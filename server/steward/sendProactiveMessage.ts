import { addMessage, messagesOf, type MessageFields } from '../messages.ts'
import { knownClientIds } from '../resources/collection.ts'
import type { RoutineRun } from './dailyRoutines.ts'

/** The keys of all messages that 小汐 has sent by itself, including those that the user has deleted. */
export const sentMessageKeys = ({ world, userId }: RoutineRun): Set<string> => knownClientIds(messagesOf(world), userId)

/**
 * Adds a message to the main chat that 小汐 sends by itself. There is only one message for each key, even if the server
 * was killed and repeats the run.
 */
export function sendProactiveMessage(run: RoutineRun, key: string, fields: Partial<MessageFields>): void {
  if (!sentMessageKeys(run).has(key)) addMessage(run.world, run.userId, { ...fields, role: 'assistant', clientId: key })
}
