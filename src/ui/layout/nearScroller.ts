/**
 * The nearest ancestor that scrolls vertically, or null for the window. A container that only scrolls sideways needs
 * `overflow-y-hidden`: otherwise browsers compute its `overflow-y` as `auto`, and it would be found here.
 */
export function nearestScroller(element: Element): HTMLElement | null {
  for (let parent = element.parentElement; parent && parent !== document.body; parent = parent.parentElement)
    if (/auto|scroll|overlay/.test(getComputedStyle(parent).overflowY)) return parent
  return null
}

/**
 * Calls `onChange` when an element comes near the visible part of its scroll container, and when it leaves. `margin`
 * counts from the edge of that container: counted from the window, it would have no effect in a container that is
 * smaller than the window.
 */
export function watchNearness(element: Element, margin: string, onChange: (isNear: boolean) => void): () => void {
  if (typeof IntersectionObserver === 'undefined') {
    onChange(true)
    return () => undefined
  }
  const observer = new IntersectionObserver((entries) => onChange(entries[entries.length - 1]!.isIntersecting), {
    root: nearestScroller(element),
    rootMargin: margin,
  })
  observer.observe(element)
  return () => observer.disconnect()
}
