import { useState } from 'react'
import { corsMediaSource } from '@/core/platform/corsMedia'

/**
 * The source of an audio or video player. With CORS the app can also read the sound and the pictures, but not every
 * host allows that.
 */
export function useCorsSource(url: string) {
  const [refused, setRefused] = useState<string>()
  const readable = corsMediaSource(url)
  const canRetry = readable.src !== url && refused !== url
  return {
    source: refused === url ? { src: url } : readable,
    /** Call after a playback error. Retries without CORS; returns false when nothing is left to try. */
    retryWithoutCors: (): boolean => {
      if (canRetry) setRefused(url)
      return canRetry
    },
  }
}
