/** Schedules the server's goal reminders as local notifications, so that they also appear offline. */
import { Capacitor, type PluginListenerHandle } from '@capacitor/core'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { navigateInApp } from '@/core/navigation/inAppPath'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { isNativeApp } from '@/core/platform/platform'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { NotificationsApi, type PendingReminder } from '../NotificationsApi'

const CHANNEL_ID = 'goal-reminders'
const MAX_ID = 2 ** 31 - 1

/**
 * The data of a scheduled goal reminder. Notifications of the focus countdown have no `notificationId`, so
 * `cancelPending` doesn't cancel them.
 */
interface ReminderExtra {
  notificationId?: string
  goalId?: string | null
  type?: string
}

export const mayShowNotifications = async (): Promise<boolean> =>
  (await nativePlugins.localNotifications.checkPermissions()).display === 'granted'

let running: Promise<void> | undefined

/** Replaces the scheduled reminders by those of the server. If these can't be read, nothing changes. */
export async function syncGoalReminders({ afterChange = false } = {}): Promise<void> {
  if (!isNativeApp()) return
  try {
    if (!(await mayShowNotifications())) return
    // A request that is already running may return the reminders from before the change. So wait for it, and then read
    // them again.
    if (afterChange) await running?.catch(() => undefined)
    running ??= replaceReminders().finally(() => (running = undefined))
    await running
  } catch (failure) {
    appLogger.warn('[Notification] 同步失败', { error: failureText(failure) })
  }
}

/** The next user must not see the reminders. */
onSessionEnd('drafts', () => void cancelGoalReminders())

async function cancelGoalReminders(): Promise<void> {
  if (!isNativeApp()) return
  // First cancel at once, because the app may be closed soon. Then cancel what a running request has scheduled
  // meanwhile.
  await cancelPending()
  await running?.catch(() => undefined)
  await cancelPending()
}

async function replaceReminders(): Promise<void> {
  const reminders = await NotificationsApi.getPending()
  await cancelPending()
  const coming = reminders.filter(({ scheduledAt }) => Date.parse(scheduledAt) > Date.now())
  if (coming.length) {
    if (Capacitor.getPlatform() === 'android') await createChannel()
    await nativePlugins.localNotifications.schedule({ notifications: coming.map(toNotification) })
  }
  appLogger.info('[Notification] 同步完成', { count: reminders.length })
}

async function cancelPending(): Promise<void> {
  try {
    const { notifications } = await nativePlugins.localNotifications.getPending()
    const reminders = notifications.filter(({ extra }) => (extra as ReminderExtra | undefined)?.notificationId)
    if (reminders.length)
      await nativePlugins.localNotifications.cancel({ notifications: reminders.map(({ id }) => ({ id })) })
  } catch (failure) {
    appLogger.error('[Notification] 取消闹钟失败', { error: failureText(failure) })
  }
}

const createChannel = (): Promise<void> =>
  nativePlugins.localNotifications.createChannel({
    id: CHANNEL_ID,
    name: '目标提醒',
    description: '目标每日提醒和到期提醒',
    importance: 5,
    visibility: 1,
    sound: 'default',
    vibration: true,
  })

const toNotification = ({ id, title, body, scheduledAt, goalId, type }: PendingReminder) => ({
  id: goalReminderId(id),
  title,
  body,
  schedule: { at: new Date(scheduledAt), allowWhileIdle: true },
  extra: { notificationId: id, goalId, type } satisfies ReminderExtra,
  channelId: CHANNEL_ID,
  smallIcon: 'ic_stat_icon_config',
})

/** Converts the server's id to the 32-bit number that phones need. The same id always gives the same number. */
export function goalReminderId(id: string): number {
  let hash = 0
  for (let index = 0; index < id.length; index++) hash = (Math.imul(hash, 31) + id.charCodeAt(index)) | 0
  return Math.min(Math.abs(hash), MAX_ID)
}

export async function listenGoalReminderClicks(): Promise<PluginListenerHandle | undefined> {
  if (!isNativeApp()) return undefined
  return nativePlugins.localNotifications.addListener('localNotificationActionPerformed', ({ notification }) => {
    const { goalId } = (notification.extra ?? {}) as ReminderExtra
    appLogger.info('[Notification] 通知被点击', { goalId })
    navigateInApp(goalId ? `/goal-detail?id=${encodeURIComponent(goalId)}` : '/')
  })
}

export async function listenGoalReminderDelivery(): Promise<PluginListenerHandle | undefined> {
  if (!isNativeApp()) return undefined
  return nativePlugins.localNotifications.addListener('localNotificationReceived', ({ extra }) => {
    const { notificationId } = (extra ?? {}) as ReminderExtra
    if (!notificationId) return
    NotificationsApi.markSent(notificationId).catch((failure: unknown) =>
      appLogger.error('[Notification] 标记已发送失败', { error: failureText(failure) }),
    )
  })
}
