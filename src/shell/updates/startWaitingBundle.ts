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
 * Puts the bundle in place that the last run has fetched, and restarts with it. This happens before the first screen:
 * the phone could also do it when the user looks at another app, and would take away what they were writing here.
 */
export async function startWaitingBundle(): Promise<void> {
  const bundle = readWaitingBundle()
  if (!bundle) return
  // First of all: one that does not start must not be tried at every start.
  keepWaitingBundle(null)
  if ((await getAppVersion()) !== bundle.replaces) return
  keyValueStore.write(APPLIED_VERSION, bundle.version)
  const set = await settleWithin(SET_LIMIT_MS, nativePlugins.liveUpdate.set({ id: bundle.id }))
  if (set?.status === 'fulfilled') await settleWithin(RELOAD_LIMIT_MS, nativePlugins.liveUpdate.reload())
  appLogger.warn('[HotUpdate] Waiting bundle did not start, going on with the old one', { version: bundle.version })
}
