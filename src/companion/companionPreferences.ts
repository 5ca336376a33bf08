import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { deviceStorage } from '@/core/storage/deviceStorage'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { emitAppearanceChange } from '@/shell/theme/appearanceBus'
import { DEFAULT_COMPANION_ID, normalizeCompanionId, type CompanionId } from './companions'

interface CompanionPreferences {
  /**
   * The companion that each user of this device has chosen. This version may not know a stored id, so pass it to
   * `normalizeCompanionId`.
   */
  characters: Record<string, string>
  setCharacter: (ownerId: string, id: CompanionId) => void
}

export const useCompanionPreferences = create<CompanionPreferences>()(
  persist(
    (set) => ({
      characters: {},
      setCharacter: (ownerId, id) => set(({ characters }) => ({ characters: { ...characters, [ownerId]: id } })),
    }),
    {
      name: 'velmorine-companion-preferences',
      version: 0,
      storage: deviceStorage,
      partialize: ({ characters }) => ({ characters }),
    },
  ),
)

/** The companion of the signed-in user. */
export function useCompanionCharacter(): CompanionId {
  const ownerId = useOnboardingStore((store) => store.ownerId)
  const chosen = useCompanionPreferences((store) => (ownerId ? store.characters[ownerId] : DEFAULT_COMPANION_ID))
  return normalizeCompanionId(chosen)
}

/** Stores the user's choice, and has it synced to the account. */
export function setCompanionCharacter(id: CompanionId): void {
  const { ownerId } = useOnboardingStore.getState()
  if (!ownerId) return
  useCompanionPreferences.getState().setCharacter(ownerId, id)
  emitAppearanceChange({ kind: 'companion', ownerId })
}
