import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useAuth } from '@/auth/useAuth'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import type { DiaryEntry, DiaryPage } from '@/services/DiariesApi'
import { askForDiaries, askForFirstPage, DIARY_LIST_KEY, forgetFurtherDiaries, useFurtherDiaries } from './diaryCaches'

const TTL_MS = 300_000
/** On the first visit the list itself may be the server's answer. */
const JUST_NOW_MS = 1_000

/** All diaries, page by page; the first page is there without a link too. */
export function useDiariesList(isActive: boolean) {
  const { isAuthenticated } = useAuth()
  const first = useLocalFirstQuery<DiaryPage>({
    key: DIARY_LIST_KEY,
    fetcher: askForFirstPage,
    offlineFallback: askForFirstPage,
    policy: { ttlMs: TTL_MS },
    enabled: isAuthenticated,
  })
  const further = useFurtherDiaries()
  const [isLoadingMore, setIsLoadingMore] = useState(false)

  // Each visit asks the server, once what the device has is shown; other devices may have written.
  const hasAsked = useRef(false)
  const ask = useEffectEvent(() => {
    const isFresh = first.source === 'network' && Date.now() - first.savedAt! < JUST_NOW_MS
    if (!hasAsked.current && !isFresh) void first.refresh({ force: true })
    hasAsked.current = true
  })
  const isKnown = first.data !== undefined
  useEffect(() => {
    if (!isActive) hasAsked.current = false
    else if (isKnown) ask()
  }, [isActive, isKnown])

  const loadMore = async () => {
    if (isLoadingMore) return
    setIsLoadingMore(true)
    try {
      const { page, hasGap } = useFurtherDiaries.getState()
      for (const next of hasGap ? [page, page + 1] : [page + 1]) {
        const { data, hasMore } = await askForDiaries(next)
        useFurtherDiaries.setState(({ diaries }) => {
          const known = new Set([...(first.data?.data ?? []), ...diaries].map(({ id }) => id))
          const added = data.filter(({ id }) => !known.has(id))
          return { diaries: [...diaries, ...added], page: next, hasMore, hasGap: false }
        })
        if (!hasMore) break
      }
    } catch (failure) {
      appLogger.error('[Diaries] Failed to load diaries', { error: failureText(failure) })
    } finally {
      setIsLoadingMore(false)
    }
  }

  // The first diary may have been written on another device since.
  const isEmptyCopy = first.isRefreshing && first.source !== 'network' && !first.data?.data.length
  const seen = new Set<string>()
  const isNew = ({ id }: DiaryEntry) => !seen.has(id) && Boolean(seen.add(id))
  return {
    diaries: [...(first.data?.data ?? []), ...further.diaries].filter(isNew),
    isLoading: first.isInitialLoading || isEmptyCopy,
    error: first.data ? null : first.error,
    hasMore: further.hasMore ?? first.data?.hasMore ?? false,
    isLoadingMore,
    loadMore: () => void loadMore(),
    refresh: () => {
      forgetFurtherDiaries()
      return first.refresh({ force: true })
    },
  }
}
