import { useEffect, useLayoutEffect, useRef, type RefObject } from 'react'

/**
 * For buttons that take each other's place: when the one that has the focus goes, or can't be pressed any more, the
 * next one in the area gets it. The next key would else go nowhere. Call it where the buttons are drawn.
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
