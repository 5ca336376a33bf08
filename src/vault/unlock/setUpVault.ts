import { isNetworkClassError } from '@/core/http/classifyError'
import { VaultApi } from '../api/VaultApi'
import { secretText, type VaultSecret } from '../api/VaultSecret'
import { generateMasterKey, wrapMasterKey, type VaultKeyEnvelope } from '../keys/masterKeyEnvelope'
import { generateRecoveryCode, wrapMasterKeyWithRecoveryCode } from '../keys/recoveryCode'
import type { KeyBytes } from '../keys/sealing'
import { retryUntilResponse } from '../transfer/retryUntilResponse'
import { isCodeUnsaved, markCodeUnsaved } from './unsavedCode'

/**
 * Creates the master key and encrypts it with the new secret and with a recovery code. None of them is stored on the
 * device.
 */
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
    // If this or an earlier attempt got no response, the server may have a recovery code that the user has never seen.
    // The code then stays marked as unsaved, so that the next unlock replaces it. Otherwise the mark is removed:
    // another device may have set up the space, and the code that it showed must stay valid.
    if (!isNetworkClassError(failure) && !wasUnsaved) markCodeUnsaved(false)
    throw failure
  }
}

/** Replaces a recovery code that the user has never saved. */
export async function replaceUnsavedCode(
  token: string,
  keyEnvelope: VaultKeyEnvelope,
  masterKey: KeyBytes,
): Promise<string> {
  const recoveryCode = generateRecoveryCode()
  const recoveryEnvelope = await wrapMasterKeyWithRecoveryCode(masterKey, recoveryCode)
  await retryUntilResponse(() => VaultApi.replaceRecoveryCode(token, { keyEnvelope, recoveryEnvelope, recoveryCode }))
  return recoveryCode
}
