import { useMigrationOnVisit } from '../migration/useMigrationOnVisit'
import { usePrivacyVaultStore } from '../session/usePrivacyVaultStore'
import { VaultSettingsPanel } from '../settings/VaultSettingsPanel'
import { PrivateSpaceContent } from './PrivateSpaceContent'
import { PrivateSpaceLockedShell } from './PrivateSpaceLockedShell'
import { usePrivacyScreen } from './usePrivacyScreen'
import { usePrivateSpaceSession } from './usePrivateSpaceSession'

/** The private space: its door while it is locked, then what lies in it, or its settings. */
export function PrivateSpacePage() {
  const session = usePrivateSpaceSession()
  usePrivacyScreen(usePrivacyVaultStore((store) => store.unlocked))
  const { status, canEnter } = session
  useMigrationOnVisit(canEnter)
  if (!canEnter) return <PrivateSpaceLockedShell session={session} />
  if (session.showsSettings && status)
    return (
      <VaultSettingsPanel
        status={status}
        onBack={() => session.setShowsSettings(false)}
        onVaultDisabled={session.leaveClosed}
      />
    )
  return (
    <PrivateSpaceContent
      hasOwnLock={status?.enabled !== false}
      onOpenSettings={() => session.setShowsSettings(true)}
      onLock={session.lock}
    />
  )
}
