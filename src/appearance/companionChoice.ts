import { useCompanionPreferences } from '@/companion/companionPreferences'
import { normalizeCompanionId } from '@/companion/companions'
import type { CompanionChoice } from './createAppearanceSync'

/**
 * How the sync reads and writes the chosen companion. `write` stores a choice that comes from the account, so it sends
 * nothing back.
 */
export const companionChoice: CompanionChoice = {
  read: (userId) => useCompanionPreferences.getState().characters[userId],
  write: (userId, id) => useCompanionPreferences.getState().setCharacter(userId, normalizeCompanionId(id)),
  normalize: normalizeCompanionId,
}
