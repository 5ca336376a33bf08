import type { KeyBytes } from '../keys/sealing'
import { clearVaultMasterKey, setVaultMasterKey } from '../keys/VaultMasterKeyHolder'
import { usePrivacyVaultStore } from '../session/usePrivacyVaultStore'

export interface ProvenSession {
  token: string
  /** The lifetime of the token in seconds. */
  expiresIn: number
}

/** Returns false if the user has left the page or the app. The unlock must then stop. */
export type StillWanted = () => boolean

/**
 * Unlocks the space, and erases `masterKey` from memory. If the user has already left the page or the app, the space
 * stays locked. Otherwise it would stay unlocked while the user is away. Returns true if the space is unlocked.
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
