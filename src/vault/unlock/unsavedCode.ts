import { durableStore } from '@/core/storage/durableStore'
import { keyValueStore } from '@/core/storage/keyValueStore'

/**
 * The name of a mark that is stored until the user has saved the recovery code. Until then, each unlock with the PIN or
 * pattern shows a new code. A sign-out doesn't delete the mark: a user who forgets the PIN will need the code.
 */
const markOf = (): string => `vault-code-unsaved:${keyValueStore.read('userId')}`

export const isCodeUnsaved = (): boolean => keyValueStore.read(markOf()) !== null

export function markCodeUnsaved(isUnsaved: boolean): void {
  try {
    if (isUnsaved) durableStore.write(markOf(), '1')
    else if (isCodeUnsaved()) durableStore.remove(markOf())
  } catch {
    // If the mark can't be stored, the user can still create a new recovery code in the settings.
  }
}
