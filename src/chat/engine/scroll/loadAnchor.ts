/** Keeps the visible messages in their position while older messages are added above them. */
import { contentOffset } from '@/ui/layout/contentOffset'

export interface LoadAnchor {
  element: Element | null
  contentOffset: number
  scrollHeight: number
}

/** Returns the messages that are at least partly visible. If there are none, returns the last one above the view. */
export function messagesInView(container: HTMLElement): HTMLElement[] {
  const { top } = container.getBoundingClientRect()
  const bottom = top + container.clientHeight
  let above: HTMLElement[] = []
  const inView: HTMLElement[] = []
  for (const row of container.querySelectorAll<HTMLElement>('[data-message-id]')) {
    const box = row.getBoundingClientRect()
    if (box.top >= bottom) break
    if (box.bottom > top) inView.push(row)
    // Skips hidden messages, which have no height.
    else if (box.height) above = [row]
  }
  return inView.length ? inView : above
}

/**
 * Remembers the position of the last visible message, because all loaded messages are inserted above it. Don't use the
 * first visible one: if it was written offline, some loaded messages may be newer, and are inserted below it.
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
 * Keeps `anchor` at its position in the view. Adjusts the scroll position again whenever something above changes its
 * size, for example an image that is loaded late. Returns a function that stops this.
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
    // If the list now shows another part of the conversation, the anchor is hidden. Stop adjusting the scroll position.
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
