import { useEffect, useState } from 'react'

interface Box {
  top: number
  height: number
}

const RECHECK_MS = 100

function measure(container: HTMLElement, tabBar: Element | null): Box {
  const { top, bottom } = container.getBoundingClientRect()
  const start = top + (parseFloat(getComputedStyle(container).paddingTop) || 0)
  const { visualViewport } = window
  const visibleEnd = visualViewport ? visualViewport.offsetTop + visualViewport.height : window.innerHeight
  const isBarShown = tabBar && tabBar.getAttribute('aria-hidden') !== 'true'
  const end = Math.min(bottom, visibleEnd - (isBarShown ? tabBar.getBoundingClientRect().height : 0))
  return { top: start, height: Math.max(0, end - start) }
}

/** The part of the window in which the thumb moves: the visible part of the list, without the tab bar. */
export function useScrubberBox(container: HTMLElement): Box {
  const [box, setBox] = useState<Box>({ top: 0, height: window.innerHeight })
  useEffect(() => {
    const tabBar = document.querySelector('[data-cmp="MobileTabBar"]')
    const update = () =>
      setBox((known) => {
        const next = measure(container, tabBar)
        return next.top === known.top && next.height === known.height ? known : next
      })
    update()
    // Headers and bars get their final position a moment after the page, so the list is measured again then.
    const timer = setTimeout(update, RECHECK_MS)
    const sizes = new ResizeObserver(update)
    sizes.observe(container)
    const bar = new MutationObserver(update)
    if (tabBar) bar.observe(tabBar, { attributeFilter: ['aria-hidden', 'class', 'style'] })
    window.addEventListener('resize', update)
    window.visualViewport?.addEventListener('resize', update)
    return () => {
      clearTimeout(timer)
      sizes.disconnect()
      bar.disconnect()
      window.removeEventListener('resize', update)
      window.visualViewport?.removeEventListener('resize', update)
    }
  }, [container])
  return box
}
