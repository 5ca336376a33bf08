import { useEffect, useState } from 'react'
import { copyTextToClipboard } from '@/core/text/copyTextToClipboard'

interface CopiedOptions {
  /** How long the mark stays. */
  markMs?: number
  /** Copies something else than the text itself, such as the picture at an address. */
  write?: (text: string) => Promise<boolean>
}

/** Copies, and says for a moment what was copied last. */
export function useCopied({ markMs = 2000, write = copyTextToClipboard }: CopiedOptions = {}) {
  // In an object, so that the same text copied again is marked anew.
  const [last, setLast] = useState<{ text: string }>()
  useEffect(() => {
    if (!last) return undefined
    const timer = setTimeout(() => setLast(undefined), markMs)
    return () => clearTimeout(timer)
  }, [last, markMs])
  return {
    copied: last?.text,
    /** False where the browser refuses: the caller tells the user. */
    copy: async (text: string): Promise<boolean> => {
      const hasWorked = await write(text)
      if (hasWorked) setLast({ text })
      return hasWorked
    },
  }
}
