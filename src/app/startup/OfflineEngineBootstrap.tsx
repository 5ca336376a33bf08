import { useEffect } from 'react'
import { useAuth } from '@/auth/useAuth'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { hasNewRelease } from '@/core/link/newRelease'
import { untilItArrives } from '@/core/link/untilItArrives'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { holdSignInUntil } from '@/core/session/sessionEnd'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { offerReload } from '@/ui/overlays/offerReload'
import { syncTimeZone } from './useTimeZoneSync'

/** The first pull stays clear of the first paint. */
const PULL_AFTER_MS = 1_200

/** Whose records are being cleared: a browser that is killed meanwhile goes on at its next start. */
const LEAVING_KEY = 'velmorine-leaving-user'

type Engine = typeof import('./offlineEngine')

/** Some browsers remember for the whole run that a file did not arrive: after so many times it is no lost link. */
const FAILURES_TO_TELL = 4

let arriving: Promise<Engine> | undefined

/** Loaded and running. Its code is no part of what the first page waits for, and is asked for until it is there. */
const engineIsRunning = (): Promise<Engine> =>
  (arriving ??= new Promise((resolve) => {
    let failures = 0
    let withdrawOffer: (() => void) | undefined
    untilItArrives(async () => {
      try {
        const engine = await import('./offlineEngine')
        await engine.OfflineEngine.initialize()
        resolve(engine)
        withdrawOffer?.()
      } catch (failure) {
        // Without a link this fails too, and nothing is told.
        const isOutdated = await hasNewRelease()
        failures += 1
        // Told once: whoever closes the notice has read it.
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
        void engineIsRunning().then(({ OfflineEngine, returnUnsentQuestions, warmAssistantChatSnapshot }) => {
          // The engine may have come after the user has left.
          if (keyValueStore.read('userId') !== userId) return
          void returnUnsentQuestions()
          void OfflineEngine.pullAll(userId)
          void warmAssistantChatSnapshot(userId)
        })
      })
    }
    if (sessionStatus !== 'first-run') return
    const previous = keyValueStore.read('userId') ?? keyValueStore.read(LEAVING_KEY)
    if (previous) keyValueStore.write(LEAVING_KEY, previous)
    keyValueStore.remove('userId')
    // The next sign-in waits, or it would lose its first records to the clearing.
    holdSignInUntil(clearLastUser())
  }, [userId, sessionStatus])
  return null
}

async function clearLastUser(): Promise<void> {
  const { OfflineEngine } = await engineIsRunning()
  const leaving = keyValueStore.read(LEAVING_KEY)
  const current = keyValueStore.read('userId')
  // Whoever has signed in again meanwhile keeps what is theirs.
  const isOver = leaving ? leaving === current : !!current
  // What failed is tried again at the next start.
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
