import { useEffect } from 'react'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { isNativeApp } from '@/core/platform/platform'
import { onAppResume } from './watchAppState'

const SETTLE_MS = 300
const REFOCUS_MS = 100
const TAKES_TEXT = 'input, textarea, iframe, [contenteditable="true"]'

/**
 * Focuses the current field again when the user returns from another app. Otherwise the field would ignore the
 * keyboard.
 */
export function ResumeFocusRestorer() {
  useEffect(() => {
    if (!isNativeApp()) return
    let timer: ReturnType<typeof setTimeout> | undefined
    const restore = () => {
      const focused = document.activeElement
      if (focused instanceof HTMLElement && focused.matches(TAKES_TEXT)) {
        focused.blur()
        timer = setTimeout(() => focused.focus(), REFOCUS_MS)
      } else nativePlugins.keyboard.hide().catch(() => undefined)
    }
    const stop = onAppResume(() => {
      timer = setTimeout(restore, SETTLE_MS)
    })
    return () => {
      stop()
      clearTimeout(timer)
    }
  }, [])
  return null
}
