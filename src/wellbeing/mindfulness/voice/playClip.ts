import { appLogger } from '@/core/log/appLogger'
import { watchMediaElement } from '@/media/watchMediaElements'

export interface PlayedClip {
  /** Resolves when the clip has ended, failed or was paused. */
  ended: Promise<void>
  stop: () => void
}

/** If the browser refuses to play a clip, the app tries again when it is loaded, or at the latest after this time. */
const SECOND_TRY_MS = 1200

/** Plays one clip. A clip that can't be played counts as ended, so that the exercise continues without it. */
export function playClip(url: string, { isPatient }: { isPatient: boolean }): PlayedClip {
  const element = new Audio(url)
  watchMediaElement(element, 'guidance')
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
    // Removes the source. On phones, only a few dozen audio elements can have a source at the same time.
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
      await waitUntilPlayable(element)
      if (!hasEnded) await element.play()
    })
    .catch((refusal: unknown) => {
      if (hasEnded) return
      if (isPatient) appLogger.warn('[Voice] 音频播放失败，已跳过', { url: unsigned(url), error: String(refusal) })
      end()
    })
  return { ended, stop: end }
}

/** Removes the query string from a logged URL, because it may contain a signature that gives access to the file. */
const unsigned = (url: string): string => url.split('?')[0]!

function waitUntilPlayable(element: HTMLAudioElement): Promise<void> {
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
