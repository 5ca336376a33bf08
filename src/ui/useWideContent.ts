import { useCallback, useState, type RefCallback } from 'react'

/**
 * For a box that scrolls sideways. While its content is wider than the screen it is a Tab stop, so that the
 * arrow keys scroll it; otherwise the Tab key passes over it.
 */
export function useWideContent<Box extends HTMLElement>(label: string) {
  const [isWide, setIsWide] = useState(false)
  const ref: RefCallback<Box> = useCallback((box: Box | null) => {
    if (!box || typeof ResizeObserver === 'undefined') return
    const sizes = new ResizeObserver(() => setIsWide(box.scrollWidth > box.clientWidth + 1))
    sizes.observe(box)
    if (box.firstElementChild) sizes.observe(box.firstElementChild)
    return () => sizes.disconnect()
  }, [])
  return { ref, ...(isWide && { tabIndex: 0, role: 'group', 'aria-label': label }) }
}
