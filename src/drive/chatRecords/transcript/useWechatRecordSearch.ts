/*
 * Waits until the typing rests, searches, and hands out an answer only while it belongs to the
 * words in the field.
 */
import { useEffect, useState } from 'react'
import { messageOf } from '@/core/text/messageOf'
import { wechatRecordsApi, type WechatRecordSearchHit } from '@/services/wechatRecordsApi'
import { useDebouncedText } from '../useDebouncedText'

interface Answer {
  words: string
  hits?: readonly WechatRecordSearchHit[]
  error?: string
}

/** Searches one conversation while the user types. */
export function useWechatRecordSearch(recordId: string) {
  const [query, setQuery] = useState('')
  const [answer, setAnswer] = useState<Answer>()
  const words = query.trim()
  const settled = useDebouncedText(words)
  useEffect(() => {
    if (!settled) return undefined
    // Set when the words or the record change, so a slow response can't overwrite a newer answer.
    let isOver = false
    const take = (found: Omit<Answer, 'words'>) => {
      if (!isOver) setAnswer({ words: settled, ...found })
    }
    wechatRecordsApi.searchMessages(recordId, settled).then(
      (hits) => take({ hits }),
      (failure: unknown) => take({ error: messageOf(failure, '搜索失败，请稍后重试') }),
    )
    return () => {
      isOver = true
    }
  }, [recordId, settled])
  // The words are compared again because the field may have moved on while the old answer is still
  // stored.
  return { query, isSearching: words !== '', answer: answer?.words === words ? answer : undefined, search: setQuery }
}
