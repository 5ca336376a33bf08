import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { userTabStore } from '@/core/session/userStore'

const AFTER_MS = 120

/**
 * Returns a ref for the scroll container. Each `view` gets its last scroll position back while the browser tab is open,
 * unless the URL leads to another position (`isLedElsewhere`).
 */
export function useStoredScrollPosition(view: string, isReady: boolean, isLedElsewhere = false) {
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
