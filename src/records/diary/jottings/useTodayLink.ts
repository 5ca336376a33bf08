import { useEffect, useEffectEvent, useState } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import type { ChatMessage } from '@/chat/engine/types'
import { usePageActivity } from '@/core/activity/PageActivity'
import { formatDateKey, messageTimestampToDate } from '@/core/text/dateTexts'
import { removeQueryParams } from './noteLinks'

/** When the page opens, the list first scrolls to its end. After this time, it scrolls to today's first jotting. */
const SETTLED_MS = 300

/** The id of today's first jotting, once the page was opened with "?anchor=today". */
export function useTodayLink(jottings: readonly ChatMessage[]): string | undefined {
  const [id, setId] = useState<string>()
  const { visible } = usePageActivity()
  const query = useSearch()
  const isAsked = visible && jottings.length > 0 && new URLSearchParams(query).get('anchor') === 'today'
  const answer = useEffectEvent(() => {
    const today = formatDateKey(new Date())
    setId(jottings.find((jotting) => formatDateKey(messageTimestampToDate(jotting)) === today)?.id)
    removeQueryParams('anchor')
  })
  useEffect(() => {
    if (!isAsked) return
    const timer = setTimeout(() => answer(), SETTLED_MS)
    return () => clearTimeout(timer)
  }, [isAsked])
  return id
}
