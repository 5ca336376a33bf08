import { VaultApi, type VaultSecret } from '../api/VaultApi'
import { wrapMasterKey } from '../keys/masterKeyEnvelope'
import { generateRecoveryCode, wrapMasterKeyWithRecoveryCode } from '../keys/recoveryCode'
import { getVaultMasterKeyBytes } from '../keys/VaultMasterKeyHolder'
import { noteVaultMethod, usePrivacyVaultStore } from '../session/usePrivacyVaultStore'

/** Locks the master key under a new PIN or pattern; the old one opens nothing from then on. */
export async function saveVaultSecret(secret: VaultSecret): Promise<void> {
  const masterKey = getVaultMasterKeyBytes()
  try {
    const keyEnvelope = await wrapMasterKey(masterKey, Object.values(secret)[0] as string)
    await VaultApi.rewrapKeys({ ...secret, keyEnvelope })
  } finally {
    masterKey.fill(0)
  }
  const { unlocked, init } = usePrivacyVaultStore.getState()
  // Another user may have signed in since.
  if (unlocked) noteVaultMethod(Object.keys(secret)[0]!)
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
    await VaultApi.rewrapKeys({ keyEnvelope, recoveryEnvelope, recoveryCode })
    return recoveryCode
  } finally {
    masterKey.fill(0)
  }
}
