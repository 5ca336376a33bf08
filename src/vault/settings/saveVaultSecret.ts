import { isNetworkClassError } from '@/core/http/classifyError'
import { VaultApi } from '../api/VaultApi'
import { secretMethod, secretText, type VaultSecret } from '../api/VaultSecret'
import { wrapMasterKey } from '../keys/masterKeyEnvelope'
import { generateRecoveryCode, wrapMasterKeyWithRecoveryCode } from '../keys/recoveryCode'
import { getVaultMasterKeyBytes } from '../keys/VaultMasterKeyHolder'
import { noteVaultMethod, usePrivacyVaultStore } from '../session/usePrivacyVaultStore'
import { retryUntilResponse } from '../transfer/retryUntilResponse'

/** Encrypts the master key with a new PIN or pattern. The old one stops working. */
export async function saveVaultSecret(secret: VaultSecret): Promise<void> {
  const masterKey = getVaultMasterKeyBytes()
  try {
    const keyEnvelope = await wrapMasterKey(masterKey, secretText(secret))
    await retryUntilResponse(() => VaultApi.rewrapKeys({ ...secret, keyEnvelope }))
  } finally {
    masterKey.fill(0)
  }
  const { unlocked, init } = usePrivacyVaultStore.getState()
  // If the space is locked now, another user may have signed in meanwhile, whose status must not change.
  if (unlocked) noteVaultMethod(secretMethod(secret))
  await init()
}

/** Creates a new recovery code. The old one stops working. */
export async function renewRecoveryCode(): Promise<string> {
  const { keyEnvelope } = await VaultApi.getKeys()
  if (!keyEnvelope) throw new Error('端到端加密尚未初始化')
  const recoveryCode = generateRecoveryCode()
  const masterKey = getVaultMasterKeyBytes()
  try {
    const recoveryEnvelope = await wrapMasterKeyWithRecoveryCode(masterKey, recoveryCode)
    try {
      await retryUntilResponse(() => VaultApi.rewrapKeys({ keyEnvelope, recoveryEnvelope, recoveryCode }))
    } catch (failure) {
      // The server may have stored the new code although its response was lost. So the user has to know that the old
      // code may no longer work.
      if (isNetworkClassError(failure)) throw new Error('没有收到服务器的答复，旧恢复码可能已失效，请重新生成')
      throw failure
    }
    return recoveryCode
  } finally {
    masterKey.fill(0)
  }
}
