import { VaultApi } from '../api/VaultApi'
import { secretText, type VaultSecret } from '../api/VaultSecret'
import { generateMasterKey, wrapMasterKey } from '../keys/masterKeyEnvelope'
import { generateRecoveryCode, wrapMasterKeyWithRecoveryCode } from '../keys/recoveryCode'
import type { KeyBytes } from '../keys/sealing'

/** Makes the master key and locks it under the new secret and under a recovery code. Nothing is kept on the device. */
export async function setUpVault(secret: VaultSecret): Promise<{ masterKey: KeyBytes; recoveryCode: string }> {
  const masterKey = generateMasterKey()
  const recoveryCode = generateRecoveryCode()
  try {
    const keyEnvelope = await wrapMasterKey(masterKey, secretText(secret))
    const recoveryEnvelope = await wrapMasterKeyWithRecoveryCode(masterKey, recoveryCode)
    await VaultApi.setupVault({ ...secret, keyEnvelope, recoveryEnvelope, recoveryCode })
    return { masterKey, recoveryCode }
  } catch (failure) {
    masterKey.fill(0)
    throw failure
  }
}
