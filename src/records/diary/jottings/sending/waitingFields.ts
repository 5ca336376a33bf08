import { generateUuid } from '@/core/storage/generateUuid'
import { JOTTING_SOURCE } from '../list/jotting'

/** The fields that all jottings have while they are being sent. */
export function waitingFields(kind: 'user' | 'voice' | 'image' | 'video' | 'file', clientId: string = generateUuid()) {
  const now = new Date().toISOString()
  return {
    // `isClientOnlyMessageId` recognises this prefix: the server doesn't know the jotting yet.
    id: `${kind}-temp-${clientId}`,
    role: 'user' as const,
    source: JOTTING_SOURCE,
    timestamp: now,
    createdAt: now,
    sending: true,
  }
}
