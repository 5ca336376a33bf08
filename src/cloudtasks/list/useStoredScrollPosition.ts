import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { userTabStore } from '@/core/session/userStore'

const AFTER_MS = 120

/**
 * Stores the scroll position of each `view` until the browser tab is closed, and restores it when the view is opened
 * again. If the URL names a section (`opensSection`), the page scrolls to that section instead. Returns a ref for the
 * scroll container.
 */
export function useStoredScrollPosition(view: string, isReady: boolean, opensSection = false) {
  const key = `velmorine:remote-job-list-scroll:v1:${view}`
  const [box, setBox] = useState<HTMLElement | null>(null)
  const restored = useRef('')

  useLayoutEffect(() => {
    if (!box || !isReady || restored.current === key) return
    restored.current = key
    if (!opensSection) box.scrollTo({ top: Number(userTabStore.read(key)) || 0 })
  }, [box, isReady, opensSection, key])

  useEffect(() => {
    if (!box) return undefined
    let top: number | undefined
    let timer: ReturnType<typeof setTimeout> | undefined
    const keep = () => {
      if (top !== undefined) userTabStore.write(key, String(Math.max(0, Math.round(top))))
      top = undefined
    }
    const scrolled = () => {
      // Until the position of a new `view` is restored, its list is at the top. Saving that would overwrite the stored
      // position.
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
