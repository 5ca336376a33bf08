import type { PendingMessage } from '../thread/shelfOnDevice'
import type { QueuedTurn } from './sendToTask'

/** Words without anything beside them: from what the device keeps the turn can be made again. */
export const wordsTurn = (words: PendingMessage): QueuedTurn => {
  const { id, content, createdAt = '' } = words
  return {
    id,
    words,
    displayMessages: [{ id, role: 'user', type: 'text', content, timestamp: createdAt, createdAt }],
    isDue: false,
    onDevice: 'whole',
    prepare: async () => ({ content, attachments: [], skipUserMessage: false }),
    release: () => undefined,
  }
}
