/** The only place on this device that holds the master key. It is never stored. */
import { importVaultAesKey } from './masterKeyEnvelope'
import type { KeyBytes } from './sealing'

const LOCKED = '隐私空间未解锁或密钥已清除，请重新解锁'

let heldBytes: KeyBytes | null = null
let heldKey: CryptoKey | null = null

/** Stores a copy of the key. The caller must overwrite `masterKey` afterwards, so that it doesn't stay in memory. */
export async function setVaultMasterKey(masterKey: KeyBytes): Promise<void> {
  clearVaultMasterKey()
  const bytes = masterKey.slice()
  heldBytes = bytes
  try {
    const key = await importVaultAesKey(bytes)
    // If the space was locked meanwhile, the key must not be kept.
    if (heldBytes === bytes) heldKey = key
  } catch (failure) {
    if (heldBytes === bytes) clearVaultMasterKey()
    throw failure
  }
}

export function clearVaultMasterKey(): void {
  heldBytes?.fill(0)
  heldBytes = null
  heldKey = null
}

export const hasVaultMasterKey = (): boolean => heldKey !== null

/** @public */
export const getVaultMasterCryptoKey = (): CryptoKey | null => heldKey

export function requireVaultMasterCryptoKey(): CryptoKey {
  if (!heldKey) throw new Error(LOCKED)
  return heldKey
}

/** Returns a copy, which the caller must overwrite after use. */
export function getVaultMasterKeyBytes(): KeyBytes {
  if (!heldKey || !heldBytes) throw new Error(LOCKED)
  return heldBytes.slice()
}
