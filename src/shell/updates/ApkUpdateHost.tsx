/*
 * Connects the update service to the screen. The service reports each step through a callback that
 * is the state setter itself, and the state picks the dialog; the buttons call the service, whose
 * next report changes the state again.
 */
import { useEffect, useState } from 'react'
import { isNativeApp } from '@/core/platform/platform'
import {
  ApkUpdateConfirmDialog,
  ApkUpdateProgressDialog,
  ApkUpdateResultDialog,
  InstallPermissionDialog,
} from './ApkUpdateDialogs'
import { ApkUpdateService, type ApkUpdateProgress } from './ApkUpdateService'
import { UpdateOverlay } from './UpdateOverlay'

/** The check is delayed, so that it doesn't disturb the user right after the start. */
const CHECK_AFTER_MS = 4000

/** Checks whether the installed package has to be replaced, and guides the user through the update. */
export function ApkUpdateHost() {
  // Null means that no overlay is drawn; the service sends null when it closes.
  const [state, setState] = useState<ApkUpdateProgress | null>(null)

  useEffect(() => {
    if (!isNativeApp()) return
    // Registered before the timer starts, because the service drops a report when it has no
    // callback.
    ApkUpdateService.setProgressCallback(setState)
    const timer = setTimeout(() => void ApkUpdateService.checkAndPrompt(), CHECK_AFTER_MS)
    // Stops a check that is still waiting, not one that is already running.
    return () => clearTimeout(timer)
  }, [])

  return state && <UpdateOverlay>{dialogFor(state)}</UpdateOverlay>
}

function dialogFor({ status, message, versionInfo }: ApkUpdateProgress) {
  switch (status) {
    case 'confirming':
      // `versionInfo` is optional in the progress type, so the offer is drawn only if it is there.
      return (
        versionInfo && (
          <ApkUpdateConfirmDialog
            versionInfo={versionInfo}
            onLater={() => ApkUpdateService.dismissAndSkip()}
            onConfirm={() => void ApkUpdateService.confirmUpdate()}
          />
        )
      )
    case 'downloading':
    case 'installing':
      return <ApkUpdateProgressDialog message={message} />
    case 'need_permission':
      return (
        <InstallPermissionDialog
          onCancel={() => ApkUpdateService.close()}
          onOpenSettings={() => void ApkUpdateService.openInstallSettings()}
          onRetry={() => void ApkUpdateService.retryAfterPermission()}
        />
      )
    // Takes 'done' and 'error'. A status added later would also land here and be shown as a
    // failure.
    default:
      return (
        <ApkUpdateResultDialog success={status === 'done'} message={message} onClose={() => ApkUpdateService.close()} />
      )
  }
}
