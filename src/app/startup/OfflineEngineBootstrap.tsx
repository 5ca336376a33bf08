import { useEffect } from 'react'
import { useAuth } from '@/auth/useAuth'
import { holdSignInUntil } from '@/core/session/sessionEnd'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { syncTimeZone } from './useTimeZoneSync'

/** The first pull stays clear of the first paint. */
const PULL_AFTER_MS = 1_200

/** Whose records are being cleared: a browser that is killed meanwhile goes on at its next start. */
const LEAVING_KEY = 'velmorine-leaving-user'

/** The engine's code is no part of what the first page waits for. */
const loadEngine = () => import('./offlineEngine')

export function OfflineEngineBootstrap() {
  const { user, sessionStatus } = useAuth()
  const userId = sessionStatus === 'online-authed' || sessionStatus === 'offline-authed' ? user?.id : undefined

  useEffect(() => {
    let stopDrain: (() => void) | undefined
    let isMounted = true
    void loadEngine().then(async ({ OfflineEngine }) => {
      await OfflineEngine.initialize()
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
      keyValueStore.remove(LEAVING_KEY)
      syncTimeZone()
      return afterLoad(PULL_AFTER_MS, () => {
        void loadEngine().then(({ OfflineEngine, returnUnsentQuestions, warmAssistantChatSnapshot }) => {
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
    const clear = async () => {
      const { OfflineEngine } = await loadEngine()
      await OfflineEngine.onLogout(previous)
      keyValueStore.remove(LEAVING_KEY)
    }
    // The next sign-in waits, or it would lose its first records to the clearing.
    holdSignInUntil(clear())
  }, [userId, sessionStatus])
  return null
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
