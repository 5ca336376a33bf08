import { useState } from 'react'
import { useMigrationOnVisit } from '../migration/useMigrationOnVisit'
import { usePrivacyVaultStore } from '../session/usePrivacyVaultStore'
import { VaultSettingsPanel } from '../settings/VaultSettingsPanel'
import { PrivateSpaceContent } from './PrivateSpaceContent'
import { PrivateSpaceLockedShell } from './PrivateSpaceLockedShell'
import { usePrivacyScreen } from './usePrivacyScreen'
import { usePrivateSpaceSession, type PrivateSpaceSession } from './usePrivateSpaceSession'

/** The private space: its door while it is locked, then what lies in it. */
export function PrivateSpacePage() {
  const session = usePrivateSpaceSession()
  usePrivacyScreen(usePrivacyVaultStore((store) => store.unlocked))
  useMigrationOnVisit(session.canEnter)
  return session.canEnter ? <OpenSpace session={session} /> : <PrivateSpaceLockedShell session={session} />
}

/** What lies in the space, or its settings. After a lock it begins anew. */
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
