import { useEffect } from 'react'
import { useAuth } from '@/auth/useAuth'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { hasNewRelease } from '@/core/link/newRelease'
import { retryUntilSuccess } from '@/core/link/retryUntilSuccess'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { delaySignInUntil } from '@/core/session/sessionEnd'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { offerReload } from '@/ui/overlays/offerReload'
import { syncTimeZone } from './useTimeZoneSync'

/** The first download of the user's records is delayed, so that it doesn't slow down the first paint. */
const PULL_AFTER_MS = 1_200

/** The user whose data is being deleted. If the browser is killed meanwhile, the next start continues with it. */
const LEAVING_KEY = 'velmorine-leaving-user'

type Engine = typeof import('./offlineEngine')

/**
 * If a file couldn't be loaded once, some browsers don't request it again until the page is reloaded. So after this
 * many failures, the app offers to reload the page.
 */
const FAILURES_TO_TELL = 4

let arriving: Promise<Engine> | undefined

/**
 * Loads and starts the offline engine. Its code isn't part of the first page, and loading is repeated until it
 * succeeds.
 */
const engineIsRunning = (): Promise<Engine> =>
  (arriving ??= new Promise((resolve) => {
    let failures = 0
    let withdrawOffer: (() => void) | undefined
    retryUntilSuccess(async () => {
      try {
        const engine = await import('./offlineEngine')
        await engine.OfflineEngine.initialize()
        resolve(engine)
        withdrawOffer?.()
      } catch (failure) {
        // This check throws when the device is offline, so the code below offers no reload then.
        const isOutdated = await hasNewRelease()
        failures += 1
        // Offered only once: a user who closes the notice has read it.
        if (isOutdated) withdrawOffer ??= offerReload()
        else if (failures >= FAILURES_TO_TELL) withdrawOffer ??= offerReload('加载不完整，刷新后才能同步')
        throw failure
      }
    })
  }))

export function OfflineEngineBootstrap() {
  const { user, sessionStatus } = useAuth()
  const userId = sessionStatus === 'online-authed' || sessionStatus === 'offline-authed' ? user?.id : undefined

  useEffect(() => {
    networkStatusMonitor
      .initialize()
      .catch((failure: unknown) => appLogger.error('[Offline] 连通性初始化失败', { error: failureText(failure) }))
    let stopDrain: (() => void) | undefined
    let isMounted = true
    void engineIsRunning().then(({ OfflineEngine }) => {
      if (isMounted) stopDrain = OfflineEngine.startOutbox()
    })
    return () => {
      isMounted = false
      stopDrain?.()
    }
  }, [])

  useEffect(() => {
    if (userId) {
      keyValueStore.write('userId', userId)
      if (keyValueStore.read(LEAVING_KEY)) void clearLastUser()
      syncTimeZone()
      return afterLoad(PULL_AFTER_MS, () => {
        void engineIsRunning().then(({ OfflineEngine, restoreUnsentQuestions, warmAssistantChatSnapshot }) => {
          // The user may have signed out before the engine was loaded.
          if (keyValueStore.read('userId') !== userId) return
          void restoreUnsentQuestions()
          void OfflineEngine.pullAll(userId)
          void warmAssistantChatSnapshot(userId)
        })
      })
    }
    if (sessionStatus !== 'first-run') return
    const previous = keyValueStore.read('userId') ?? keyValueStore.read(LEAVING_KEY)
    if (previous) keyValueStore.write(LEAVING_KEY, previous)
    keyValueStore.remove('userId')
    // The next sign-in has to wait. Otherwise its first records would be deleted, too.
    delaySignInUntil(clearLastUser())
  }, [userId, sessionStatus])
  return null
}

async function clearLastUser(): Promise<void> {
  const { OfflineEngine } = await engineIsRunning()
  const leaving = keyValueStore.read(LEAVING_KEY)
  const current = keyValueStore.read('userId')
  // If the same user has signed in again meanwhile, the data is kept.
  const isOver = leaving ? leaving === current : !!current
  // If deleting fails, the next start tries again.
  if (!isOver && !(await OfflineEngine.onLogout(leaving))) return
  if (keyValueStore.read(LEAVING_KEY) === leaving) keyValueStore.remove(LEAVING_KEY)
}

function afterLoad(delay: number, run: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const start = () => {
    timer = setTimeout(run, delay)
  }
  if (document.readyState === 'complete') start()
  else window.addEventListener('load', start, { once: true })
  return () => {
    window.removeEventListener('load', start)
    clearTimeout(timer)
  }
}
