import { Sprout } from 'lucide-react'
import { toast } from 'sonner'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import type { GrowthReward } from '@/services/dispatchGrowthAward'
import { giftOf, skillNames, useLevelUpGiftStore } from '../template/useLevelUpGiftStore'

const SHOWN_MS = 1_600

/** Shows an award as a toast, and a level-up as a dialog. Other parts of the app call `dispatchGrowthAward` instead. */
export function showGrowthAward(award: GrowthReward | null | undefined): void {
  if (!award?.growth) return
  const { growth, label, leveledUp, newLevelTitle, unlockedSkills } = award
  const description = leveledUp && newLevelTitle ? `${label} · 境界提升：${newLevelTitle}` : label
  toast.success(`成长值 +${growth}`, { description, duration: SHOWN_MS, icon: <Sprout className="size-4.5" /> })
  const gift = giftOf(award)
  if (gift) useLevelUpGiftStore.getState().showGift(gift)
  else if (unlockedSkills?.length) toast.success(`解锁新技能：${skillNames(unlockedSkills)}`)
  recordsChanged('system')
}
