/*
 * Connects the update service with the screen and runs the update steps at the start. The service
 * pushes its states through one callback into React state, and that state alone decides which
 * dialog is shown; null shows none. Clicks go back to the service, which then pushes the next
 * state.
 */
import { useEffect, useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { isNativeApp } from '@/core/platform/platform'
import { HotUpdateConfirmDialog, HotUpdateProgressDialog, HotUpdateResultDialog } from './HotUpdateDialogs'
import { HotUpdateService, type HotUpdateProgress } from './HotUpdateService'
import { UpdateOverlay } from './UpdateOverlay'

/** Checks for newer web code at the start of the phone app, and shows the dialogs of a manual check. */
export function HotUpdateHost() {
  const [state, setState] = useState<HotUpdateProgress | null>(null)

  useEffect(() => {
    if (!isNativeApp()) return
    HotUpdateService.setProgressCallback(setState)
    void confirmThenUpdate()
  }, [])

  return state && <UpdateOverlay>{dialogFor(state)}</UpdateOverlay>
}

/**
 * A failed notification is only logged, so the later steps still run. The applied version is
 * reported before the next check, because that check may wait for a whole download.
 */
async function confirmThenUpdate(): Promise<void> {
  try {
    // If this call doesn't come within seconds after the start, the plug-in returns to the previous bundle.
    await nativePlugins.liveUpdate.notifyAppReady()
    appLogger.info('[HotUpdate] App ready notified')
  } catch (failure) {
    appLogger.error('[HotUpdate] notifyAppReady error', { error: failureText(failure) })
  }
  const version = await HotUpdateService.applyPendingUpdate()
  if (version) toast.success(`已更新到 v${version}`, { duration: 3000 })
  await HotUpdateService.performHotUpdate()
}

/**
 * 'error', 'cancelled' and 'done' share the result dialog. Only 'done' counts as a success there,
 * so a cancelled update shows the cross.
 */
function dialogFor({ status, progress, message, versionInfo }: HotUpdateProgress) {
  switch (status) {
    case 'confirming':
      return (
        versionInfo && (
          <HotUpdateConfirmDialog
            versionInfo={versionInfo}
            onLater={() => void HotUpdateService.dismissConfirm()}
            onConfirm={() => HotUpdateService.confirmUpdate()}
          />
        )
      )
    case 'downloading':
    case 'extracting':
      return (
        <HotUpdateProgressDialog
          status={status}
          progress={progress}
          message={message}
          onCancel={() => HotUpdateService.cancel()}
        />
      )
    default:
      return (
        <HotUpdateResultDialog
          success={status === 'done'}
          message={message}
          onClose={() => HotUpdateService.dismissResult()}
        />
      )
  }
}
