import { appLogger } from '@/core/log/appLogger'
import type { CountdownState } from '../countdownRules'
import { flashTitle } from '../countdownTitle'
import { RingtoneSettingsStore } from '../ringtoneSettings'
import { showEndNotification } from './browserNotifications'
import { hasPhoneRung } from './phoneNotices'
import { playRingtone, stopRingtone } from './playRingtone'
import { stopVibrating, vibrate } from './vibrate'

const SILENT_FLASH_MS = 5_000
const LONGEST_MS = 20_000
const LONGEST_VIBRATION_MS = 3_000

/** The time is up: heard, felt and seen, as the todo or else the settings want it. */
export function ringCountdownEnd(state: CountdownState): void {
  if (hasPhoneRung(state.targetEndTime)) {
    appLogger.info('[CountdownAlert] 原生到期通知已提醒，跳过应用内提醒')
    return
  }
  const settings = RingtoneSettingsStore.getState()
  const isLoud = state.ringtoneEnabled ?? settings.ringtoneEnabled
  const vibrates = state.vibrationEnabled ?? settings.vibrationEnabled
  appLogger.info('[CountdownAlert] 触发提醒', { isLoud, vibrates, notification: settings.notificationEnabled })

  if (settings.notificationEnabled) void showEndNotification(state.todoTitle)
  const stopFlashing = flashTitle()
  const latestEnd = setTimeout(
    () => {
      if (isLoud) stopRingtone()
      stopFlashing()
    },
    isLoud ? LONGEST_MS : SILENT_FLASH_MS,
  )
  if (isLoud)
    playRingtone(state.ringtoneId ?? settings.ringtoneId, () => {
      clearTimeout(latestEnd)
      stopFlashing()
    })
  if (vibrates) {
    vibrate(2000, [200, 100, 200, 100, 400])
    setTimeout(stopVibrating, LONGEST_VIBRATION_MS)
  }
}
