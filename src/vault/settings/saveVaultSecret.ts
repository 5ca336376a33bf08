import { isNetworkClassError } from '@/core/http/classifyError'
import { VaultApi } from '../api/VaultApi'
import { secretMethod, secretText, type VaultSecret } from '../api/VaultSecret'
import { wrapMasterKey } from '../keys/masterKeyEnvelope'
import { generateRecoveryCode, wrapMasterKeyWithRecoveryCode } from '../keys/recoveryCode'
import { getVaultMasterKeyBytes } from '../keys/VaultMasterKeyHolder'
import { noteVaultMethod, usePrivacyVaultStore } from '../session/usePrivacyVaultStore'
import { insist } from '../transfer/insist'

/** Locks the master key under a new PIN or pattern; the old one opens nothing from then on. */
export async function saveVaultSecret(secret: VaultSecret): Promise<void> {
  const masterKey = getVaultMasterKeyBytes()
  try {
    const keyEnvelope = await wrapMasterKey(masterKey, secretText(secret))
    await insist(() => VaultApi.rewrapKeys({ ...secret, keyEnvelope }))
  } finally {
    masterKey.fill(0)
  }
  const { unlocked, init } = usePrivacyVaultStore.getState()
  // Another user may have signed in since.
  if (unlocked) noteVaultMethod(secretMethod(secret))
  await init()
}

/** The old code ends with it. */
export async function renewRecoveryCode(): Promise<string> {
  const { keyEnvelope } = await VaultApi.getKeys()
  if (!keyEnvelope) throw new Error('端到端加密尚未初始化')
  const recoveryCode = generateRecoveryCode()
  const masterKey = getVaultMasterKeyBytes()
  try {
    const recoveryEnvelope = await wrapMasterKeyWithRecoveryCode(masterKey, recoveryCode)
    try {
      await insist(() => VaultApi.rewrapKeys({ keyEnvelope, recoveryEnvelope, recoveryCode }))
    } catch (failure) {
      // The server may have taken the new code: with the old one, a user who forgets the PIN would lose everything.
      if (isNetworkClassError(failure)) throw new Error('没有收到服务器的答复，旧恢复码可能已失效，请重新生成')
      throw failure
    }
    return recoveryCode
  } finally {
    masterKey.fill(0)
  }
}
