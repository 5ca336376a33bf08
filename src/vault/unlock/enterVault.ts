import type { KeyBytes } from '../keys/sealing'
import { clearVaultMasterKey, setVaultMasterKey } from '../keys/VaultMasterKeyHolder'
import { usePrivacyVaultStore } from '../session/usePrivacyVaultStore'

export interface ProvenSession {
  token: string
  /** The lifetime of the token in seconds. */
  expiresIn: number
}

/** Returns false once the user has left the page or the app, so the unlock must not continue. */
export type StillWanted = () => boolean

/**
 * Opens the space and overwrites `masterKey`. If the user has left the page or the app meanwhile, the space stays
 * locked, because nothing would lock it later. Returns true if it is open.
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
