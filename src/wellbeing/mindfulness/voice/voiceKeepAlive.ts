import { createSilentWavUrl } from '@/media/audio/createSilentWavUrl'

/** Silence in a loop. With the screen off a phone lets the app go on only while something plays. */
let keepAlive: HTMLAudioElement | null = null

/** To be called within the tap that starts a session: some browsers let nothing sound after a wait. */
export function startVoiceKeepAlive(): void {
  if (keepAlive) return
  const element = new Audio(createSilentWavUrl({ sampleRate: 44_100, bits: 16, durationSeconds: 1 }))
  element.loop = true
  // A player at 0 counts as silent, and the phone stops it.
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
