import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useAuth } from '@/auth/useAuth'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { DiariesApi, type DiaryEntry, type DiaryPage } from '@/services/DiariesApi'
import { useDeletedDiariesStore } from '../cards/deletedDiaries'
import { DIARY_LIST_KEY, forgetFurtherDiaries, useFurtherDiaries } from './diaryCaches'

const PAGE_SIZE = 20
const TTL_MS = 300_000

async function askForPage(page: number): Promise<DiaryPage> {
  const answer = await DiariesApi.getPage(page, PAGE_SIZE)
  useDeletedDiariesStore.getState().markAsLiving(answer.data.map(({ id }) => id))
  return answer
}

/** All diaries, page by page; the first page is there without a link too. */
export function useDiariesList(isActive: boolean) {
  const { isAuthenticated } = useAuth()
  const first = useLocalFirstQuery<DiaryPage>({
    key: DIARY_LIST_KEY,
    fetcher: () => askForPage(1),
    offlineFallback: () => DiariesApi.getPage(1, PAGE_SIZE),
    policy: { ttlMs: TTL_MS },
    enabled: isAuthenticated,
  })
  const further = useFurtherDiaries()
  const [isLoadingMore, setIsLoadingMore] = useState(false)

  const wasActive = useRef(isActive)
  const refresh = useEffectEvent(() => void first.refresh({ force: true }))
  useEffect(() => {
    if (isActive && !wasActive.current) refresh()
    wasActive.current = isActive
  }, [isActive])

  const loadMore = async () => {
    if (isLoadingMore) return
    setIsLoadingMore(true)
    try {
      const page = useFurtherDiaries.getState().page + 1
      const { data, hasMore } = await askForPage(page)
      useFurtherDiaries.setState(({ diaries }) => {
        const known = new Set(diaries.map(({ id }) => id))
        return { diaries: [...diaries, ...data.filter(({ id }) => !known.has(id))], page, hasMore }
      })
    } catch (failure) {
      appLogger.error('[Diaries] Failed to load diaries', { error: failureText(failure) })
    } finally {
      setIsLoadingMore(false)
    }
  }

  const seen = new Set<string>()
  const isNew = ({ id }: DiaryEntry) => !seen.has(id) && Boolean(seen.add(id))
  return {
    diaries: [...(first.data?.data ?? []), ...further.diaries].filter(isNew),
    isLoading: first.isInitialLoading,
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
