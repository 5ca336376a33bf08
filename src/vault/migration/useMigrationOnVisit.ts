import { useEffect, useRef } from 'react'
import { useVaultTransferState } from '../transfer/vaultTransferState'
import { refreshMigrationStatus, runMigration, useVaultMigration } from './vaultMigration'

/** Once a visit, old files are encrypted by themselves. Once paused, that rests until the next visit. */
export function useMigrationOnVisit(canEnter: boolean): void {
  const hasBegun = useRef(false)
  const isMoving = useVaultTransferState(({ running }) => running)
  useEffect(() => {
    if (!canEnter || isMoving) return
    const look = async () => {
      await refreshMigrationStatus()
      if (hasBegun.current || !useVaultMigration.getState().needsEncryption) return
      hasBegun.current = true
      await runMigration()
    }
    void look()
  }, [canEnter, isMoving])
}
