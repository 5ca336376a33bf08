import { create } from 'zustand'
import { endsWithSession } from '@/core/session/sessionEnd'
import type { GrowthReward, LevelUpGift } from '@/services/dispatchGrowthAward'

interface LevelUpGiftStore {
  /** The promotion is on view as long as there is one. */
  pendingGift: LevelUpGift | null
  showGift: (gift: LevelUpGift) => void
  clearGift: () => void
}

export const useLevelUpGiftStore = create<LevelUpGiftStore>()((set) => ({
  pendingGift: null,
  showGift: (pendingGift) => set({ pendingGift }),
  clearGift: () => set({ pendingGift: null }),
}))
endsWithSession(useLevelUpGiftStore)

/** What a gain of growth brings: the server's gift, else one that only tells of the new realm. */
export function giftOf(gain: GrowthReward): LevelUpGift | undefined {
  const { leveledUp, newLevelTitle, newLevelIndex = 0, levelUpGift, unlockedSkills = [] } = gain
  if (levelUpGift) return levelUpGift.unlockedSkills?.length ? levelUpGift : { ...levelUpGift, unlockedSkills }
  if (!leveledUp || !newLevelTitle) return undefined
  return { levelTitle: newLevelTitle, levelIndex: newLevelIndex, coins: 0, unlockedSkills }
}

export const skillNames = (skills: readonly { name: string }[]): string => skills.map(({ name }) => name).join('、')
