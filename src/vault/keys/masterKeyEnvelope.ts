import { base64ToBytes, bytesToBase64 } from '@/core/text/base64'
import { VAULT_CONSTANTS } from './vaultConstants'

export type KeyBytes = Uint8Array<ArrayBuffer>

/** The master key under a secret that the user knows. The server keeps it and cannot open it. */
export interface VaultKeyEnvelope {
  v: number
  kdf: string
  iterations?: number
  salt: string
  /** The IV, then the ciphertext with its tag. */
  wrappedMk: string
}

const IV_BYTES = 12

const randomBytes = (length: number): KeyBytes => crypto.getRandomValues(new Uint8Array(length))

export const generateMasterKey = (): KeyBytes => randomBytes(VAULT_CONSTANTS.VAULT_MASTER_KEY_BYTES)

/** For encrypting and decrypting; nobody reads the bytes back out of it. */
export const importVaultAesKey = (raw: KeyBytes): Promise<CryptoKey> =>
  crypto.subtle.importKey('raw', raw, 'AES-GCM', false, ['encrypt', 'decrypt'])

export async function wrapMasterKey(masterKey: KeyBytes, secret: string): Promise<VaultKeyEnvelope> {
  const iterations = VAULT_CONSTANTS.VAULT_KDF_ITERATIONS
  const salt = randomBytes(16)
  const key = await deriveKey(secret, salt, iterations)
  const iv = randomBytes(IV_BYTES)
  const wrapped = await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, masterKey)
  return {
    v: 1,
    kdf: 'PBKDF2-SHA256',
    iterations,
    salt: bytesToBase64(salt),
    wrappedMk: bytesToBase64(new Uint8Array([...iv, ...new Uint8Array(wrapped)])),
  }
}

export async function unwrapMasterKey(envelope: VaultKeyEnvelope, secret: string): Promise<KeyBytes> {
  const wrapped = base64ToBytes(envelope.wrappedMk)
  if (wrapped.length <= IV_BYTES) throw new Error('主密钥信封格式不正确')
  const iterations = envelope.iterations || VAULT_CONSTANTS.VAULT_KDF_ITERATIONS
  const key = await deriveKey(secret, base64ToBytes(envelope.salt), iterations)
  const algorithm = { name: 'AES-GCM', iv: wrapped.subarray(0, IV_BYTES) }
  try {
    return new Uint8Array(await crypto.subtle.decrypt(algorithm, key, wrapped.subarray(IV_BYTES)))
  } catch {
    throw new Error('主密钥解包失败（密码错误或信封损坏）')
  }
}

async function deriveKey(secret: string, salt: KeyBytes, iterations: number): Promise<CryptoKey> {
  const password = await crypto.subtle.importKey('raw', new TextEncoder().encode(secret), 'PBKDF2', false, [
    'deriveKey',
  ])
  const algorithm = { name: 'PBKDF2', hash: 'SHA-256', salt, iterations }
  return crypto.subtle.deriveKey(algorithm, password, { name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt'])
}
