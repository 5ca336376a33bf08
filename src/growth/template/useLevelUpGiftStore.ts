import { create } from 'zustand'
import { endsWithSession } from '@/core/session/sessionEnd'
import { getDataOwner } from '@/localdata/currentUser'
import type { GrowthReward, LevelUpGift } from '@/services/dispatchGrowthAward'

interface LevelUpGiftStore {
  /** The promotion is on view as long as there is one. */
  pendingGift: LevelUpGift | null
  showGift: (gift: LevelUpGift) => void
  clearGift: () => void
}

const PAUSE_MS = 2_000
let typedAt = 0
window.addEventListener('input', () => (typedAt = Date.now()), true)

export const useLevelUpGiftStore = create<LevelUpGiftStore>()((set) => ({
  pendingGift: null,
  // It takes the keyboard, and would swallow what is being typed.
  showGift: (pendingGift) => {
    const owner = getDataOwner()
    const show = () => {
      const wait = typedAt + PAUSE_MS - Date.now()
      if (wait > 0) setTimeout(show, wait)
      else if (getDataOwner() === owner) set({ pendingGift })
    }
    show()
  },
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
