import { keyValueStore } from '@/core/storage/keyValueStore'
import { lastingStore } from '@/core/storage/lastingStore'

/**
 * Stands on the device while nobody has said that the space's recovery code is saved. It holds no secret, and outlives
 * the session: whoever forgets the PIN without a code has lost everything.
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
