import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { usePageActivity } from '@/core/activity/PageActivity'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { DiariesApi, STAR_INSIGHT_TAG, type DiaryEntry, type DiaryPage } from '@/services/DiariesApi'

const PAGE_SIZE = 20

interface Insights {
  items: readonly DiaryEntry[]
  total: number
  page: number
  hasMore: boolean
}

/** The insights, asked for anew each time that their segment comes into view. */
export function useStarInsights() {
  const { pageActive, segmentActive } = usePageActivity()
  const isActive = pageActive && segmentActive
  const [list, setList] = useState<Insights>()
  const [hasFailed, setHasFailed] = useState(false)
  const [loading, setLoading] = useState<'all' | 'more'>()
  const newest = useRef(0)
  const [wasActive, setWasActive] = useState(false)
  if (isActive !== wasActive) {
    setWasActive(isActive)
    setLoading(isActive ? 'all' : undefined)
  }

  const load = (page: number): void => {
    const own = ++newest.current
    const show = ({ data, total, hasMore }: DiaryPage) => {
      if (own !== newest.current) return
      setList((known) => {
        const items = new Map<string, DiaryEntry>()
        // One that comes on two pages stands once.
        for (const entry of [...(page > 1 ? (known?.items ?? []) : []), ...data])
          if (entry.id && !items.has(entry.id)) items.set(entry.id, entry)
        return { items: [...items.values()], total, page, hasMore }
      })
      setHasFailed(false)
      setLoading(undefined)
    }
    const fail = (failure: unknown) => {
      if (own !== newest.current) return
      appLogger.error('[StarInsight] Failed to load insights', { error: failureText(failure) })
      setHasFailed(true)
      setLoading(undefined)
    }
    DiariesApi.getByTag(STAR_INSIGHT_TAG, page, PAGE_SIZE).then(show, fail)
  }
  const begin = useEffectEvent(() => load(1))
  useEffect(() => {
    if (!isActive) return undefined
    begin()
    return () => {
      newest.current += 1
    }
  }, [isActive])

  return {
    list,
    hasFailed,
    isLoading: loading === 'all',
    isLoadingMore: loading === 'more',
    refresh: () => {
      setLoading('all')
      load(1)
    },
    loadMore: () => {
      if (!list || loading) return
      setLoading('more')
      load(list.page + 1)
    },
  }
}
