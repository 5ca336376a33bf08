/** Keeps what the user looks at in its place while older messages arrive above it. */
import { contentOffset } from '@/ui/layout/contentOffset'

export interface LoadAnchor {
  element: Element | null
  contentOffset: number
  scrollHeight: number
}

/** Those at least partly in view, else the last one above it. */
export function messagesInView(container: HTMLElement): HTMLElement[] {
  const { top } = container.getBoundingClientRect()
  const bottom = top + container.clientHeight
  let above: HTMLElement[] = []
  const inView: HTMLElement[] = []
  for (const row of container.querySelectorAll<HTMLElement>('[data-message-id]')) {
    const box = row.getBoundingClientRect()
    if (box.top >= bottom) break
    if (box.bottom > top) inView.push(row)
    // Some are not shown.
    else if (box.height) above = [row]
  }
  return inView.length ? inView : above
}

/**
 * The last message in view: what loads may have its place below the first, if that was written long ago and arrived late.
 * Only a message: the day's block stays on top of what loads below it.
 */
export function captureLoadAnchor(container: HTMLElement): LoadAnchor {
  const element = messagesInView(container).at(-1) ?? null
  return {
    element,
    contentOffset: element ? contentOffset(container, element) : 0,
    scrollHeight: container.scrollHeight,
  }
}

const IDLE_END_MS = 1_500
const HARD_END_MS = 5_000

/**
 * Moves the view along with its anchor, again whenever something above changes its size: pictures
 * come late. Gives back what ends it.
 */
export function holdLoadAnchor(
  container: HTMLElement,
  anchor: LoadAnchor,
  moveTo: (position: number) => void,
): () => void {
  let idle: ReturnType<typeof setTimeout>
  const adjust = () => {
    clearTimeout(idle)
    idle = setTimeout(end, IDLE_END_MS)
    const { element, scrollHeight } = anchor
    const isThere = element?.isConnected
    // The list shows another place by now.
    if (isThere && !element!.getClientRects().length) return end()
    const offset = isThere ? contentOffset(container, element!) : 0
    const delta = isThere ? offset - anchor.contentOffset : container.scrollHeight - scrollHeight
    if (!Number.isFinite(delta) || Math.abs(delta) < 1) return
    moveTo(Math.max(0, container.scrollTop + delta))
    if (isThere) anchor.contentOffset = contentOffset(container, element!)
    anchor.scrollHeight = container.scrollHeight
  }
  const sizes = typeof ResizeObserver === 'undefined' ? null : new ResizeObserver(adjust)
  const hardEnd = setTimeout(() => end(), HARD_END_MS)
  function end(): void {
    clearTimeout(idle)
    clearTimeout(hardEnd)
    sizes?.disconnect()
    container.removeEventListener('load', adjust, true)
  }
  for (const child of container.children) sizes?.observe(child)
  container.addEventListener('load', adjust, true)
  adjust()
  return end
}
