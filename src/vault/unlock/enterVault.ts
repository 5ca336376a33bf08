import type { KeyBytes } from '../keys/sealing'
import { clearVaultMasterKey, setVaultMasterKey } from '../keys/VaultMasterKeyHolder'
import { usePrivacyVaultStore } from '../session/usePrivacyVaultStore'

export interface ProvenSession {
  token: string
  /** In seconds. */
  expiresIn: number
}

/** Says whether the user still stands before the door at which they proved themselves. */
export type StillWanted = () => boolean

/**
 * Opens the space and overwrites the given key. An answer may come when the page was left or the app put away, where
 * no lock would ever close it again: then nothing opens. True when it is open.
 */
export async function enterVault(
  { token, expiresIn }: ProvenSession,
  masterKey: KeyBytes,
  isWanted: StillWanted,
): Promise<boolean> {
  try {
    if (!isWanted()) return false
    await setVaultMasterKey(masterKey)
    if (!isWanted()) {
      clearVaultMasterKey()
      return false
    }
    usePrivacyVaultStore.getState().setToken(token, expiresIn)
    return true
  } finally {
    masterKey.fill(0)
  }
}
