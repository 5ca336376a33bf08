import { useState } from 'react'
import { useMigrationOnVisit } from '../migration/useMigrationOnVisit'
import { usePrivacyVaultStore } from '../session/usePrivacyVaultStore'
import { VaultSettingsPanel } from '../settings/VaultSettingsPanel'
import { PrivateSpaceContent } from './PrivateSpaceContent'
import { PrivateSpaceLockedShell } from './PrivateSpaceLockedShell'
import { usePrivacyScreen } from './usePrivacyScreen'
import { usePrivateSpaceSession, type PrivateSpaceSession } from './usePrivateSpaceSession'

/** The private space: the unlock screen while it is locked, otherwise its content. */
export function PrivateSpacePage() {
  const session = usePrivateSpaceSession()
  usePrivacyScreen(usePrivacyVaultStore((store) => store.unlocked))
  useMigrationOnVisit(session.canEnter)
  return session.canEnter ? <OpenSpace session={session} /> : <PrivateSpaceLockedShell session={session} />
}

/** Shows the files or the settings. A component of its own, so that its state is reset when the space is locked. */
function OpenSpace({ session: { status, lock, leaveClosed } }: { session: PrivateSpaceSession }) {
  const [showsSettings, setShowsSettings] = useState(false)
  if (showsSettings && status)
    return <VaultSettingsPanel status={status} onBack={() => setShowsSettings(false)} onVaultDisabled={leaveClosed} />
  return (
    <PrivateSpaceContent
      hasOwnLock={status?.enabled !== false}
      onOpenSettings={() => setShowsSettings(true)}
      onLock={lock}
    />
  )
}
