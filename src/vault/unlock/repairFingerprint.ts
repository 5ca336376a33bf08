import { toast } from 'sonner'
import { isWrapProtocolV4, readBiometricRebindPending } from '../biometric/bindingMarks'
import { rebindBiometric } from '../biometric/biometricBinding'
import { usePrivacyVaultStore } from '../session/usePrivacyVaultStore'
import type { VaultStatus } from '../session/VaultStatus'

/**
 * Called after every unlock with a PIN or pattern, because the phone's keys may have changed since the fingerprint was
 * bound.
 */
export async function repairFingerprint(status: VaultStatus): Promise<void> {
  const pending = readBiometricRebindPending()
  const hasWorked = await rebindBiometric(status, pending?.forceReset ?? !isWrapProtocolV4())
  if (!hasWorked) return
  if (pending) toast.success('指纹已自动修复，下次可直接指纹解锁')
  // Reloads the status with the new public key, which the next unlock compares with the phone's key.
  await usePrivacyVaultStore.getState().init()
}
