/** Keys, names and descriptions under the master key: a fresh IV, then the ciphertext with its tag, in base64. */
import { base64ToBytes, bytesToBase64 } from '@/core/text/base64'
import { importVaultAesKey, type KeyBytes } from '../keys/masterKeyEnvelope'
import { VAULT_CONSTANTS } from '../keys/vaultConstants'

const IV_BYTES = 12

async function encrypt(plain: KeyBytes, key: CryptoKey): Promise<string> {
  const iv = crypto.getRandomValues(new Uint8Array(IV_BYTES))
  const sealed = new Uint8Array(await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, plain))
  const whole = new Uint8Array(IV_BYTES + sealed.length)
  whole.set(iv)
  whole.set(sealed, IV_BYTES)
  // A long description would not fit into the arguments of one call.
  const pieces: string[] = []
  for (let at = 0; at < whole.length; at += 8190) pieces.push(bytesToBase64(whole.subarray(at, at + 8190)))
  return pieces.join('')
}

async function decrypt(text: string, key: CryptoKey, malformed: string): Promise<KeyBytes> {
  const whole = base64ToBytes(text)
  if (whole.length <= IV_BYTES) throw new Error(malformed)
  const algorithm = { name: 'AES-GCM', iv: whole.subarray(0, IV_BYTES) }
  return new Uint8Array(await crypto.subtle.decrypt(algorithm, key, whole.subarray(IV_BYTES)))
}

export const encryptVaultString = (text: string, key: CryptoKey): Promise<string> =>
  encrypt(new TextEncoder().encode(text), key)

export const decryptVaultString = async (text: string, key: CryptoKey): Promise<string> =>
  new TextDecoder().decode(await decrypt(text, key, '密文格式不正确'))

export const encryptVaultJson = (value: object, key: CryptoKey): Promise<string> =>
  encryptVaultString(JSON.stringify(value), key)

export const decryptVaultJson = async <T>(text: string, key: CryptoKey): Promise<T> =>
  JSON.parse(await decryptVaultString(text, key)) as T

/** A key for one file alone, and the form in which the server keeps it. */
export async function makeFileKey(masterKey: CryptoKey): Promise<{ key: CryptoKey; wrapped: string }> {
  const raw = crypto.getRandomValues(new Uint8Array(VAULT_CONSTANTS.VAULT_FILE_KEY_BYTES))
  const wrapped = await encrypt(raw, masterKey)
  const key = await importVaultAesKey(raw)
  raw.fill(0)
  return { key, wrapped }
}

export async function openFileKey(wrapped: string, masterKey: CryptoKey): Promise<CryptoKey> {
  const raw = await decrypt(wrapped, masterKey, '文件密钥格式不正确')
  const key = await importVaultAesKey(raw)
  raw.fill(0)
  return key
}
