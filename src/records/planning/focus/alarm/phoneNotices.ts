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

/**
 * Once the user has left the phone app, its page may sleep: the phone itself shows the countdown and rings at its end.
 * When they come back both are taken away, and the app rings by itself.
 */

const RUNG_KEY = 'countdown-native-alert-fired'

/** The end that the phone has been told to ring at. */
let planned: { endTime: number } | undefined
let shownEnd = 'none'
let shownOngoing = 'hidden'

/** One step after the other: leaving and coming straight back would else withdraw what is only being planned. */
let queue = Promise.resolve()
const next = (step: () => Promise<void>, failed: string): void => {
  queue = queue
    .then(step)
    .catch((failure) => appLogger.warn(`[CountdownNotification] ${failed}`, { error: failureText(failure) }))
}

export function startPhoneNotices(): void {
  if (!isNativeApp()) return
  next(prepareAlertChannel, '创建通知频道失败')
  next(async () => {
    await nativePlugins.localNotifications.addListener('localNotificationReceived', ({ extra }) => {
      if (extra?.type !== 'countdown-end') return
      // It may arrive when the rest has begun already, whose own end is still to ring.
      keyValueStore.write(RUNG_KEY, String(extra.endTime))
      appLogger.info('[CountdownNotification] 原生到期通知已在后台触发')
    })
  }, '注册触发监听失败')
  AppActivityStore.subscribe(sync)
  CountdownStore.subscribe(sync)
}

/** A countdown starts. Without the permission for notifications its end is heard when the app is opened. */
export function armPhoneAlarm(): void {
  keyValueStore.remove(RUNG_KEY)
  if (isNativeApp()) next(askToNotify, '请求通知权限失败')
}

/** The phone has rung for this end, or is about to. */
export const hasPhoneRung = (endTime: number): boolean =>
  keyValueStore.read(RUNG_KEY) === String(endTime) || (isAway() && planned?.endTime === endTime)

const isAway = (): boolean => isNativeApp() && !AppActivityStore.getSnapshot().foreground

/** Called with every second that passes; the phone hears only of what has changed for it. */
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
    // What has rung while the user was away stays in the tray for them.
    if (planned && !(isAway() && planned.endTime <= Date.now())) await cancelEndNotification()
    planned = undefined
    if (state && (await scheduleEndNotification(state))) planned = { endTime: state.targetEndTime }
  }, '调度到期通知失败')
}
