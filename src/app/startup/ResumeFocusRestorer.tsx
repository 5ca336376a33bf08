import { useEffect } from 'react'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { isNativeApp } from '@/core/platform/platform'
import { onAppResume } from './watchAppState'

const SETTLE_MS = 300
const REFOCUS_MS = 100
const TAKES_TEXT = 'input, textarea, iframe, [contenteditable="true"]'

/** After the user returns from another app, a focused field ignores the keyboard until it is focused again. */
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
