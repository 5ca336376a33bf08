import { useEffect } from 'react'
import { useAuth } from '@/auth/useAuth'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { isNativeApp } from '@/core/platform/platform'
import { subscribeLocalFirstInvalidation } from '@/localdata/queryCache/markCacheStale'
import {
  listenGoalReminderClicks,
  listenGoalReminderDelivery,
  syncGoalReminders,
} from '@/services/notices/goalReminders'
import { consumePendingPushClick, initPushNotifications } from '@/services/notices/pushNotifications'
import { onAppResume } from './watchAppState'

/** Push messages and goal reminders in the phone app. */
export function PushBootstrap() {
  const { isAuthenticated } = useAuth()

  useEffect(() => {
    if (!isNativeApp()) return
    const listeners = [listenGoalReminderClicks(), listenGoalReminderDelivery()]
    return () =>
      listeners.forEach((listener) => {
        listener.then((handle) => handle?.remove()).catch(() => undefined)
      })
  }, [])

  useEffect(() => {
    if (!isNativeApp()) return
    const start = (onResume: boolean) => {
      if (!isAuthenticated) return
      void syncGoalReminders()
      initPushNotifications({ onResume }).catch((failure: unknown) =>
        appLogger.error('[Push] 初始化失败', { error: failureText(failure) }),
      )
    }
    start(false)
    return onAppResume(() => {
      start(true)
      if (!isAuthenticated) void consumePendingPushClick()
    })
  }, [isAuthenticated])

  // While the app is closed, the phone shows the reminders that were scheduled before. So they are scheduled again after
  // each change of the goals.
  useEffect(() => {
    if (!isNativeApp() || !isAuthenticated) return
    return subscribeLocalFirstInvalidation((namespace, haveRecordsChanged) => {
      if (namespace === 'goals' ? haveRecordsChanged : namespace === 'assistant-settings')
        void syncGoalReminders({ afterChange: true })
    })
  }, [isAuthenticated])
  return null
}
