import { useEffect } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { isDesktopWeb } from '@/core/platform/platform'

/** The service worker only handles clicks on notifications. It intercepts no requests and caches nothing. */
export function ServiceWorkerRegistrar() {
  useEffect(() => {
    if (!isDesktopWeb() || !('serviceWorker' in navigator)) return
    navigator.serviceWorker.register('/sw.js', { scope: '/', updateViaCache: 'none' }).then(
      ({ scope }) => appLogger.info('[Notification] Service Worker 注册成功', { scope }),
      (failure: unknown) => appLogger.error('[Notification] Service Worker 注册失败', { error: failureText(failure) }),
    )
  }, [])
  return null
}
