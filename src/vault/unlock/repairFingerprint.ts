import { toast } from 'sonner'
import { isWrapProtocolV4, readBiometricRebindPending } from '../biometric/bindingMarks'
import { rebindBiometric } from '../biometric/biometricBinding'
import { usePrivacyVaultStore } from '../session/usePrivacyVaultStore'
import type { VaultStatus } from '../session/VaultStatus'

/** After every unlock by a secret: the phone's keys may have changed since the fingerprint was tied to the space. */
export async function repairFingerprint(status: VaultStatus): Promise<void> {
  const pending = readBiometricRebindPending()
  const hasWorked = await rebindBiometric(status, pending?.forceReset ?? !isWrapProtocolV4())
  if (!hasWorked) return
  if (pending) toast.success('指纹已自动修复，下次可直接指纹解锁')
  // The next lock compares the phone's key with the one named there.
  await usePrivacyVaultStore.getState().init()
}
