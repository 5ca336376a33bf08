import { AppActivityStore } from '@/core/activity/AppActivityStore'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { isNativeApp } from '@/core/platform/platform'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { isCounting, type CountdownState } from '../countdownRules'
import { CountdownStore } from '../CountdownStore'
import {
  askToNotify,
  cancelEndNotification,
  hideOngoing,
  prepareAlertChannel,
  scheduleEndNotification,
  showOngoing,
} from './phoneNotifications'

/** Stores the end time of the countdown for which the phone has rung, so that the app doesn't ring for it again. */
const RUNG_KEY = 'countdown-native-alert-fired'

/** The countdown's end for which a notification is scheduled. */
let planned: { endTime: number } | undefined
let shownEnd = 'none'
let shownOngoing = 'hidden'

/**
 * Runs the steps one after another. Otherwise a user who leaves and returns at once would cancel the notification
 * before it is scheduled, and the phone would ring although the app is open.
 */
let queue = Promise.resolve()
const next = (step: () => Promise<void>, failed: string): void => {
  queue = queue
    .then(step)
    .catch((failure) => appLogger.warn(`[CountdownNotification] ${failed}`, { error: failureText(failure) }))
}

/**
 * The phone may suspend the app's page while the app is in the background. So notifications of the phone then show the
 * countdown and ring at its end. When the user returns, they are removed, and the app itself rings.
 */
export function startPhoneNotices(): void {
  if (!isNativeApp()) return
  next(prepareAlertChannel, '创建通知频道失败')
  next(async () => {
    await nativePlugins.localNotifications.addListener('localNotificationReceived', ({ extra }) => {
      if (extra?.type !== 'countdown-end') return
      // Stores the end time, not only that the phone has rung. This event may arrive when the rest has already started,
      // and the app still has to ring at the end of the rest.
      keyValueStore.write(RUNG_KEY, String(extra.endTime))
      appLogger.info('[CountdownNotification] 原生到期通知已在后台触发')
    })
  }, '注册触发监听失败')
  AppActivityStore.subscribe(sync)
  CountdownStore.subscribe(sync)
}

/**
 * Called when a countdown starts. Asks for the permission to show notifications: without it, the alarm only rings once
 * the app is opened again.
 */
export function armPhoneAlarm(): void {
  keyValueStore.remove(RUNG_KEY)
  if (isNativeApp()) next(askToNotify, '请求通知权限失败')
}

/** Whether the phone has rung for the countdown that ends at `endTime`, or is about to. */
export const hasPhoneRung = (endTime: number): boolean =>
  keyValueStore.read(RUNG_KEY) === String(endTime) || (isAway() && planned?.endTime === endTime)

const isAway = (): boolean => isNativeApp() && !AppActivityStore.getSnapshot().foreground

/** Called every second. Changes the notifications only when something that they show has changed. */
function sync(): void {
  const state = CountdownStore.getState()
  const isShown = isAway() && isCounting(state)
  syncOngoing(isShown ? state : undefined)
  syncEnd(isShown && state.mode !== 'stopwatch' && state.targetEndTime > 0 ? state : undefined)
}

function syncOngoing(state: CountdownState | undefined): void {
  const key = state ? [state.todoId, state.mode, state.phase, state.targetEndTime, state.startedAt].join('|') : 'hidden'
  if (key === shownOngoing) return
  shownOngoing = key
  if (state) next(() => showOngoing(state), '展示常驻倒计时通知失败')
  else next(hideOngoing, '取消常驻倒计时通知失败')
}

function syncEnd(state: CountdownState | undefined): void {
  const key = state ? `${state.phase}|${state.targetEndTime}` : 'none'
  if (key === shownEnd) return
  shownEnd = key
  next(async () => {
    // A notification that has rung while the user was away stays in the phone's tray.
    if (planned && !(isAway() && planned.endTime <= Date.now())) await cancelEndNotification()
    planned = undefined
    if (state && (await scheduleEndNotification(state))) planned = { endTime: state.targetEndTime }
  }, '调度到期通知失败')
}
