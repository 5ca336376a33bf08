import { base64ToBytes, bytesToBase64 } from '@/core/text/base64'

export type KeyBytes = Uint8Array<ArrayBuffer>

const IV_BYTES = 12

/** Encrypts a small value. Returns the IV followed by the ciphertext and its tag, in base64. */
export async function seal(plain: KeyBytes, key: CryptoKey): Promise<string> {
  const iv = crypto.getRandomValues(new Uint8Array(IV_BYTES))
  const sealed = new Uint8Array(await crypto.subtle.encrypt({ name: 'AES-GCM', iv }, key, plain))
  const whole = new Uint8Array(IV_BYTES + sealed.length)
  whole.set(iv)
  whole.set(sealed, IV_BYTES)
  return bytesToBase64(whole)
}

/**
 * Decrypts a result of `seal`. Throws an error with `messageIfMalformed` if `text` is too short, and the browser's own
 * error if the key is wrong.
 */
export async function unseal(text: string, key: CryptoKey, messageIfMalformed: string): Promise<KeyBytes> {
  const whole = base64ToBytes(text)
  if (whole.length <= IV_BYTES) throw new Error(messageIfMalformed)
  const algorithm = { name: 'AES-GCM', iv: whole.subarray(0, IV_BYTES) }
  return new Uint8Array(await crypto.subtle.decrypt(algorithm, key, whole.subarray(IV_BYTES)))
}
