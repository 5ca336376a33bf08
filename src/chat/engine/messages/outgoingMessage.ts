import { formatClockTime } from '@/core/text/dateTexts'

/** What every message of the user has in common while it is on its way. */
export function outgoingMessage(id: string) {
  const now = new Date()
  return { id, role: 'user' as const, timestamp: formatClockTime(now), createdAt: now.toISOString(), sending: true }
}
