import { createSilentWavUrl } from '@/media/audio/createSilentWavUrl'

/** A silent loop. With the screen off, a phone keeps the app running only while it plays audio. */
let keepAlive: HTMLAudioElement | null = null

/** Call this in the event handler of the tap that starts the exercise. Some browsers refuse to play audio later. */
export function startVoiceKeepAlive(): void {
  if (keepAlive) return
  const element = new Audio(createSilentWavUrl({ sampleRate: 44_100, bits: 16, durationSeconds: 1 }))
  element.loop = true
  // At volume 0 the phone treats the element as silent and stops it.
  element.volume = 0.01
  keepAlive = element
  element.play().catch(() => {
    if (keepAlive === element) keepAlive = null
  })
}

export function stopVoiceKeepAlive(): void {
  const element = keepAlive
  keepAlive = null
  element?.pause()
  element?.removeAttribute('src')
  element?.load()
}
