import { getAppVersion } from '@/core/http/appVersion'
import { appLogger } from '@/core/log/appLogger'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { settleWithin } from './activateBundle'
import { APPLIED_VERSION } from './HotUpdateService'
import { keepWaitingBundle, readWaitingBundle } from './waitingBundle'

const SET_LIMIT_MS = 6_000
const RELOAD_LIMIT_MS = 2_000

/**
 * Applies the bundle that was downloaded during the last run, and restarts the app with it. This happens before the
 * first page is shown. The plug-in could also do it when the user switches to another app, but then text that is being
 * typed would be lost.
 */
export async function startWaitingBundle(): Promise<void> {
  const bundle = readWaitingBundle()
  if (!bundle) return
  // Removed first, so that a bundle that fails to start isn't tried again at every start.
  keepWaitingBundle(null)
  if ((await getAppVersion()) !== bundle.replaces) return
  keyValueStore.write(APPLIED_VERSION, bundle.version)
  const set = await settleWithin(SET_LIMIT_MS, nativePlugins.liveUpdate.set({ id: bundle.id }))
  if (set?.status === 'fulfilled') await settleWithin(RELOAD_LIMIT_MS, nativePlugins.liveUpdate.reload())
  appLogger.warn('[HotUpdate] Waiting bundle did not start, going on with the old one', { version: bundle.version })
}
