/*
 * Runs the alarm inside the app when a countdown ends, unless the phone has already rung for the
 * same end time. The signals start together, and each has a time limit. `prepareCountdownEnd`
 * loads the ringtone beforehand, so that it can play offline.
 */
import { appLogger } from '@/core/log/appLogger'
import type { CountdownState } from '../countdownRules'
import { flashTitle } from '../countdownTitle'
import { RingtoneSettingsStore } from '../ringtoneSettings'
import { showEndNotification } from './browserNotifications'
import { hasPhoneRung } from './phoneNotices'
import { loadRingtone, playRingtone, stopRingtone } from './playRingtone'
import { stopVibrating, vibrate } from './vibrate'

const SILENT_FLASH_MS = 5_000
const MAX_ALARM_MS = 20_000
const MAX_VIBRATION_MS = 3_000

/** The alarm settings of the countdown's todo. Where the todo has none, the user's general settings apply. */
function alarmOf(state: CountdownState) {
  const settings = RingtoneSettingsStore.getState()
  return {
    ringtoneId: state.ringtoneId ?? settings.ringtoneId,
    isLoud: state.ringtoneEnabled ?? settings.ringtoneEnabled,
    vibrates: state.vibrationEnabled ?? settings.vibrationEnabled,
    notifies: settings.notificationEnabled,
  }
}

export function prepareCountdownEnd(state: CountdownState): void {
  const { isLoud, ringtoneId } = alarmOf(state)
  if (isLoud) loadRingtone(ringtoneId)
}

/** Signals that the time is up: by a notification, the flashing title, a ringtone and vibration. */
export function ringCountdownEnd(state: CountdownState): void {
  if (hasPhoneRung(state.targetEndTime)) {
    appLogger.info('[CountdownAlert] 原生到期通知已提醒，跳过应用内提醒')
    return
  }
  const alarm = alarmOf(state)
  const { isLoud, vibrates, notifies } = alarm
  appLogger.info('[CountdownAlert] 触发提醒', alarm)

  if (notifies) void showEndNotification(state.todoTitle)
  const stopFlashing = flashTitle()
  // `stopRingtone` doesn't call the ringtone's `onEnd`, so this timer has to stop the flashing
  // itself. A ringtone of 30 seconds is cut off at 20.
  const latestEnd = setTimeout(
    () => {
      if (isLoud) stopRingtone()
      stopFlashing()
    },
    isLoud ? MAX_ALARM_MS : SILENT_FLASH_MS,
  )
  if (isLoud)
    playRingtone(alarm.ringtoneId, () => {
      // Left running, the timer could later stop a ringtone that was started in the meantime.
      clearTimeout(latestEnd)
      stopFlashing()
    })
  if (vibrates) {
    // The pattern lasts 1,000 ms and the phone's vibration 2,000 ms, both within the limit of
    // 3,000.
    vibrate(2000, [200, 100, 200, 100, 400])
    setTimeout(stopVibrating, MAX_VIBRATION_MS)
  }
}
