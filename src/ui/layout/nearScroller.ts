/**
 * What scrolls an element up and down: the nearest column with a scroll of its own, or null for the window.
 * To the browser a strip that scrolls sideways is such a column too, unless it says `overflow-y-hidden`.
 */
export function nearestScroller(element: Element): HTMLElement | null {
  for (let parent = element.parentElement; parent && parent !== document.body; parent = parent.parentElement)
    if (/auto|scroll|overlay/.test(getComputedStyle(parent).overflowY)) return parent
  return null
}

/**
 * Tells when an element comes near the visible part of what scrolls it. Margins count from that part: measured from
 * the window, a column within the page would hide everything below its own edge until it is scrolled into view.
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
