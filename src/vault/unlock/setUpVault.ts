import { isNetworkClassError } from '@/core/http/classifyError'
import { VaultApi } from '../api/VaultApi'
import { secretText, type VaultSecret } from '../api/VaultSecret'
import { generateMasterKey, wrapMasterKey, type VaultKeyEnvelope } from '../keys/masterKeyEnvelope'
import { generateRecoveryCode, wrapMasterKeyWithRecoveryCode } from '../keys/recoveryCode'
import type { KeyBytes } from '../keys/sealing'
import { insist } from '../transfer/insist'
import { isCodeUnsaved, markCodeUnsaved } from './unsavedCode'

/** Makes the master key and locks it under the new secret and under a recovery code. Nothing is kept on the device. */
export async function setUpVault(secret: VaultSecret): Promise<{ masterKey: KeyBytes; recoveryCode: string }> {
  const masterKey = generateMasterKey()
  const recoveryCode = generateRecoveryCode()
  const wasUnsaved = isCodeUnsaved()
  try {
    const keyEnvelope = await wrapMasterKey(masterKey, secretText(secret))
    const recoveryEnvelope = await wrapMasterKeyWithRecoveryCode(masterKey, recoveryCode)
    markCodeUnsaved(true)
    await VaultApi.setupVault({ ...secret, keyEnvelope, recoveryEnvelope, recoveryCode })
    return { masterKey, recoveryCode }
  } catch (failure) {
    masterKey.fill(0)
    // Another device has set the space up, and a new code would end the one that was saved there. Unless an earlier
    // request got no answer: then it may have been this one.
    if (!isNetworkClassError(failure) && !wasUnsaved) markCodeUnsaved(false)
    throw failure
  }
}

/** A new code in place of one that was never saved. The space is not open yet, so its token comes along. */
export async function replaceUnsavedCode(
  token: string,
  keyEnvelope: VaultKeyEnvelope,
  masterKey: KeyBytes,
): Promise<string> {
  const recoveryCode = generateRecoveryCode()
  const recoveryEnvelope = await wrapMasterKeyWithRecoveryCode(masterKey, recoveryCode)
  await insist(() => VaultApi.replaceRecoveryCode(token, { keyEnvelope, recoveryEnvelope, recoveryCode }))
  return recoveryCode
}
