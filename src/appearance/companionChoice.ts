import { useCompanionPreferences } from '@/companion/companionPreferences'
import { normalizeCompanionId } from '@/companion/companions'
import type { CompanionChoice } from './createAppearanceSync'

/** Writing what the account says is no change of the user's, so nothing is announced. */
export const companionChoice: CompanionChoice = {
  read: (userId) => useCompanionPreferences.getState().characters[userId],
  write: (userId, id) => useCompanionPreferences.getState().setCharacter(userId, normalizeCompanionId(id)),
  normalize: normalizeCompanionId,
}
