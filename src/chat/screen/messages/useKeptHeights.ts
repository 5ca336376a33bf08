import { useLayoutEffect, type RefObject } from 'react'
import { userStore } from '@/core/session/userStore'
import { heightLostByFolding } from '@/ui/page/foldedText'

const KEY = 'chat-row-heights'
/** A row in view is looked at so often, until what it shows is as high as it was. */
const SETTLED_MS = 10_000
/** A row that is still lower after so many looks has lost something for good. */
const LOOKS = 6

/** Messages, and the day among them. */
const ROWS = '[data-message-id], [data-kept-row]'

interface Heights {
  width: number
  rows: Record<string, number>
}

/**
 * The rows with the names by which a reload may find them again. The server names a message that the device still keeps
 * under a name of its own; a fresh reply is known only by what stands before it.
 */
function namedRows(list: HTMLElement): [HTMLElement, string[]][] {
  let before: string | undefined
  return [...list.querySelectorAll<HTMLElement>(ROWS)].map((row) => {
    const { messageId, keptRow } = row.dataset
    const names = [messageId, keptRow, before && `after ${before}`]
    before = messageId ?? keptRow
    return [row, names.filter((name) => name !== undefined)]
  })
}

/**
 * Cards and built interface come after their messages, and each pushes the others away; diagrams are drawn only near the
 * reader. For a reload the rows keep the height that they had, until what they show is there.
 */
export function useKeptHeights(list: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const element = list.current
    if (!element) return undefined
    const kept = readHeights()
    const hold = kept?.width === element.clientWidth ? holdHeights(element, kept.rows) : undefined
    const keep = () => {
      // A page that is kept while another one shows has no size.
      if (!element.clientWidth) return
      const rows = namedRows(element).flatMap(([row, names]) => {
        const height = row.getBoundingClientRect().height - heightLostByFolding(row)
        return names.map((name) => [name, height])
      })
      userStore.write(KEY, JSON.stringify({ width: element.clientWidth, rows: Object.fromEntries(rows) }))
    }
    window.addEventListener('pagehide', keep)
    return () => {
      hold?.end()
      window.removeEventListener('pagehide', keep)
    }
  }, [list])
}

/** Without what holds it, the row would be lower: something of it has not come yet. */
function isShort(row: HTMLElement): boolean {
  const { minHeight } = row.style
  row.style.minHeight = ''
  const own = row.offsetHeight
  row.style.minHeight = minHeight
  return own < parseFloat(minHeight) - 1
}

function holdHeights(list: HTMLElement, heights: Heights['rows']) {
  const { clientWidth } = list
  const met = new WeakSet<Element>()
  const held = new Map<HTMLElement, ReturnType<typeof setTimeout> | undefined>()
  /** Pictures, diagrams and built interface come only when the reader is near, on a slow device late. */
  const releaseLater = (row: HTMLElement, looks = LOOKS): void => {
    const settle = () => (looks > 1 && isShort(row) ? releaseLater(row, looks - 1) : release(row))
    held.set(row, setTimeout(settle, SETTLED_MS))
  }
  const release = (row: HTMLElement) => {
    clearTimeout(held.get(row))
    held.delete(row)
    views.unobserve(row)
    row.style.removeProperty('min-height')
    delete row.dataset.held
  }
  const views = new IntersectionObserver((entries) => {
    for (const { target, isIntersecting } of entries) {
      const row = target as HTMLElement
      if (!held.has(row)) continue
      clearTimeout(held.get(row))
      if (isIntersecting) releaseLater(row)
      else held.set(row, undefined)
    }
  })
  const holdNewRows = () => {
    for (const [row, names] of namedRows(list)) {
      if (met.has(row)) continue
      met.add(row)
      const name = names.find((each) => heights[each])
      if (!name) continue
      row.style.minHeight = `${heights[name]}px`
      row.dataset.held = ''
      held.set(row, undefined)
      views.observe(row)
    }
  }
  const releaseAll = () => [...held.keys()].forEach(release)
  // A soft keyboard makes the window lower, not narrower.
  const resized = () => list.clientWidth !== clientWidth && releaseAll()
  // What is folded or answered there may make it lower.
  const used = ({ target }: Event) => {
    const row = (target as Element).closest<HTMLElement>(ROWS)
    if (row && held.has(row)) release(row)
  }
  holdNewRows()
  // The server's messages take the place of those that the device had.
  const arrivals = new MutationObserver(holdNewRows)
  arrivals.observe(list, { childList: true })
  list.addEventListener('click', used)
  window.addEventListener('resize', resized)
  return {
    end: () => {
      releaseAll()
      arrivals.disconnect()
      views.disconnect()
      list.removeEventListener('click', used)
      window.removeEventListener('resize', resized)
    },
  }
}

function readHeights(): Heights | undefined {
  try {
    return JSON.parse(userStore.read(KEY) ?? '') as Heights
  } catch {
    return undefined
  }
}
