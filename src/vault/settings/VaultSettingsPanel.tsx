import { Lock } from 'lucide-react'
import { useEffect, useState } from 'react'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { MobileTabHeader } from '@/ui/page/MobileTabHeader'
import { PageContainer } from '@/ui/page/PageContainer'
import { PageLayout } from '@/ui/page/PageLayout'
import { usePrivacyVaultStore } from '../session/usePrivacyVaultStore'
import type { VaultStatus } from '../session/VaultStatus'
import { useVaultTransferState } from '../transfer/vaultTransferState'
import { BiometricSection } from './BiometricSection'
import { CloseVaultSection } from './CloseVaultSection'
import { EncryptionSection } from './EncryptionSection'
import { UnlockMethodSection } from './UnlockMethodSection'

interface VaultSettingsPanelProps {
  status: VaultStatus
  onBack: () => void
  /** Called when the user has turned off the space, so the page must be left. */
  onVaultDisabled: () => void
}

const TITLE = '隐私空间设置'

export function VaultSettingsPanel({ status, onBack, onVaultDisabled }: VaultSettingsPanelProps) {
  const [error, setError] = useState<string>()
  // Reloads the number of files after each transfer. `CloseVaultSection` shows different buttons for an empty space.
  const isMoving = useVaultTransferState(({ running }) => running)
  useEffect(() => void usePrivacyVaultStore.getState().init(), [isMoving])
  return (
    <PageLayout
      fullHeight
      header={
        <>
          <MobileTabHeader sticky title={TITLE} showRightButtons={false} onBack={onBack} />
          <DesktopPageHeader sticky leading={<Lock className="size-4" />} title={TITLE} onBack={onBack} />
        </>
      }
    >
      <PageContainer maxWidth="desktop" className="grid grid-cols-[minmax(0,1fr)] gap-section pt-2 pb-10 md:gap-4">
        {error && (
          <p role="alert" className="text-center text-sm text-destructive">
            {error}
          </p>
        )}
        <UnlockMethodSection status={status} hasError={error !== undefined} onError={setError} />
        <BiometricSection status={status} onError={setError} />
        <EncryptionSection onError={setError} />
        <CloseVaultSection
          fileCount={status.privacyFileCount ?? 0}
          hasWords={status.hasWords}
          onClosed={onVaultDisabled}
        />
      </PageContainer>
    </PageLayout>
  )
}
