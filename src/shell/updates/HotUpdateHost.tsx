import { useEffect, useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { isNativeApp } from '@/core/platform/platform'
import { HotUpdateConfirmDialog, HotUpdateProgressDialog, HotUpdateResultDialog } from './HotUpdateDialogs'
import { HotUpdateService, type HotUpdateProgress } from './HotUpdateService'
import { UpdateOverlay } from './UpdateOverlay'

/** Looks for newer screens at the start of the phone app, and shows what a check by hand leads to. */
export function HotUpdateHost() {
  const [state, setState] = useState<HotUpdateProgress | null>(null)

  useEffect(() => {
    if (!isNativeApp()) return
    HotUpdateService.setProgressCallback(setState)
    void confirmThenUpdate()
  }, [])

  return state && <UpdateOverlay>{dialogFor(state)}</UpdateOverlay>
}

async function confirmThenUpdate(): Promise<void> {
  try {
    // Without this word in the first seconds the phone goes back to the bundle before.
    await nativePlugins.liveUpdate.notifyAppReady()
    appLogger.info('[HotUpdate] App ready notified')
  } catch (failure) {
    appLogger.error('[HotUpdate] notifyAppReady error', { error: failureText(failure) })
  }
  const version = await HotUpdateService.applyPendingUpdate()
  if (version) toast.success(`已更新到 v${version}`, { duration: 3000 })
  await HotUpdateService.performHotUpdate()
}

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
