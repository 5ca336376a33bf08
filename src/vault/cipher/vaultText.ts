/** Encrypts keys, names and descriptions with the master key. */
import { importVaultAesKey } from '../keys/masterKeyEnvelope'
import { seal, unseal } from '../keys/sealing'
import { VAULT_CONSTANTS } from '../keys/vaultConstants'

export const encryptVaultString = (text: string, key: CryptoKey): Promise<string> =>
  seal(new TextEncoder().encode(text), key)

export const decryptVaultString = async (text: string, key: CryptoKey): Promise<string> =>
  new TextDecoder().decode(await unseal(text, key, '密文格式不正确'))

export const encryptVaultJson = (value: object, key: CryptoKey): Promise<string> =>
  encryptVaultString(JSON.stringify(value), key)

export const decryptVaultJson = async <T>(text: string, key: CryptoKey): Promise<T> =>
  JSON.parse(await decryptVaultString(text, key)) as T

/** Creates a key for a single file. `wrapped` is its encrypted form, which the server stores. */
export async function makeFileKey(masterKey: CryptoKey): Promise<{ key: CryptoKey; wrapped: string }> {
  const raw = crypto.getRandomValues(new Uint8Array(VAULT_CONSTANTS.VAULT_FILE_KEY_BYTES))
  const wrapped = await seal(raw, masterKey)
  const key = await importVaultAesKey(raw)
  raw.fill(0)
  return { key, wrapped }
}

export async function openFileKey(wrapped: string, masterKey: CryptoKey): Promise<CryptoKey> {
  const raw = await unseal(wrapped, masterKey, '文件密钥格式不正确')
  const key = await importVaultAesKey(raw)
  raw.fill(0)
  return key
}
