import { useEffect, useState } from 'react'
import { rowKeyOf } from '../messages/messageIds'
import type { ChatMessage } from '../types'

const YOUNG_MS = 120_000

/**
 * Whether an answer is on its way that this page does not hear: the question was sent in another tab, or here before a
 * reload. What was sent here keeps its first id, and its own reply says how it stands.
 */
export function useAwaitedAnswer(messages: readonly ChatMessage[]): boolean {
  const last = messages[messages.length - 1]
  const isQuestion =
    last?.role === 'user' &&
    (last.type === 'text' || last.type === 'voice') &&
    rowKeyOf(last) === last.id &&
    !last.sending &&
    !last.error
  const until = isQuestion && !last.offlineQueued ? Date.parse(last.createdAt ?? '') + YOUNG_MS : 0
  const [now, setNow] = useState(() => Date.now())
  useEffect(() => {
    if (!(until > Date.now())) return undefined
    const timer = setTimeout(() => setNow(Date.now()), until - Date.now())
    return () => clearTimeout(timer)
  }, [until])
  return until > now
}
