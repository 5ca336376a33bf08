import { durableStore } from '@/core/storage/durableStore'
import { keyValueStore } from '@/core/storage/keyValueStore'

/**
 * The name of a mark that is stored until the user confirms that they have saved the recovery code. It contains no
 * secret and outlives the session: without the code, a user who forgets the PIN loses everything in the space.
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
