import { useCallback, useState, type RefCallback } from 'react'

/**
 * For a container that scrolls sideways. While its content is wider than the container, the Tab key can focus it, so
 * that the arrow keys scroll it.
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
