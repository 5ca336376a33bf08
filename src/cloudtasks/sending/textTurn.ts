import type { PendingMessage } from '../thread/pendingMessages'
import type { QueuedTurn } from './sendToTask'

/** A queued turn that is only text. It can be restored from what is stored on the device. */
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
