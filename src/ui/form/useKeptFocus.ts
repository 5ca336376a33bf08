import { useEffect, useLayoutEffect, useRef, type RefObject } from 'react'

/**
 * For buttons that replace each other: when the focused one is removed or disabled, the first element in `area` that
 * matches `next` gets the focus. Otherwise the focus would be lost, and the next key press with it. Call it in the
 * component that renders the buttons.
 */
export function useKeptFocus(area: RefObject<HTMLElement | null>, next = 'button:not(:disabled)'): void {
  const focused = useRef<Element | undefined>(undefined)

  useEffect(() => {
    const follow = ({ type, target }: Event) => {
      const isWithin = target instanceof Element && area.current?.contains(target)
      if (!isWithin) focused.current = undefined
      else if (type === 'focusin') focused.current = target
    }
    document.addEventListener('focusin', follow)
    document.addEventListener('pointerdown', follow)
    return () => {
      document.removeEventListener('focusin', follow)
      document.removeEventListener('pointerdown', follow)
    }
  }, [area])

  useLayoutEffect(() => {
    const last = focused.current
    if (!last || (last.isConnected && !last.matches(':disabled'))) return
    const isFree = document.activeElement === document.body || document.activeElement === last
    if (isFree) area.current?.querySelector<HTMLElement>(next)?.focus({ preventScroll: true })
  })
}
