const KEYS = new Set(['PageUp', 'PageDown', 'Home', 'End', 'ArrowUp', 'ArrowDown', ' '])
/** What has a use of its own for keys, or stands beside the page. */
const ELSEWHERE =
  'input, textarea, select, [contenteditable="true"], video, audio, [role="menu"], [role="listbox"], [data-detail-pane]'
const PRESSABLE = 'a[href], button, [tabindex="0"]'

/**
 * Pages and sheets scroll within themselves, and for a key the browser looks only around the focus. At the title and
 * on the ground nothing scrolls: from there the column on view gets the focus first.
 */
export function turnPagesByKey(): () => void {
  const press = (event: KeyboardEvent) => {
    const { key, shiftKey } = event
    if (event.defaultPrevented || event.altKey || event.ctrlKey || event.metaKey || (shiftKey && key !== ' ')) return
    const focused = document.activeElement ?? document.body
    if (!KEYS.has(key) || focused.closest(ELSEWHERE)) return
    if (!key.startsWith('Page') && focused.closest(PRESSABLE)) return
    // The navigation scrolls too, but whoever has chosen a page there means the page.
    if (!focused.closest('nav') && columnAround(focused)) return
    const place = focused.closest('[role$="dialog"]') ?? document.querySelector('[data-page]:not([inert])')
    if (!place) return
    const { x, y, width, height } = place.getBoundingClientRect()
    const column = columnAround(document.elementFromPoint(x + width / 2, y + height / 2))
    if (!column || !place.contains(column)) return
    if (!column.hasAttribute('tabindex')) {
      column.tabIndex = -1
      column.style.outline = 'none'
    }
    column.focus({ preventScroll: true })
  }
  window.addEventListener('keydown', press)
  return () => window.removeEventListener('keydown', press)
}

/** What scrolls around an element, as far as it is higher than its place. */
function columnAround(element: Element | null): HTMLElement | undefined {
  for (let around = element?.closest<HTMLElement>('*'); around; around = around.parentElement)
    if (around.scrollHeight > around.clientHeight && /auto|scroll/.test(getComputedStyle(around).overflowY))
      return around
  return undefined
}
