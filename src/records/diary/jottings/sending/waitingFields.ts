import { generateUuid } from '@/core/storage/generateUuid'
import { JOTTING_SOURCE } from '../list/jotting'

/** What every jotting has in common while it is on its way. */
export function waitingFields(kind: 'user' | 'voice' | 'image' | 'video' | 'file', clientId: string = generateUuid()) {
  const now = new Date().toISOString()
  return {
    // Lists know by this beginning that the server has never heard of it.
    id: `${kind}-temp-${clientId}`,
    role: 'user' as const,
    source: JOTTING_SOURCE,
    timestamp: now,
    createdAt: now,
    sending: true,
  }
}
