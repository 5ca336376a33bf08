import { appLogger } from '@/core/log/appLogger'
import { messageOf } from '@/core/text/messageOf'
import { VaultApi } from '../api/VaultApi'
import {
  clearBiometricRebindPending,
  getRememberedWrapKeyId,
  markBiometricRebindPending,
  rememberWrapKeyId,
} from '../biometric/bindingMarks'
import { verifyBiometricPublicKey } from '../biometric/biometricBinding'
import {
  biometricAuthenticate,
  BiometricError,
  getDeviceWrapKey,
  unwrapMasterKeyOnDevice,
} from '../biometric/biometricPlugin'
import { getVaultDeviceId } from '../session/vaultDeviceId'
import type { VaultStatus } from '../session/VaultStatus'
import { enterVault, type StillWanted } from './enterVault'

/** Why the user has to enter the PIN or pattern instead. Empty if the user has cancelled the dialog. */
interface FallBack {
  message?: string
  isUnexpected?: boolean
}

const REBIND = '指纹绑定已失效，请用图形密码解锁一次（解锁后会自动修复指纹）'

type Phase = 'prepare' | 'register-sign-key' | 'authenticate' | 'verify' | 'unwrap'

/** Returns undefined if the space is unlocked, or if the user has left meanwhile. */
export async function unlockByFingerprint(status: VaultStatus, isWanted: StillWanted): Promise<FallBack | undefined> {
  let phase: Phase = 'prepare'
  const needRepair = (forceReset: boolean, text: string, details: object): FallBack => {
    markBiometricRebindPending(forceReset)
    appLogger.warn(text, { phase, ...details })
    return { message: REBIND }
  }
  try {
    const wrapKey = await getDeviceWrapKey()
    const rememberedKeyId = getRememberedWrapKeyId()
    const isOtherKey = !!rememberedKeyId && !!wrapKey.keyId && rememberedKeyId !== wrapKey.keyId
    if (!wrapKey.usable || isOtherKey) {
      const { usable, keyId } = wrapKey
      const details = { code: usable ? 'WRAP_KEY_MISMATCH' : 'WRAP_KEY_INVALID', usable, keyId, rememberedKeyId }
      return needRepair(!usable, '[PrivacyVault] 指纹包裹密钥需修复，已跳过弹指纹', details)
    }
    phase = 'register-sign-key'
    if (!(await verifyBiometricPublicKey(status.biometricPublicKey)))
      return needRepair(false, '[PrivacyVault] 本机指纹公钥已变化，需先用密码解锁', {})

    phase = 'authenticate'
    const proof = await biometricAuthenticate()
    if (!isWanted()) return undefined

    phase = 'verify'
    const { keyEnvelope, deviceWrappedMk, ...session } = await VaultApi.unlockVaultBiometric(proof, getVaultDeviceId())
    if (!isWanted()) return undefined
    if (!keyEnvelope) return { message: '隐私空间加密尚未初始化，请先用密码解锁完成初始化' }
    if (!deviceWrappedMk) return { message: '本机尚未开启指纹直接解密，请输入密码解锁' }

    phase = 'unwrap'
    const { keyId, masterKey } = await unwrapMasterKeyOnDevice(deviceWrappedMk)
    if (wrapKey.keyId && wrapKey.keyId !== keyId) {
      masterKey.fill(0)
      const details = { code: 'WRAP_KEY_INVALID', keyId, expectedKeyId: wrapKey.keyId }
      return needRepair(true, '[PrivacyVault] 解包密钥与本次包裹密钥不一致', details)
    }
    rememberWrapKeyId(keyId)
    clearBiometricRebindPending()
    await enterVault(session, masterKey, isWanted)
    return undefined
  } catch (failure) {
    return explain(failure, phase)
  }
}

function explain(failure: unknown, phase: Phase): FallBack {
  const { code: given } = failure as { code?: unknown }
  const code = typeof given === 'string' ? given : ''
  const isCanceled = failure instanceof BiometricError && failure.canceled
  if (isCanceled || ['BIOMETRIC_CANCELED', 'BIOMETRIC_NOT_IN_FOREGROUND'].includes(code)) return {}

  const said = messageOf(failure, '指纹解锁失败，请重试')
  appLogger.warn('[PrivacyVault] 指纹解锁失败', { phase, code: code || 'none', error: said })
  const repair = (message: string, forceReset = true): FallBack => {
    markBiometricRebindPending(forceReset)
    return { message }
  }
  if (['WRAP_KEY_MISSING', 'WRAP_KEY_INVALID', 'WRAP_KEY_DECRYPT_FAILED'].includes(code)) return repair(REBIND)
  if (code === 'BIOMETRIC_UNAVAILABLE')
    return repair('系统指纹暂不可用，请用图形密码解锁（恢复后会自动修复指纹）', false)
  if (code === 'BIOMETRIC_SIGN_FAILED' || said.includes('生物识别凭证校验失败'))
    return repair('指纹校验未通过，请用图形密码解锁一次（解锁后会自动修复指纹）')
  if (phase === 'unwrap') return repair('指纹密钥已失效，请先用图形密码解锁，解锁后会自动重新绑定指纹')
  if (phase === 'prepare') return repair(REBIND)
  return { message: said, isUnexpected: true }
}
