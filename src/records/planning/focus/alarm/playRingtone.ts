import { appLogger } from '@/core/log/appLogger'
import { failureText, isAbortLikeError } from '@/core/log/networkFailures'
import { CDN_BASE_URL } from '@/core/platform/cdnHost'
import { RINGTONES } from '../ringtoneSettings'

const ALARM_VOLUME = 0.8

let current: HTMLAudioElement | undefined

/** Plays a ringtone once, in place of the one before. The end is told once, also when nothing could be heard. */
export function playRingtone(id: string, onEnd?: () => void): void {
  const known = RINGTONES.find((ringtone) => ringtone.id === id)
  if (!known) appLogger.warn('[Ringtone] 无效铃声 ID，回退到默认铃声', { id })
  const src = `${CDN_BASE_URL}/ringtones/${(known ?? RINGTONES[0]).file}`

  stopRingtone()
  const sound = new Audio(src)
  current = sound
  sound.volume = ALARM_VOLUME
  let hasEnded = false
  const end = () => {
    if (hasEnded) return
    hasEnded = true
    if (current === sound) current = undefined
    onEnd?.()
  }
  sound.addEventListener('ended', end)
  sound.addEventListener('error', end)
  sound
    .play()
    .then(() => appLogger.info('[Ringtone] 播放音频文件铃声', { src }))
    .catch((failure) => {
      // A newer sound, or the user, has cut it short.
      if (!isAbortLikeError(failure))
        appLogger.warn('[Ringtone] 音频文件铃声播放失败', { src, error: failureText(failure) })
      end()
    })
}

export function stopRingtone(): void {
  current?.pause()
  current?.removeAttribute('src')
  current = undefined
}
