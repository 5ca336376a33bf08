import { useEffect } from 'react'
import { useAuth } from '@/auth/useAuth'
import { keyValueStore } from '@/core/base/keyValueStore'
import { createOfflineWriteSender } from '@/localdata/outbox/offlineWriteEntities'
import { startOutboxAutoDrain } from '@/localdata/outbox/startOutboxAutoDrain'
import { OfflineEngine, warmAssistantChatSnapshot } from './offlineEngine'

/** The first pull stays clear of the first paint. */
const PULL_AFTER_MS = 1_200

export function OfflineEngineBootstrap() {
  const { user, sessionStatus } = useAuth()
  const userId = sessionStatus === 'online-authed' || sessionStatus === 'offline-authed' ? user?.id : undefined

  useEffect(() => {
    let stopDrain: (() => void) | undefined
    let isMounted = true
    void OfflineEngine.initialize().then(() => {
      if (isMounted) stopDrain = startOutboxAutoDrain(createOfflineWriteSender())
    })
    return () => {
      isMounted = false
      stopDrain?.()
    }
  }, [])

  useEffect(() => {
    if (userId) {
      keyValueStore.write('userId', userId)
      return afterLoad(PULL_AFTER_MS, () => {
        void OfflineEngine.pullAll(userId)
        void warmAssistantChatSnapshot(userId)
      })
    }
    if (sessionStatus !== 'first-run') return
    const previous = keyValueStore.read('userId')
    keyValueStore.remove('userId')
    void OfflineEngine.onLogout(previous)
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
