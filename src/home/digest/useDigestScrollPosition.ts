import { useLayoutEffect, type RefObject } from 'react'

const SAVE_MS = 150
const keyOf = (date: string): string => `daily-digest-scroll:${date}`

/** Restores the scroll position of a digest that is opened again in the same browser session. */
export function useDigestScrollPosition(
  scroller: RefObject<HTMLElement | null>,
  date: string,
  isLoaded: boolean,
): void {
  useLayoutEffect(() => {
    const element = scroller.current
    if (!element || !isLoaded || !date) return
    const saved = Number(sessionStorage.getItem(keyOf(date)))
    element.scrollTo({ top: saved > 0 ? saved : 0 })
    let timer: ReturnType<typeof setTimeout>
    const save = () => sessionStorage.setItem(keyOf(date), String(Math.max(0, Math.round(element.scrollTop))))
    const saveLater = () => {
      clearTimeout(timer)
      timer = setTimeout(save, SAVE_MS)
    }
    element.addEventListener('scroll', saveLater, { passive: true })
    // Saved at once, because the click may open another page.
    element.addEventListener('click', save, true)
    return () => {
      clearTimeout(timer)
      element.removeEventListener('scroll', saveLater)
      element.removeEventListener('click', save, true)
    }
  }, [scroller, date, isLoaded])
}
