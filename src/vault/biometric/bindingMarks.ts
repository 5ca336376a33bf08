/**
 * What the device remembers about the fingerprint binding, which lets a fingerprint unlock the space. No keys or
 * secrets are stored here.
 */
import { keyValueStore } from '@/core/storage/keyValueStore'

export interface BiometricRebindPending {
  /** The phone must create a new wrap key, which encrypts the master key. */
  forceReset: boolean
  at: number
}

const WRAP_KEY_ID = 'vault_wrap_key_id'
const PROTOCOL = 'vault_wrap_protocol'
const PENDING = 'vault_rebind_pending'

/** The id of the phone's wrap key that last encrypted the master key. */
export const getRememberedWrapKeyId = (): string | null => keyValueStore.read(WRAP_KEY_ID)
export const rememberWrapKeyId = (keyId: string): void => {
  if (keyId) keyValueStore.write(WRAP_KEY_ID, keyId)
}
export const forgetWrapKeyId = (): void => keyValueStore.remove(WRAP_KEY_ID)

/**
 * Remembers that the phone's native code has wrapped the master key. Without this mark, the phone creates a new wrap
 * key at the next unlock with a PIN or pattern.
 */
export const markWrapProtocolV4 = (): void => void keyValueStore.write(PROTOCOL, 'v4')
export const isWrapProtocolV4 = (): boolean => keyValueStore.read(PROTOCOL) === 'v4'

export function readBiometricRebindPending(): BiometricRebindPending | null {
  try {
    const kept = JSON.parse(keyValueStore.read(PENDING) ?? 'null') as Partial<BiometricRebindPending> | null
    return typeof kept?.forceReset === 'boolean' ? { forceReset: kept.forceReset, at: kept.at ?? 0 } : null
  } catch {
    return null
  }
}

/** Makes the next unlock with a PIN or pattern repair the fingerprint binding. */
export function markBiometricRebindPending(forceReset: boolean): void {
  const isResetDue = forceReset || !!readBiometricRebindPending()?.forceReset
  keyValueStore.write(PENDING, JSON.stringify({ forceReset: isResetDue, at: Date.now() }))
}

export const clearBiometricRebindPending = (): void => keyValueStore.remove(PENDING)
