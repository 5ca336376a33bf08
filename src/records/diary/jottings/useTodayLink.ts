import { useEffect, useEffectEvent, useState } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import type { ChatMessage } from '@/chat/engine/types'
import { usePageActivity } from '@/core/activity/PageActivity'
import { formatDateKey, messageTimestampToDate } from '@/core/text/dateTexts'
import { withoutQuery } from './noteLinks'

/** The list has taken its place at the end by then. */
const SETTLED_MS = 300

/** The first jotting of today, once "?anchor=today" has asked for it. */
export function useTodayLink(jottings: readonly ChatMessage[]): string | undefined {
  const [id, setId] = useState<string>()
  const { visible } = usePageActivity()
  const query = useSearch()
  const isAsked = visible && jottings.length > 0 && new URLSearchParams(query).get('anchor') === 'today'
  const answer = useEffectEvent(() => {
    const today = formatDateKey(new Date())
    setId(jottings.find((jotting) => formatDateKey(messageTimestampToDate(jotting)) === today)?.id)
    withoutQuery('anchor')
  })
  useEffect(() => {
    if (!isAsked) return
    const timer = setTimeout(() => answer(), SETTLED_MS)
    return () => clearTimeout(timer)
  }, [isAsked])
  return id
}
