/*
 * Turns a share token into a link on the clipboard and keeps that token as the mark for two
 * seconds. `write` reports the result without a message, and `copy` adds the toasts.
 */
import { useEffect, useRef, useState } from 'react'
import { toast } from 'sonner'
import { copyTextToClipboard } from '@/core/text/copyTextToClipboard'
import { shareLink } from './shareLink'

const SHOWN_MS = 2000

/** Copies links, and marks the one that was just copied. */
export function useCopiedMark() {
  const [copied, setCopied] = useState<string>()
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])
  /** False where the browser refuses. */
  const write = async (token: string): Promise<boolean> => {
    if (!(await copyTextToClipboard(shareLink(token)))) return false
    // Without this, the timer of an earlier copy would remove the new mark too soon.
    clearTimeout(timer.current)
    setCopied(token)
    timer.current = setTimeout(() => setCopied(undefined), SHOWN_MS)
    return true
  }
  const copy = async (token: string) => {
    if (await write(token)) toast.success('分享链接已复制')
    else toast.error('复制失败，请手动复制')
  }
  return { copied, write, copy }
}
