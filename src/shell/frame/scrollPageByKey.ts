const KEYS = new Set(['PageUp', 'PageDown', 'Home', 'End', 'ArrowUp', 'ArrowDown', ' '])
/**
 * Elements that handle `KEYS` themselves, such as text fields, and the detail pane, which isn't part of the page.
 */
const ELSEWHERE =
  'input, textarea, select, [contenteditable="true"], video, audio, [role="menu"], [role="listbox"], [data-detail-pane]'
const PRESSABLE = 'a[href], button, [tabindex="0"]'

/**
 * Lets keys such as Page Down scroll the page wherever the focus is. Each page and sheet has its own scroll container,
 * and browsers only scroll a container around the focused element. If there is none, the visible container gets the
 * focus before the browser handles the key.
 */
export function scrollPageByKey(): () => void {
  const press = (event: KeyboardEvent) => {
    const { key, shiftKey } = event
    if (event.defaultPrevented || event.altKey || event.ctrlKey || event.metaKey || (shiftKey && key !== ' ')) return
    const focused = document.activeElement ?? document.body
    if (!KEYS.has(key) || focused.closest(ELSEWHERE)) return
    if (!key.startsWith('Page') && focused.closest(PRESSABLE)) return
    // A focus in the navigation doesn't count, although the navigation can scroll too: after selecting a page there,
    // the user wants to scroll the page.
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

/** The nearest scroll container around an element. Containers whose content fits without scrolling are skipped. */
function columnAround(element: Element | null): HTMLElement | undefined {
  for (let around = element?.closest<HTMLElement>('*'); around; around = around.parentElement)
    if (around.scrollHeight > around.clientHeight && /auto|scroll/.test(getComputedStyle(around).overflowY))
      return around
  return undefined
}
