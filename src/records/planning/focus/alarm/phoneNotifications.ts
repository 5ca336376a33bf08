/*
 * Translates the countdown's state into calls to the phone's notification plugins. There are two
 * kinds: a silent one that stays in the tray while the countdown runs, and one scheduled to ring
 * at its end. Nothing here remembers what is shown; `phoneNotices` decides when to call and runs
 * the calls one after another. The fixed ids tie each removal to what was shown or scheduled
 * before.
 */
import { appLogger } from '@/core/log/appLogger'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { formatClockTime } from '@/core/text/dateTexts'
import type { CountdownState } from '../countdownRules'

const FOCUS_END_ID = 9001
const ONGOING_ID = 9002
const REST_END_ID = 9003

/**
 * Android keeps a channel's importance and vibration as first created, so other settings take
 * effect only under a new id.
 */
const ALERT_CHANNEL = 'countdown-alert-v2'
const EARLIER_ALERT_CHANNEL = 'countdown-alert'
const ONGOING_CHANNEL = 'countdown-ongoing'

const ignore = () => undefined

/**
 * Asks the phone each time, because the user can change the permission in the system settings at
 * any moment.
 */
async function mayNotify(): Promise<boolean> {
  return (await nativePlugins.localNotifications.checkPermissions()).display === 'granted'
}

/**
 * Asks for the permission to show notifications, if the user hasn't given it yet. Phones show this question only once.
 */
export async function askToNotify(): Promise<void> {
  if (!(await mayNotify())) await nativePlugins.localNotifications.requestPermissions()
}

/**
 * May run repeatedly: creating a channel that exists leaves it as it is, and a failed deletion of
 * the earlier one is ignored.
 */
export async function prepareAlertChannel(): Promise<void> {
  const { localNotifications } = nativePlugins
  await localNotifications.createChannel({
    id: ALERT_CHANNEL,
    name: '专注倒计时',
    description: '专注倒计时结束提醒',
    importance: 5,
    visibility: 1,
    vibration: true,
  })
  await localNotifications.deleteChannel({ id: EARLIER_ALERT_CHANNEL }).catch(ignore)
}

/** Shows the running countdown in the phone's notification tray. */
export async function showOngoing(state: CountdownState): Promise<void> {
  const { mode, phase, todoTitle, targetEndTime, startedAt } = state
  const isRest = phase === 'resting'
  const ends = `预计 ${formatClockTime(targetEndTime)} 结束`
  const text = mode === 'stopwatch' ? '正计时进行中' : isRest ? `休息中，${ends}` : ends
  const notice = { title: isRest ? '休息中' : '专注中', body: withTitle(todoTitle, text) }
  try {
    // The phone counts by itself from these times, up from `startAt` or down to `endAt`, so no
    // update is needed each second.
    const time = mode === 'stopwatch' ? { startAt: startedAt } : { endAt: targetEndTime }
    await nativePlugins.countdownNotification.show({ ...notice, ...time })
  } catch {
    await showStillOngoing(notice)
  }
}

/**
 * For older phone apps, which can't show the remaining time in a notification. The notification shows the end time
 * instead.
 */
async function showStillOngoing(notice: { title: string; body: string }): Promise<void> {
  if (!(await mayNotify())) return
  const { localNotifications } = nativePlugins
  await localNotifications.createChannel({
    id: ONGOING_CHANNEL,
    name: '专注倒计时（常驻）',
    description: '专注进行中在通知栏显示剩余时间',
    importance: 2,
    visibility: 1,
    vibration: false,
  })
  // Uses the id that `hideOngoing` cancels. The notification is `ongoing` and not removed by a
  // tap, so it has to be cancelled. Its time is one second ahead, so it appears almost at once.
  const notification = {
    ...notice,
    id: ONGOING_ID,
    schedule: { at: new Date(Date.now() + 1000) },
    channelId: ONGOING_CHANNEL,
    ongoing: true,
    autoCancel: false,
    silent: true,
    extra: { type: 'countdown-ongoing' },
  }
  await localNotifications.schedule({ notifications: [notification] })
}

export async function hideOngoing(): Promise<void> {
  // Either variant may be showing, so both are removed. If `hide` fails, the error is ignored;
  // otherwise the `cancel` below would be skipped.
  await nativePlugins.countdownNotification.hide().catch(ignore)
  await nativePlugins.localNotifications.cancel({ notifications: [{ id: ONGOING_ID }] })
}

/**
 * Schedules the notification that rings when the focus or the rest ends. Returns false if the user doesn't allow
 * notifications.
 */
export async function scheduleEndNotification({ phase, targetEndTime, todoTitle }: CountdownState): Promise<boolean> {
  if (!(await mayNotify())) {
    appLogger.info('[CountdownNotification] 通知权限未授予，到期通知无法显示')
    // With false, `phoneNotices` doesn't note this end as planned, so `hasPhoneRung` doesn't
    // silence the app's own alarm on its account.
    return false
  }
  await prepareAlertChannel()
  const { localNotifications } = nativePlugins
  // If the check fails, `exactAlarm` is undefined. That is only logged, and the notification is
  // scheduled all the same.
  const exactAlarm = await localNotifications.checkExactNotificationSetting().catch(ignore)
  if (exactAlarm?.exact_alarm !== 'granted')
    appLogger.info('[CountdownNotification] 精确闹钟权限未授予，到期通知可能延迟', { exactAlarm })
  // The listener in `phoneNotices` recognizes the notification by `extra.type` and stores
  // `extra.endTime`, which `hasPhoneRung` later compares with the countdown's end.
  const notification = {
    id: phase === 'resting' ? REST_END_ID : FOCUS_END_ID,
    title: '专注时间到！',
    body: withTitle(todoTitle, '专注时间到，休息一下吧'),
    schedule: { at: new Date(targetEndTime), allowWhileIdle: true },
    channelId: ALERT_CHANNEL,
    extra: { type: 'countdown-end', endTime: targetEndTime },
  }
  await localNotifications.schedule({ notifications: [notification] })
  return true
}

/**
 * Cancels both ids, because the phase may have changed since the notification was scheduled.
 */
export const cancelEndNotification = (): Promise<void> =>
  nativePlugins.localNotifications.cancel({ notifications: [{ id: FOCUS_END_ID }, { id: REST_END_ID }] })

const withTitle = (todoTitle: string, text: string): string => (todoTitle ? `${todoTitle} · ${text}` : text)
