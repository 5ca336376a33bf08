export const GROWTH_AWARD_EVENT = 'growth-award'

/** What the server gives for a new record; the award's own screen reads the rest of it. */
export interface GrowthReward {
  growth?: number
  label?: string
  leveledUp?: boolean
  newLevelTitle?: string
  newLevelIndex?: number
  levelUpGift?: unknown
  unlockedSkills?: unknown
}

export function dispatchGrowthAward(reward: GrowthReward | null | undefined): void {
  if (reward?.growth) window.dispatchEvent(new CustomEvent(GROWTH_AWARD_EVENT, { detail: reward }))
}
