/** Keeps what the user looks at in its place while older messages arrive above it. */
import { contentOffset } from '@/ui/layout/contentOffset'

export interface LoadAnchor {
  element: Element | null
  contentOffset: number
  scrollHeight: number
}

/**
 * The first message that is at least partly in view, else the last one above it. Only a message: the day's block stays on
 * top of what loads below it.
 */
export function captureLoadAnchor(container: HTMLElement): LoadAnchor {
  const top = container.getBoundingClientRect().top
  const bottom = top + container.clientHeight
  let element: Element | null = null
  for (const candidate of container.querySelectorAll('[data-message-id]')) {
    const box = candidate.getBoundingClientRect()
    if (box.bottom > top) {
      if (box.top < bottom) element = candidate
      break
    }
    element = candidate
  }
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
