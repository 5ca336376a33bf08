import { useEffect, useLayoutEffect, useState, type RefObject } from 'react'
import { COMPOSER_LINE_REM, COMPOSER_MAX_REM } from '../dock/composerSizes'

/** The height of three lines. From this height on, the large editor is offered. */
const TALL_REM = 5.75

/** Lets the field grow with its text up to a maximum, then it scrolls. Returns whether the text is long. */
export function useFieldHeight(ref: RefObject<HTMLTextAreaElement | null>, text: string): boolean {
  const [isTall, setIsTall] = useState(false)
  /** The height must be measured again when the width changes, because the lines wrap differently. */
  const [width, setWidth] = useState(0)

  useEffect(() => {
    if (typeof ResizeObserver === 'undefined') return
    const sizes = new ResizeObserver(() => setWidth(ref.current?.offsetWidth ?? 0))
    sizes.observe(ref.current!)
    return () => sizes.disconnect()
  }, [ref])

  useLayoutEffect(() => {
    const field = ref.current!
    const rem = parseFloat(getComputedStyle(document.documentElement).fontSize) || 16
    field.style.height = `${COMPOSER_LINE_REM}rem`
    const needed = field.scrollHeight / rem
    field.style.height = `${Math.min(COMPOSER_MAX_REM, Math.max(COMPOSER_LINE_REM, needed))}rem`
    field.style.overflowY = needed > COMPOSER_MAX_REM ? 'auto' : 'hidden'
    setIsTall(needed >= TALL_REM)
  }, [ref, text, width])

  return isTall
}
