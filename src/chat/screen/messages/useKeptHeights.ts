import { useLayoutEffect, type RefObject } from 'react'
import { userTabStore } from '@/core/session/userStore'

const KEY = 'chat-row-heights'
/** By then a reload has brought the code of cards, and what they show. */
const SETTLED_MS = 3_000

interface Heights {
  width: number
  /** By message. */
  rows: Record<string, number>
}

/**
 * Cards and built interface come after their messages, and each pushes the others away. For a reload the rows keep the
 * height that they had, until everything is there.
 */
export function useKeptHeights(list: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const element = list.current
    if (!element) return undefined
    const rows = () => [...element.querySelectorAll<HTMLElement>('[data-message-id]')]
    const kept = readHeights()
    const held =
      kept?.width === element.clientWidth ? rows().filter(({ dataset }) => kept.rows[dataset.messageId!]) : []
    for (const row of held) row.style.minHeight = `${kept!.rows[row.dataset.messageId!]}px`
    const release = () => held.forEach((row) => row.style.removeProperty('min-height'))
    const timer = setTimeout(release, SETTLED_MS)
    const keep = () => {
      // A page that is kept while another one shows has no size.
      if (!element.clientWidth) return
      const heights = rows().map((row) => [row.dataset.messageId, row.getBoundingClientRect().height])
      userTabStore.write(KEY, JSON.stringify({ width: element.clientWidth, rows: Object.fromEntries(heights) }))
    }
    window.addEventListener('pagehide', keep)
    return () => {
      clearTimeout(timer)
      release()
      window.removeEventListener('pagehide', keep)
    }
  }, [list])
}

function readHeights(): Heights | undefined {
  try {
    return JSON.parse(userTabStore.read(KEY) ?? '') as Heights
  } catch {
    return undefined
  }
}
