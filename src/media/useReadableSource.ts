import { useState } from 'react'
import { corsMediaSource } from '@/core/platform/corsMedia'

/** The source for a player. Some hosts refuse to be read by other pages, but let the medium play all the same. */
export function useReadableSource(url: string) {
  const [refused, setRefused] = useState<string>()
  const readable = corsMediaSource(url)
  const canTryPlainly = readable.src !== url && refused !== url
  return {
    source: refused === url ? { src: url } : readable,
    /** To be asked after an error; false when nothing is left to try. */
    tryPlainly: (): boolean => {
      if (canTryPlainly) setRefused(url)
      return canTryPlainly
    },
  }
}
