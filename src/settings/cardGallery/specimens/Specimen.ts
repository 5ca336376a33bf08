import type { ChatCardData } from '@/chat/engine/cards/types'

/** One kind of card, with invented content. */
export interface Specimen {
  name: string
  /** When it comes, and what the user can do with it. */
  description: string
  tags: readonly [string, string, string]
  card: ChatCardData
}

const DAY_MS = 24 * 3600_000

/** Moments near today, so that the cards look as they would now. */
export const daysFromNow = (days: number): Date => new Date(Date.now() + days * DAY_MS)
