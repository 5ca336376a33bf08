import { create } from 'zustand'
import { endsWithSession } from '@/core/session/sessionEnd'
import { getDataOwner } from '@/localdata/currentUser'
import type { GrowthReward, LevelUpGift } from '@/services/dispatchGrowthAward'
import { isOverlayOpen } from '@/ui/overlays/isOverlayOpen'

interface LevelUpGiftStore {
  /** The level-up dialog is open while there is a gift. */
  pendingGift: LevelUpGift | null
  showGift: (gift: LevelUpGift) => void
  clearGift: () => void
}

const PAUSE_MS = 2_000
/**
 * How long the dialog waits after a key press while an input method is composing. Choosing a character from its list
 * fires no input events, so the user may still be typing.
 */
const CHOICE_MS = 10_000
let freeAt = 0
const holdBack = (ms: number) => (freeAt = Date.now() + ms)
window.addEventListener('input', (event) => holdBack((event as InputEvent).isComposing ? CHOICE_MS : PAUSE_MS), true)
window.addEventListener('compositionend', () => holdBack(PAUSE_MS), true)

export const useLevelUpGiftStore = create<LevelUpGiftStore>()((set, get) => ({
  pendingGift: null,
  // Waits until the user has stopped typing, because the level-up dialog takes the focus and the rest of the text would
  // be lost. Also waits until sheets and other dialogs are closed: above a sheet, the buttons of both would stop
  // working.
  showGift: (pendingGift) => {
    const owner = getDataOwner()
    const show = () => {
      const wait = !get().pendingGift && isOverlayOpen() ? PAUSE_MS : freeAt - Date.now()
      if (wait > 0) setTimeout(show, wait)
      else if (getDataOwner() === owner) set({ pendingGift })
    }
    show()
  },
  clearGift: () => set({ pendingGift: null }),
}))
endsWithSession(useLevelUpGiftStore)

/**
 * Returns the gift for a level-up. If the server sends none, the gift has no coins: the dialog just announces the new
 * level and skills.
 */
export function giftOf(gain: GrowthReward): LevelUpGift | undefined {
  const { leveledUp, newLevelTitle, newLevelIndex = 0, levelUpGift, unlockedSkills = [] } = gain
  if (levelUpGift) return levelUpGift.unlockedSkills?.length ? levelUpGift : { ...levelUpGift, unlockedSkills }
  if (!leveledUp || !newLevelTitle) return undefined
  return { levelTitle: newLevelTitle, levelIndex: newLevelIndex, coins: 0, unlockedSkills }
}

export const skillNames = (skills: readonly { name: string }[]): string => skills.map(({ name }) => name).join('、')
