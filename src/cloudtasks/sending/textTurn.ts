import type { PendingMessage } from '../thread/pendingMessages'
import type { QueuedTurn } from './sendToTask'

/** Creates a queued message that is only text. After a reload, it is restored from the text stored on the device. */
export const textTurn = (storedText: PendingMessage): QueuedTurn => {
  const { id, content, createdAt = '' } = storedText
  return {
    id,
    storedText,
    displayMessages: [{ id, role: 'user', type: 'text', content, timestamp: createdAt, createdAt }],
    isDue: false,
    onDevice: 'whole',
    prepare: async () => ({ content, attachments: [], skipUserMessage: false }),
    release: () => undefined,
  }
}
