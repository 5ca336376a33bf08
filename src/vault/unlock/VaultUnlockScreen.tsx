import type { VaultStatus } from '../session/VaultStatus'
import { BiometricPromptView } from './BiometricPromptView'
import { PasswordUnlockView } from './PasswordUnlockView'
import { PinSetupView } from './PinSetupView'
import { RecoveryCodeView } from './RecoveryCodeView'
import { RecoveryUnlockView } from './RecoveryUnlockView'
import { useVaultUnlock } from './useVaultUnlock'

/**
 * The unlock screens of the private space. After an unlock, `usePrivacyVaultStore` is updated, and the page shows the
 * files instead.
 */
export function VaultUnlockScreen({ status }: { status: VaultStatus }) {
  const unlock = useVaultUnlock(status)
  const { step, fingerprint } = unlock
  if (step.name === 'code') return <RecoveryCodeView unlock={unlock} code={step.code} />
  if (step.name === 'newPin') return <PinSetupView unlock={unlock} />
  if (step.name === 'recovery') return <RecoveryUnlockView unlock={unlock} />
  return fingerprint.showsPassword ? <PasswordUnlockView unlock={unlock} /> : <BiometricPromptView unlock={unlock} />
}
