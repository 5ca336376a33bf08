import type { BundleInfo } from '@capgo/capacitor-updater'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins } from '@/core/platform/nativePlugins'

const SLOW_MS = 10_000
const SET_LIMIT_MS = 32_000
const RELOAD_LIMIT_MS = 4000
const LAST_BREATH_MS = 1500
const READ_LIMIT_MS = 3000

/** The result if the app didn't restart: the old bundle is still active, or the new one needs a manual restart. */
export type ActivationOutcome = 'set-failed' | 'manual-restart'

interface Restarts {
  reloadApp(): Promise<void>
  reloadWebView(): void
}

/** Switches to a downloaded bundle and restarts the app. If this promise resolves, the restart has failed. */
export async function activateBundle(
  bundleId: string,
  restarts: Restarts,
  onSlow: () => void,
): Promise<ActivationOutcome> {
  const slowNotice = setTimeout(onSlow, SLOW_MS)
  const set = await settleWithin(SET_LIMIT_MS, nativePlugins.liveUpdate.set({ id: bundleId }))
  clearTimeout(slowNotice)

  if (set?.status === 'fulfilled') {
    appLogger.warn('[HotUpdate] set() settled without reloading, forcing restart')
    return forceRestart(restarts)
  }
  const switched = (await readActiveBundle('[HotUpdate] Read active bundle failed'))?.id === bundleId
  if (set) {
    appLogger.error('[HotUpdate] set() rejected', { bundleId, switched, error: failureText(set.reason) })
    return switched ? 'manual-restart' : 'set-failed'
  }
  appLogger.error('[HotUpdate] set() did not settle in time', { bundleId, switched, limitMs: SET_LIMIT_MS })
  return switched ? forceRestart(restarts) : 'set-failed'
}

/** The active bundle, or null if the plug-in doesn't answer. `complaint` is the log message for a failure. */
export async function readActiveBundle(complaint: string): Promise<BundleInfo | null> {
  const answer = await settleWithin(READ_LIMIT_MS, nativePlugins.liveUpdate.current())
  if (answer?.status === 'fulfilled') return answer.value.bundle
  if (answer) appLogger.warn(complaint, { error: failureText(answer.reason) })
  return null
}

async function forceRestart(restarts: Restarts): Promise<ActivationOutcome> {
  if (!(await settleWithin(RELOAD_LIMIT_MS, restarts.reloadApp()))) {
    appLogger.error('[HotUpdate] native reload did not settle, manual restart required')
    return 'manual-restart'
  }
  appLogger.warn('[HotUpdate] Falling back to WebView reload')
  try {
    restarts.reloadWebView()
  } catch (failure) {
    appLogger.error('[HotUpdate] WebView reload failed', { error: failureText(failure) })
    return 'manual-restart'
  }
  await new Promise((resolve) => setTimeout(resolve, LAST_BREATH_MS))
  appLogger.error('[HotUpdate] App still alive after WebView reload attempt')
  return 'manual-restart'
}

/** The result of a call, or null if there is none within `ms`. Calls that restart the app often never settle. */
export async function settleWithin<Value>(
  ms: number,
  call: Promise<Value>,
): Promise<PromiseSettledResult<Value> | null> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<null>((resolve) => {
    timer = setTimeout(resolve, ms, null)
  })
  const settled = Promise.allSettled([call]).then(([result]) => result)
  const first = await Promise.race([settled, late])
  clearTimeout(timer)
  return first
}
