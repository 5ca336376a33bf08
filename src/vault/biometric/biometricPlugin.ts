/** Access to the phone's keys that are protected by a fingerprint. All failures are thrown as `BiometricError`. */
import { appLogger } from '@/core/log/appLogger'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { getPlatformName, isNativeApp } from '@/core/platform/platform'
import { base64ToBytes, bytesToBase64 } from '@/core/text/base64'
import type { KeyBytes } from '../keys/sealing'

/**
 * The codes for a dialog that the user or the system has cancelled: from Android and from the app's own native code.
 */
const CANCELED = ['13', '10', '5', 'BIOMETRIC_CANCELED']

export class BiometricError extends Error {
  override name = 'BiometricError'
  /**
   * Set from the code alone: '13' gives true, while the default '' gives false.
   */
  readonly canceled: boolean

  constructor(
    message: string,
    readonly code = '',
  ) {
    super(message)
    this.canceled = CANCELED.includes(code)
  }
}

export interface DeviceWrapKey {
  /** Base64 of the DER encoding. */
  publicKey: string
  /**
   * Empty when the plugin gives no id for an existing key. `rememberWrapKeyId` ignores an empty
   * id, so the one stored before stays.
   */
  keyId: string
  /**
   * False makes `resolveDeviceWrapKey` replace the key.
   */
  usable: boolean
  scheme?: string
}

export const isBiometricSupported = (): boolean => isNativeApp() && getPlatformName() === 'android'

/**
 * Runs `work` and turns whatever it throws into a new `BiometricError` with the same message and
 * string code. `otherwise` is used when the failure has no message. The platform check stands
 * before the `try`, so its error is thrown without being logged.
 */
async function ask<T>(work: () => Promise<T>, otherwise: string, logged?: string): Promise<T> {
  if (!isBiometricSupported()) throw new BiometricError('当前环境不支持生物识别')
  try {
    return await work()
  } catch (failure) {
    const { message, code } = failure as { message?: string; code?: unknown }
    const known = new BiometricError(message || otherwise, typeof code === 'string' ? code : '')
    if (logged) appLogger.warn(logged, { error: known.message, code: known.code })
    throw known
  }
}

/**
 * Refuses undefined and the empty string alike. It is called inside the `work` of `ask`, which
 * catches this error and throws it again with its message and code kept.
 */
function given(value: string | undefined, missing: string, code?: string): string {
  if (!value) throw new BiometricError(missing, code)
  return value
}

/** Shows the phone's fingerprint dialog. Returns a signed token for the server. */
export const biometricAuthenticate = (): Promise<string> =>
  ask(
    async () => given((await nativePlugins.biometric.authenticate()).token, '生物识别凭证为空'),
    '指纹认证失败，请重试',
    '[Biometric] 指纹认证失败',
  )

export const getBiometricPublicKey = (): Promise<string> =>
  ask(
    async () => toPem(given((await nativePlugins.biometric.getPublicKey()).publicKey?.trim(), '生物识别公钥为空')),
    '获取指纹公钥失败，请重试',
    '[Biometric] 获取公钥失败',
  )

export const getDeviceWrapKey = (): Promise<DeviceWrapKey> =>
  ask(async () => {
    // A missing `usable` counts as true, so the key isn't replaced just because the plugin leaves
    // the field out.
    const { publicKey, keyId = '', usable = true, scheme } = await nativePlugins.biometric.getWrapPublicKey()
    return { publicKey: given(publicKey, '设备包裹公钥为空', 'WRAP_KEY_MISSING'), keyId, usable, scheme }
  }, '获取设备包裹公钥失败')

export const resetDeviceWrapKey = (): Promise<DeviceWrapKey> =>
  ask(
    async () => {
      const { publicKey, keyId, scheme } = await nativePlugins.biometric.resetWrapKey()
      // A new key must come with an id, unlike in `getDeviceWrapKey`. If either value is missing,
      // `resolveDeviceWrapKey` falls back to the current key.
      return {
        publicKey: given(publicKey, '重建后的包裹公钥为空', 'WRAP_KEY_MISSING'),
        keyId: given(keyId, '重建后的包裹密钥标识为空', 'WRAP_KEY_INVALID'),
        usable: true,
        scheme,
      }
    },
    '重置设备包裹密钥失败',
    '[Biometric] 重置包裹密钥失败',
  )

/**
 * When this fails, `buildDeviceKeyRegistration` encrypts the master key with WebCrypto and the
 * wrap key's public half instead.
 */
export const wrapMasterKeyOnDevice = (masterKey: KeyBytes): Promise<{ wrappedMk: string; keyId: string }> =>
  ask(async () => {
    const plaintextB64 = bytesToBase64(masterKey)
    const { wrappedB64, keyId = '' } = await nativePlugins.biometric.wrapVaultKey({ plaintextB64 })
    return { wrappedMk: given(wrappedB64, '设备未返回包裹密文', 'WRAP_KEY_INVALID'), keyId }
  }, '原生包裹主密钥失败')

export const unwrapMasterKeyOnDevice = (wrappedMk: string): Promise<{ masterKey: KeyBytes; keyId: string }> =>
  ask(async () => {
    const { masterKeyB64, keyId = '' } = await nativePlugins.biometric.unwrapVaultKey({ ciphertextB64: wrappedMk })
    return { masterKey: base64ToBytes(given(masterKeyB64, '设备未返回主密钥', 'WRAP_KEY_DECRYPT_FAILED')), keyId }
  }, '设备解包主密钥失败')

const BEGIN = '-----BEGIN PUBLIC KEY-----'
const END = '-----END PUBLIC KEY-----'

/**
 * A key that already has the PEM header is returned unchanged. Bare base64 is cut into lines of 64
 * characters: 392 characters give six full lines and one of 8.
 */
function toPem(key: string): string {
  if (key.includes(BEGIN)) return key
  const lines = key.replace(/\s/g, '').match(/.{1,64}/g) ?? []
  return [BEGIN, ...lines, END].join('\n')
}

/** Compares two keys. Line breaks are ignored, because phones and servers place them differently. */
export const isSameKey = (one: string | null | undefined, other: string): boolean =>
  (one ?? '').replace(/\s/g, '') === other.replace(/\s/g, '')
