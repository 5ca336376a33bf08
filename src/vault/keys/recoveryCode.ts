import { unwrapMasterKey, wrapMasterKey, type VaultKeyEnvelope } from './masterKeyEnvelope'
import type { KeyBytes } from './sealing'

/** Crockford's Base32: without I, L and O, which look like digits, and without U. */
const RECOVERY_CODE_ALPHABET = '0123456789ABCDEFGHJKMNPQRSTVWXYZ'

/** 256 random bits in thirteen groups of four characters, which the user can write down. */
export function generateRecoveryCode(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(32))
  const bits = Array.from(bytes, (byte) => byte.toString(2).padStart(8, '0')).join('')
  const symbols = bits.match(/.{1,5}/g)!.map((group) => RECOVERY_CODE_ALPHABET[parseInt(group.padEnd(5, '0'), 2)])
  return symbols.join('').match(/.{4}/g)!.join('-')
}

/** Accepts lower case, any separators, and letters that look like digits. */
export const normalizeRecoveryCode = (code: string | null | undefined): string =>
  (code ?? '')
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .replace(/O/g, '0')
    .replace(/[IL]/g, '1')

export const wrapMasterKeyWithRecoveryCode = (masterKey: KeyBytes, code: string): Promise<VaultKeyEnvelope> =>
  wrapMasterKey(masterKey, normalizeRecoveryCode(code))

export const unwrapMasterKeyWithRecoveryCode = (envelope: VaultKeyEnvelope, code: string): Promise<KeyBytes> =>
  unwrapMasterKey(envelope, normalizeRecoveryCode(code))
