import { useEffect, useRef } from 'react'
import { isTransferStopped } from '../transfer/vaultTransferQueue'
import { useVaultTransferState } from '../transfer/vaultTransferState'
import { refreshMigrationStatus, runMigration, useVaultMigration } from './vaultMigration'

/**
 * Starts the encryption of old files automatically, once per visit. If the user pauses it, it only continues at the
 * next visit.
 */
export function useMigrationOnVisit(canEnter: boolean): void {
  const hasBegun = useRef(false)
  const isMoving = useVaultTransferState(({ running }) => running)
  useEffect(() => {
    if (!canEnter) return undefined
    // If the user stops a transfer, its files must not be encrypted right away after all.
    if (isMoving)
      return () => {
        hasBegun.current ||= isTransferStopped()
      }
    const look = async () => {
      await refreshMigrationStatus()
      if (hasBegun.current || !useVaultMigration.getState().needsEncryption) return
      hasBegun.current = true
      await runMigration()
    }
    void look()
    return undefined
  }, [canEnter, isMoving])
}
