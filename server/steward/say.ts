import { addMessage, messagesOf, type MessageFields } from '../messages.ts'
import { madeUnder } from '../resources/collection.ts'
import type { DutyRun } from './duties.ts'

/** The keys of all messages that 小汐 has sent by itself, including those that the user has deleted. */
export const saidKeys = ({ world, userId }: DutyRun): Set<string> => madeUnder(messagesOf(world), userId)

/**
 * Adds a message to the main chat that 小汐 sends by itself. There is only one message for each key, even if the server
 * was killed and repeats the run.
 */
export function say(run: DutyRun, key: string, fields: Partial<MessageFields>): void {
  if (!saidKeys(run).has(key)) addMessage(run.world, run.userId, { ...fields, role: 'assistant', clientId: key })
}
