import { appLogger } from '@/core/log/appLogger'
import { followElement } from '@/media/followElements'

export interface PlayedClip {
  /** Fulfils once: at its end, a failure or a pause. */
  ended: Promise<void>
  stop: () => void
}

/** A refused player may only have been asked too early. */
const SECOND_TRY_MS = 1200

/** Plays one sound. What can't be played counts as ended: a session goes on in silence. */
export function playClip(url: string, { isPatient }: { isPatient: boolean }): PlayedClip {
  const element = new Audio(url)
  followElement(element, 'guidance')
  element.preload = 'auto'
  element.volume = 1
  let hasEnded = false
  let finish!: () => void
  const ended = new Promise<void>((resolve) => {
    finish = resolve
  })
  const end = () => {
    if (hasEnded) return
    hasEnded = true
    element.pause()
    // Web views refuse new players while some dozens hold a source.
    element.removeAttribute('src')
    element.load()
    finish()
  }
  element.addEventListener('ended', end)
  element.addEventListener('pause', end)
  element.addEventListener('error', () => {
    if (hasEnded) return
    if (isPatient)
      appLogger.warn('[Voice] 音频加载或解码失败', {
        url: unsigned(url),
        code: element.error?.code,
        message: element.error?.message,
      })
    end()
  })
  element
    .play()
    .catch(async (refusal: unknown) => {
      if (hasEnded) return
      if (!isPatient) throw refusal
      await readiness(element)
      if (!hasEnded) await element.play()
    })
    .catch((refusal: unknown) => {
      if (hasEnded) return
      if (isPatient) appLogger.warn('[Voice] 音频播放失败，已跳过', { url: unsigned(url), error: String(refusal) })
      end()
    })
  return { ended, stop: end }
}

/** An address for the log: what follows the question mark may open the file. */
const unsigned = (url: string): string => url.split('?')[0]!

function readiness(element: HTMLAudioElement): Promise<void> {
  if (element.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA) return Promise.resolve()
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, SECOND_TRY_MS)
    const isReady = () => {
      clearTimeout(timer)
      resolve()
    }
    for (const event of ['loadeddata', 'canplay', 'error']) element.addEventListener(event, isReady, { once: true })
  })
}
