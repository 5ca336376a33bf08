import { create } from 'zustand'
import { endsWithSession } from '@/core/session/sessionEnd'
import { getDataOwner } from '@/localdata/currentUser'
import type { GrowthReward, LevelUpGift } from '@/services/dispatchGrowthAward'
import { isSomethingOpen } from '@/ui/overlays/isSomethingOpen'

interface LevelUpGiftStore {
  /** The promotion is on view as long as there is one. */
  pendingGift: LevelUpGift | null
  showGift: (gift: LevelUpGift) => void
  clearGift: () => void
}

const PAUSE_MS = 2_000
/** Whoever looks through the signs that an input method offers types nothing meanwhile. */
const CHOICE_MS = 10_000
let freeAt = 0
const holdBack = (ms: number) => (freeAt = Date.now() + ms)
window.addEventListener('input', (event) => holdBack((event as InputEvent).isComposing ? CHOICE_MS : PAUSE_MS), true)
window.addEventListener('compositionend', () => holdBack(PAUSE_MS), true)

export const useLevelUpGiftStore = create<LevelUpGiftStore>()((set, get) => ({
  pendingGift: null,
  // It takes the keyboard and would swallow what is being typed; behind a sheet, the buttons of both would be dead.
  showGift: (pendingGift) => {
    const owner = getDataOwner()
    const show = () => {
      const wait = !get().pendingGift && isSomethingOpen() ? PAUSE_MS : freeAt - Date.now()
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
