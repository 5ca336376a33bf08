import { useEffect, useState } from 'react'
import { copyTextToClipboard } from '@/core/text/copyTextToClipboard'

interface CopiedOptions {
  /** How long `copied` is set. */
  markMs?: number
  /** Copies something other than the text itself, for example the picture at a URL. */
  write?: (text: string) => Promise<boolean>
}

/** Copies a text and returns it as `copied` for a moment, so that its button can show a tick. */
export function useCopied({ markMs = 2000, write = copyTextToClipboard }: CopiedOptions = {}) {
  // An object, so that copying the same text again restarts the timer.
  const [last, setLast] = useState<{ text: string }>()
  useEffect(() => {
    if (!last) return undefined
    const timer = setTimeout(() => setLast(undefined), markMs)
    return () => clearTimeout(timer)
  }, [last, markMs])
  return {
    copied: last?.text,
    /** Resolves to false if the browser refuses. The caller has to tell the user. */
    copy: async (text: string): Promise<boolean> => {
      const hasWorked = await write(text)
      if (hasWorked) setLast({ text })
      return hasWorked
    },
  }
}
