import { appLogger } from '@/core/log/appLogger'
import { failureText, isAbortLikeError } from '@/core/log/networkFailures'
import { CDN_BASE_URL } from '@/core/platform/cdnHost'
import { watchMediaElement } from '@/media/watchMediaElements'
import { RINGTONES } from '../ringtoneSettings'

const ALARM_VOLUME = 0.8

const loaded = new Map<string, HTMLAudioElement>()
let current: HTMLAudioElement | undefined

/** Preloads a ringtone, because the device may be offline when it has to ring. */
export function loadRingtone(id: string): HTMLAudioElement {
  const known = RINGTONES.find((ringtone) => ringtone.id === id)
  if (!known) appLogger.warn('[Ringtone] 无效铃声 ID，回退到默认铃声', { id })
  const { file } = known ?? RINGTONES[0]
  const ready = loaded.get(file)
  if (ready && !ready.error) return ready
  const sound = new Audio(`${CDN_BASE_URL}/ringtones/${file}`)
  sound.preload = 'auto'
  // A sound with the role 'guidance' doesn't pause white noise.
  watchMediaElement(sound, 'guidance')
  loaded.set(file, sound)
  return sound
}

/**
 * Plays a ringtone once and stops the one before. `onEnd` is called when it has ended or can't be played, but not if
 * `stopRingtone` or the next ringtone stops it.
 */
export function playRingtone(id: string, onEnd: () => void, volume = ALARM_VOLUME): void {
  stopRingtone()
  const sound = loadRingtone(id)
  const { src } = sound
  current = sound
  sound.volume = volume
  sound.currentTime = 0
  const end = () => {
    if (current !== sound) return
    stopRingtone()
    onEnd()
  }
  sound.onended = end
  sound.onerror = end
  // If another sound interrupts the ringtone, the alarm is over. During a recording or a call, the ringtone can't even
  // start (`currentTime` is 0). The alarm then isn't over: the window's title still flashes.
  sound.onpause = () => sound.paused && sound.currentTime > 0 && end()
  sound
    .play()
    .then(() => appLogger.info('[Ringtone] 播放音频文件铃声', { src }))
    .catch((failure) => {
      // The user or a newer sound has stopped the ringtone, so this is no failure.
      if (isAbortLikeError(failure)) return
      appLogger.warn('[Ringtone] 音频文件铃声播放失败', { src, error: failureText(failure) })
      end()
    })
}

export function stopRingtone(): void {
  current?.pause()
  current = undefined
}
