import { formatClockTime } from '@/core/text/dateTexts'

/** Returns the common fields of a user message that is being sent. */
export function outgoingMessage(id: string) {
  const now = new Date()
  return { id, role: 'user' as const, timestamp: formatClockTime(now), createdAt: now.toISOString(), sending: true }
}
