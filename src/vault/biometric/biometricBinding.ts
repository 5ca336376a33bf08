/**
 * Lets this phone's fingerprint unlock the private space. For this, the server gets the phone's signing key, and the
 * master key encrypted for this phone. The space must be unlocked, because only then is the master key known.
 */
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { base64ToBytes, bytesToBase64 } from '@/core/text/base64'
import { VaultApi } from '../api/VaultApi'
import { getVaultMasterKeyBytes } from '../keys/VaultMasterKeyHolder'
import { getVaultDeviceId } from '../session/vaultDeviceId'
import type { VaultStatus } from '../session/VaultStatus'
import { retryUntilResponse } from '../transfer/retryUntilResponse'
import {
  clearBiometricRebindPending,
  forgetWrapKeyId,
  markBiometricRebindPending,
  markWrapProtocolV4,
  rememberWrapKeyId,
} from './bindingMarks'
import {
  BiometricError,
  getBiometricPublicKey,
  getDeviceWrapKey,
  isBiometricSupported,
  isSameKey,
  resetDeviceWrapKey,
  wrapMasterKeyOnDevice,
  type DeviceWrapKey,
} from './biometricPlugin'

const codeOf = (failure: unknown): string => (failure instanceof BiometricError ? failure.code : '')

/**
 * Returns the phone's wrap key, which encrypts the master key. An unusable key is replaced, unless the phone can't
 * create a new one.
 */
async function resolveDeviceWrapKey(forceReset = false): Promise<DeviceWrapKey> {
  const current = forceReset ? undefined : await getDeviceWrapKey()
  if (current?.usable) return current
  try {
    return await resetDeviceWrapKey()
  } catch (failure) {
    appLogger.warn('[PrivacyVault] 重建包裹密钥失败，回退使用当前密钥', { error: failureText(failure) })
    return current ? { ...current, usable: true } : getDeviceWrapKey()
  }
}

interface DeviceKeyRegistration {
  publicKey: string
  wrappedMk: string
  keyId: string
  wrappedByNative: boolean
}

async function buildDeviceKeyRegistration(wrapKey: DeviceWrapKey): Promise<DeviceKeyRegistration> {
  const masterKey = getVaultMasterKeyBytes()
  const { publicKey } = wrapKey
  try {
    return { ...(await wrapMasterKeyOnDevice(masterKey)), publicKey, wrappedByNative: true }
  } catch (failure) {
    const reason = { error: failureText(failure), code: codeOf(failure) }
    appLogger.warn('[PrivacyVault] 原生包裹 MK 失败，回退 WebCrypto', reason)
    const algorithm = { name: 'RSA-OAEP', hash: 'SHA-256' }
    const key = await crypto.subtle.importKey('spki', base64ToBytes(publicKey), algorithm, false, ['encrypt'])
    const wrapped = await crypto.subtle.encrypt(algorithm, key, masterKey)
    const wrappedMk = bytesToBase64(new Uint8Array(wrapped))
    return { publicKey, wrappedMk, keyId: wrapKey.keyId, wrappedByNative: false }
  } finally {
    masterKey.fill(0)
  }
}

async function registerThisDevice(wrapKey: DeviceWrapKey): Promise<void> {
  const { publicKey, wrappedMk, keyId, wrappedByNative } = await buildDeviceKeyRegistration(wrapKey)
  await retryUntilResponse(async () =>
    VaultApi.registerDeviceKey({ deviceId: getVaultDeviceId(), publicKey, wrappedMk }),
  )
  if (wrappedByNative) markWrapProtocolV4()
  rememberWrapKeyId(keyId)
  clearBiometricRebindPending()
  appLogger.info('[PrivacyVault] 指纹绑定已按当前 Keystore 密钥刷新', {
    keyId,
    wrappedByNative,
    scheme: wrapKey.scheme,
  })
}

export async function bindBiometric(): Promise<void> {
  await retryUntilResponse(async () => VaultApi.setBiometricPreference(true, await getBiometricPublicKey()))
  await registerThisDevice(await resolveDeviceWrapKey())
}

export async function unbindBiometric(): Promise<void> {
  // A failure is ignored: the signing key is removed next, and without it the server doesn't hand out the wrapped
  // master key.
  await VaultApi.removeDeviceKey(getVaultDeviceId()).catch(() => undefined)
  await retryUntilResponse(async () => VaultApi.setBiometricPreference(false))
  forgetWrapKeyId()
  clearBiometricRebindPending()
}

/**
 * Checks whether the phone still has the signing key that the server knows. When the fingerprints on the phone change,
 * the phone creates a new key. The user then has to unlock the space with the PIN or pattern once. If the key can't be
 * read, the result is true, because the server checks the key anyway.
 */
export async function verifyBiometricPublicKey(known: string | null | undefined): Promise<boolean> {
  if (!known) return true
  try {
    return isSameKey(known, await getBiometricPublicKey())
  } catch (failure) {
    appLogger.warn('[PrivacyVault] 指纹公钥自检失败', { error: failureText(failure) })
    return true
  }
}

/**
 * Called after an unlock with a PIN or pattern. Returns true if the binding was refreshed. After a failure the next
 * unlock tries again.
 */
export async function rebindBiometric(
  status: Pick<VaultStatus, 'biometricEnabled' | 'biometricPublicKey'>,
  forceReset: boolean,
): Promise<boolean> {
  if (!status.biometricEnabled || !isBiometricSupported()) return false
  let stage = 'register-sign-key'
  try {
    const signingKey = await getBiometricPublicKey()
    if (!isSameKey(status.biometricPublicKey, signingKey)) {
      await retryUntilResponse(async () => VaultApi.setBiometricPreference(true, signingKey))
      appLogger.info('[PrivacyVault] 本机指纹公钥已变化，已重新登记')
    }
    stage = 'resolve-wrap-key'
    const wrapKey = await resolveDeviceWrapKey(forceReset)
    stage = 'register-device-key'
    await registerThisDevice(wrapKey)
    return true
  } catch (failure) {
    markBiometricRebindPending(true)
    const reason = { error: failureText(failure), stage, code: codeOf(failure) }
    appLogger.warn('[PrivacyVault] 指纹绑定自愈失败', reason)
    return false
  }
}
