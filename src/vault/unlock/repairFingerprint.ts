import { toast } from 'sonner'
import { isWrapProtocolV4, readBiometricRebindPending } from '../biometric/bindingMarks'
import { rebindBiometric } from '../biometric/biometricBinding'
import { usePrivacyVaultStore } from '../session/usePrivacyVaultStore'
import type { VaultStatus } from '../session/VaultStatus'

/**
 * Registers the phone's fingerprint keys again after every unlock without a fingerprint. The phone may have replaced
 * them, and the fingerprint could then no longer unlock the space.
 */
export async function repairFingerprint(status: VaultStatus): Promise<void> {
  const pending = readBiometricRebindPending()
  const hasWorked = await rebindBiometric(status, pending?.forceReset ?? !isWrapProtocolV4())
  if (!hasWorked) return
  if (pending) toast.success('指纹已自动修复，下次可直接指纹解锁')
  // Reloads the status with the new public key, which the next unlock compares with the phone's key.
  await usePrivacyVaultStore.getState().init()
}
