import { useEffect, type RefObject } from 'react'

/** Shorter lists are laid out in no time. */
const MANY = 150
const SETTLED_MS = 250
const ROW = '[data-message-id]:not([data-rests])'

/**
 * Lets the rows of a long list rest while they are out of view: laying out thousands of them takes a third of a second.
 * Each keeps the height that it had, so nothing moves when it comes back into view.
 */
export function useRestingRows(page: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const root = page.current
    if (!root) return
    let timer: ReturnType<typeof setTimeout> | undefined
    const rest = () => {
      timer = undefined
      if (root.querySelectorAll('[data-message-id]').length < MANY) return
      const rows = [...root.querySelectorAll<HTMLElement>(ROW)]
      // All are read before the first is written: else each would lay out the whole list.
      const heights = rows.map((row) => row.offsetHeight)
      rows.forEach((row, at) => {
        if (!heights[at]) return
        row.style.setProperty('contain-intrinsic-block-size', `auto ${heights[at]}px`)
        row.dataset.rests = ''
      })
    }
    const rows = new MutationObserver(() => {
      timer ??= setTimeout(rest, SETTLED_MS)
    })
    rows.observe(root, { childList: true, subtree: true })
    return () => {
      rows.disconnect()
      clearTimeout(timer)
    }
  }, [page])
}
