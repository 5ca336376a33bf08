import { useEffect, useState } from 'react'
import { isNativeApp } from '@/core/platform/platform'

/** If the covered part is smaller than this, the browser's address bar covers it, not a keyboard. */
const KEYBOARD_MIN_PX = 100

/**
 * The height in pixels that a browser's soft keyboard covers. It is 0 in the phone app, which makes the page smaller
 * instead.
 */
export function useKeyboardInset(): number {
  const [inset, setInset] = useState(0)
  useEffect(() => {
    const viewport = window.visualViewport
    if (!viewport || isNativeApp()) return
    const measure = () => {
      const covered = window.innerHeight - viewport.height - viewport.offsetTop
      setInset(covered > KEYBOARD_MIN_PX && viewport.scale === 1 ? Math.round(covered) : 0)
    }
    viewport.addEventListener('resize', measure)
    document.addEventListener('visibilitychange', measure)
    return () => {
      viewport.removeEventListener('resize', measure)
      document.removeEventListener('visibilitychange', measure)
    }
  }, [])
  return inset
}
