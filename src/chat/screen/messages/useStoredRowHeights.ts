import { useLayoutEffect, type RefObject } from 'react'
import { userStore } from '@/core/session/userStore'
import { heightLostByFolding } from '@/ui/page/foldedText'

const KEY = 'chat-row-heights'
/**
 * How often the app checks whether the content of a visible row has loaded. Until then, the row keeps the height that
 * it had before the reload.
 */
const CHECK_AFTER_MS = 10_000
/** After this many checks a row no longer keeps its former height, because its content has probably become shorter. */
const MAX_CHECKS = 6

/** Selects the messages and, on the home page, the block with today's date and cards. */
const ROWS = '[data-message-id], [data-kept-row]'

interface Heights {
  width: number
  rows: Record<string, number>
}

/**
 * Returns each row with the keys under which its height is stored: its own id, and the id of the row before it. The
 * second key is needed if the server's id has replaced the temporary id of a new message after a reload.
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
 * After a reload, gives each row the height that it had before, until its content has loaded. Otherwise the messages
 * would move whenever a card, a diagram or a picture appears.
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

/** Whether the row would be lower without its `min-height`, probably because some of its content has not loaded yet. */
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
  // The stored heights are wrong for another width, because texts wrap differently. A change of the window's height,
  // for example by a soft keyboard, doesn't matter.
  const resized = () => list.clientWidth !== clientWidth && releaseAll()
  // A click may collapse a text or answer a card. The row's former height would then leave an empty space.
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
