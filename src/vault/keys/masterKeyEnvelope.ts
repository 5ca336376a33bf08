import { base64ToBytes, bytesToBase64 } from '@/core/text/base64'
import { seal, unseal, type KeyBytes } from './sealing'
import { VAULT_CONSTANTS } from './vaultConstants'

/** The master key, encrypted with a secret that the user knows. The server stores the envelope but can't open it. */
export interface VaultKeyEnvelope {
  v: number
  kdf: string
  iterations?: number
  salt: string
  wrappedMk: string
}

const randomBytes = (length: number): KeyBytes => crypto.getRandomValues(new Uint8Array(length))

export const generateMasterKey = (): KeyBytes => randomBytes(VAULT_CONSTANTS.VAULT_MASTER_KEY_BYTES)

/** The key can encrypt and decrypt, but its bytes can't be exported. */
export const importVaultAesKey = (raw: KeyBytes): Promise<CryptoKey> =>
  crypto.subtle.importKey('raw', raw, 'AES-GCM', false, ['encrypt', 'decrypt'])

export async function wrapMasterKey(masterKey: KeyBytes, secret: string): Promise<VaultKeyEnvelope> {
  const iterations = VAULT_CONSTANTS.VAULT_KDF_ITERATIONS
  const salt = randomBytes(16)
  const key = await deriveKey(secret, salt, iterations)
  return {
    v: 1,
    kdf: 'PBKDF2-SHA256',
    iterations,
    salt: bytesToBase64(salt),
    wrappedMk: await seal(masterKey, key),
  }
}

export async function unwrapMasterKey(envelope: VaultKeyEnvelope, secret: string): Promise<KeyBytes> {
  const iterations = envelope.iterations || VAULT_CONSTANTS.VAULT_KDF_ITERATIONS
  const key = await deriveKey(secret, base64ToBytes(envelope.salt), iterations)
  try {
    return await unseal(envelope.wrappedMk, key, '主密钥信封格式不正确')
  } catch (failure) {
    // For a wrong key the browser throws an OperationError, whose text doesn't help the user.
    throw failure instanceof DOMException ? new Error('主密钥解包失败（密码错误或信封损坏）') : failure
  }
}

async function deriveKey(secret: string, salt: KeyBytes, iterations: number): Promise<CryptoKey> {
  const password = await crypto.subtle.importKey('raw', new TextEncoder().encode(secret), 'PBKDF2', false, [
    'deriveKey',
  ])
  const algorithm = { name: 'PBKDF2', hash: 'SHA-256', salt, iterations }
  return crypto.subtle.deriveKey(algorithm, password, { name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt'])
}
