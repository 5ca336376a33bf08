import { useLayoutEffect, type RefObject } from 'react'
import { userStore } from '@/core/session/userStore'
import { heightLostByFolding } from '@/ui/page/foldedText'

const KEY = 'chat-row-heights'
/** How often a visible row is checked, until its content is as high as before the reload. */
const CHECK_AFTER_MS = 10_000
/**
 * After this many checks, a row that is still lower no longer keeps its former height: its content has become shorter.
 */
const MAX_CHECKS = 6

/** The rows: messages, and on the home page the block of today between them. */
const ROWS = '[data-message-id], [data-kept-row]'

interface Heights {
  width: number
  rows: Record<string, number>
}

/**
 * Each row with the names under which its height is stored. After a reload its id may be another one, because the
 * server's id replaces the one that the device has given. A new reply is then recognised by the message before it.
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
 * Keeps the heights of the rows over a reload. Cards, generated interface and diagrams appear later than their
 * messages, and each of them would move the others. So every row keeps its former height until its content is there.
 */
export function useStoredRowHeights(list: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const element = list.current
    if (!element) return undefined
    const kept = readHeights()
    const hold = kept?.width === element.clientWidth ? holdHeights(element, kept.rows) : undefined
    const storeHeights = () => {
      // A page that stays mounted while another one is shown has no size, so there is nothing to store.
      if (!element.clientWidth) return
      const rows = namedRows(element).flatMap(([row, names]) => {
        const height = row.getBoundingClientRect().height - heightLostByFolding(row)
        return names.map((name) => [name, height])
      })
      userStore.write(KEY, JSON.stringify({ width: element.clientWidth, rows: Object.fromEntries(rows) }))
    }
    window.addEventListener('pagehide', storeHeights)
    return () => {
      hold?.end()
      window.removeEventListener('pagehide', storeHeights)
    }
  }, [list])
}

/** Whether the row would be lower without its `min-height`: some of its content has not been loaded yet. */
function isShort(row: HTMLElement): boolean {
  const { minHeight } = row.style
  row.style.minHeight = ''
  const own = row.offsetHeight
  row.style.minHeight = minHeight
  return own < parseFloat(minHeight) - 1
}

function holdHeights(list: HTMLElement, heights: Heights['rows']) {
  const { clientWidth } = list
  const known = new WeakSet<Element>()
  const held = new Map<HTMLElement, ReturnType<typeof setTimeout> | undefined>()
  /**
   * Removes the `min-height` of a visible row once its content is there. Pictures, diagrams and generated interface
   * load only near the viewport, and late on a slow device.
   */
  const releaseLater = (row: HTMLElement, checksLeft = MAX_CHECKS): void => {
    const settle = () => (checksLeft > 1 && isShort(row) ? releaseLater(row, checksLeft - 1) : release(row))
    held.set(row, setTimeout(settle, CHECK_AFTER_MS))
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
      if (known.has(row)) continue
      known.add(row)
      const name = names.find((each) => heights[each])
      if (!name) continue
      row.style.minHeight = `${heights[name]}px`
      row.dataset.held = ''
      held.set(row, undefined)
      views.observe(row)
    }
  }
  const releaseAll = () => [...held.keys()].forEach(release)
  // Only the width counts: a soft keyboard changes the height of the window.
  const resized = () => list.clientWidth !== clientWidth && releaseAll()
  // A click may fold a text or answer a card, which makes the row lower.
  const used = ({ target }: Event) => {
    const row = (target as Element).closest<HTMLElement>(ROWS)
    if (row && held.has(row)) release(row)
  }
  holdNewRows()
  // When the server's messages replace the cached ones, the new rows have to keep their heights too.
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
