import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { userTabStore } from '@/core/session/userStore'

const AFTER_MS = 120

/**
 * A ref for what scrolls. Each view finds the place again where it was left, as long as the tab is open, unless the
 * address leads to another one.
 */
export function useKeptScroll(view: string, isReady: boolean, isLedElsewhere = false) {
  const key = `velmorine:remote-job-list-scroll:v1:${view}`
  const [box, setBox] = useState<HTMLElement | null>(null)
  const restored = useRef('')

  useLayoutEffect(() => {
    if (!box || !isReady || restored.current === key) return
    restored.current = key
    if (!isLedElsewhere) box.scrollTo({ top: Number(userTabStore.read(key)) || 0 })
  }, [box, isReady, isLedElsewhere, key])

  useEffect(() => {
    if (!box) return undefined
    let top: number | undefined
    let timer: ReturnType<typeof setTimeout> | undefined
    const keep = () => {
      if (top !== undefined) userTabStore.write(key, String(Math.max(0, Math.round(top))))
      top = undefined
    }
    const scrolled = () => {
      // Another view begins at the top; that says nothing of this one.
      if (restored.current !== key) return
      top = box.scrollTop
      clearTimeout(timer)
      timer = setTimeout(keep, AFTER_MS)
    }
    box.addEventListener('scroll', scrolled, { passive: true })
    return () => {
      box.removeEventListener('scroll', scrolled)
      clearTimeout(timer)
      keep()
    }
  }, [box, key])
  return setBox
}
