import { keyValueStore } from '@/core/storage/keyValueStore'
import { lastingStore } from '@/core/storage/lastingStore'

/**
 * Stands on the device until the user says that the space's recovery code is saved. It holds no secret, and outlives the
 * session: without a code a forgotten PIN costs everything in the space.
 */
const markOf = (): string => `vault-code-unsaved:${keyValueStore.read('userId')}`

export const isCodeUnsaved = (): boolean => keyValueStore.read(markOf()) !== null

export function markCodeUnsaved(isUnsaved: boolean): void {
  try {
    if (isUnsaved) lastingStore.write(markOf(), '1')
    else if (isCodeUnsaved()) lastingStore.remove(markOf())
  } catch {
    // Without the mark the space's settings still make a new code.
  }
}
