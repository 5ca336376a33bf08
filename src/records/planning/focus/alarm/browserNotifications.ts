import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { isDesktopWeb } from '@/core/platform/platform'

const isSupported = (): boolean => typeof Notification !== 'undefined'

export const getNotificationPermission = (): NotificationPermission | 'unsupported' =>
  isSupported() ? Notification.permission : 'unsupported'

/** Asks for the permission to show notifications, unless the user has decided before. */
export async function requestNotificationPermission(): Promise<NotificationPermission | 'unsupported'> {
  const known = getNotificationPermission()
  if (!isDesktopWeb()) return 'unsupported'
  return known === 'default' ? Notification.requestPermission().catch(() => 'denied' as const) : known
}

/** Shows a notification that the time is up, for a user in another window. It stays until the user closes it. */
export async function showEndNotification(todoTitle: string): Promise<void> {
  const permission = getNotificationPermission()
  if (!isDesktopWeb() || permission !== 'granted') {
    appLogger.info('[CountdownAlert] 跳过浏览器通知', { permission })
    return
  }
  const options = {
    body: [todoTitle, '倒计时已结束，', '休息一下吧'].filter(Boolean).join('\n'),
    icon: '/icon-192.png',
    tag: 'focus-complete',
    requireInteraction: true,
  }
  try {
    // The service worker shows the notification if possible: a click then opens the app even if this page has been
    // closed.
    const worker = await navigator.serviceWorker?.getRegistration()
    if (worker?.active) return await worker.showNotification('岚汐记', options)
  } catch (failure) {
    appLogger.warn('[CountdownAlert] Service Worker 通知失败，回退到页面通知', { error: failureText(failure) })
  }
  try {
    const notification = new Notification('岚汐记', options)
    notification.onclick = () => {
      window.focus()
      notification.close()
    }
  } catch (failure) {
    appLogger.error('[CountdownAlert] 浏览器通知创建失败', { error: failureText(failure) })
  }
}
