export const GROWTH_AWARD_EVENT = 'growth-award'

export interface SkillRef {
  id: string
  name: string
}

export interface LevelUpGift {
  levelTitle: string
  levelIndex: number
  coins: number
  unlockedSkills: SkillRef[]
}

/** The growth points that the server awards, for example for a new record. */
export interface GrowthReward {
  growth?: number
  label?: string
  leveledUp?: boolean
  newLevelTitle?: string
  newLevelIndex?: number
  levelUpGift?: LevelUpGift
  unlockedSkills?: SkillRef[]
}

export function dispatchGrowthAward(reward: GrowthReward | null | undefined): void {
  if (reward?.growth) window.dispatchEvent(new CustomEvent(GROWTH_AWARD_EVENT, { detail: reward }))
}
