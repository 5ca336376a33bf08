/** What the server stores of a private space: only encrypted keys, and only hashes of the secrets. */
import type { World } from '../World.ts'

/** The master key, encrypted by the device. The server can't decrypt it. */
export interface KeyEnvelope {
  salt: string
  wrappedMk: string
  [field: string]: unknown
}

/** A phone whose fingerprint unlocks the space. */
export interface VaultDevice {
  /** The id that the phone sends with every request. */
  id: string
  /** The phone's public key in PEM format. The server checks the phone's proofs with it. */
  signingKey: string
  /** When the last accepted proof was signed. The server refuses older proofs, so each proof works only once. */
  lastProofAt: number
  /** The master key, encrypted for this phone. */
  wrapped?: { deviceId: string; publicKey: string; wrappedMk: string }
}

export interface Vault {
  method: 'passcode' | 'pattern'
  secret: string
  keyEnvelope: KeyEnvelope
  recovery: string
  recoveryEnvelope: KeyEnvelope
  devices: VaultDevice[]
}

export function vaultsOf(world: World) {
  const table = world.records.table<Vault>('vaults')
  const find = (userId: string) => table.all(userId)[0]
  return {
    find,
    create: (userId: string, vault: Vault) => table.insert(userId, vault),
    change(userId: string, changes: Partial<Vault>) {
      const vault = find(userId)
      if (vault) table.update(vault, changes)
    },
    remove(userId: string) {
      const vault = find(userId)
      if (vault) table.remove(vault)
    },
  }
}
