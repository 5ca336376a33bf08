import { useEffect, useRef } from 'react'
import { isTransferStopped } from '../transfer/vaultTransferQueue'
import { useVaultTransferState } from '../transfer/vaultTransferState'
import { refreshMigrationStatus, runMigration, useVaultMigration } from './vaultMigration'

/**
 * Starts the encryption of old files automatically, once per visit. If the user pauses it, it only continues at the
 * next visit.
 */
export function useMigrationOnVisit(canEnter: boolean): void {
  /** Whether the encryption must not start again before the next visit. */
  const mustWait = useRef(false)
  const isMoving = useVaultTransferState(({ running }) => running)
  useEffect(() => {
    if (!canEnter) return undefined
    // If the user stops a transfer into the private space, this hook must not encrypt the same files at once.
    if (isMoving)
      return () => {
        mustWait.current ||= isTransferStopped()
      }
    const look = async () => {
      await refreshMigrationStatus()
      if (mustWait.current || !useVaultMigration.getState().needsEncryption) return
      mustWait.current = true
      await runMigration()
    }
    void look()
    return undefined
  }, [canEnter, isMoving])
}
