/** Encrypts the credentials that users enter for other services. They are never sent back to the app. */
import { createCipheriv, createDecipheriv, hkdfSync, randomBytes } from 'node:crypto'
import type { World } from '../World.ts'

const CIPHER = 'aes-256-gcm'
const IV_BYTES = 12
const TAG_BYTES = 16

const keyOf = (world: World) => Buffer.from(hkdfSync('sha256', world.signingKey, '', 'credentials', 32))

export function encryptSecret(world: World, secret: unknown): string {
  const iv = randomBytes(IV_BYTES)
  const cipher = createCipheriv(CIPHER, keyOf(world), iv)
  const sealed = Buffer.concat([cipher.update(JSON.stringify(secret)), cipher.final()])
  return Buffer.concat([iv, cipher.getAuthTag(), sealed]).toString('base64')
}

export function decryptSecret<T>(world: World, text: string): T {
  const bytes = Buffer.from(text, 'base64')
  const decipher = createDecipheriv(CIPHER, keyOf(world), bytes.subarray(0, IV_BYTES))
  decipher.setAuthTag(bytes.subarray(IV_BYTES, IV_BYTES + TAG_BYTES))
  const secret = Buffer.concat([decipher.update(bytes.subarray(IV_BYTES + TAG_BYTES)), decipher.final()])
  return JSON.parse(secret.toString()) as T
}
