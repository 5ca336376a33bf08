import type { ChatCardData } from '@/chat/engine/cards/types'

/** A card with sample data. */
export interface Specimen {
  name: string
  /** When the card appears, and what the user can do with it. */
  description: string
  tags: readonly [string, string, string]
  card: ChatCardData
}

const DAY_MS = 24 * 3600_000

/** Dates relative to today, so that the sample data always looks recent. */
export const daysFromNow = (days: number): Date => new Date(Date.now() + days * DAY_MS)
