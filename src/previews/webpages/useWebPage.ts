import { useEffect, useMemo, useRef } from 'react'
import { ApiError, isNotFound } from '@/core/http/ApiError'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { deleteQueryCacheEntry, writeQueryCache } from '@/localdata/queryCache/queryCacheStore'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { WebPageApi, type WebPage } from '@/services/WebPageApi'
import { resolveWebPageAssetRefs } from './webPageLinks'

/** A larger page is shown, but not kept on the device. */
const MAX_KEPT_LENGTH = 1.5 * 1024 * 1024
const TTL_MS = 10 * 60_000

interface LoadedPage {
  page: WebPage
  cacheSkipped: boolean
}

export interface WebPageState {
  page: WebPage | null
  /** Ready to be shown. */
  html: string
  loading: boolean
  /** What to say in the page's place. */
  error: string | null
  /** The server did not answer about the page: it may well be there. */
  isUnread: boolean
  cacheSkipped: boolean
  offlineNoCache: boolean
}

export const webPageKey = (token: string): QueryKey => ['webpage', 'detail', { token }]

const lengthOf = (page: WebPage): number => {
  try {
    return JSON.stringify(page).length
  } catch {
    return Number.MAX_SAFE_INTEGER
  }
}

/** What is deleted or too large leaves no copy on the device. */
async function load(token: string, key: QueryKey): Promise<LoadedPage> {
  const page = await WebPageApi.getByToken(token)
  const cacheSkipped = !page.deleted && lengthOf(page) > MAX_KEPT_LENGTH
  if (page.deleted || cacheSkipped) await deleteQueryCacheEntry(key)
  else await writeQueryCache(key, { page, cacheSkipped })
  return { page, cacheSkipped }
}

/** One generated page, also without a link when it was seen before. Another `reloadKey` asks the server anew. */
export function useWebPage(token: string, { enabled = true, reloadKey = 0, ttlMs = TTL_MS } = {}): WebPageState {
  const key = webPageKey(token)
  const isActive = enabled && token !== ''
  const query = useLocalFirstQuery<LoadedPage>({
    key,
    enabled: isActive,
    // The fetcher itself decides what reaches the device's store.
    policy: { ttlMs, persistent: false },
    fetcher: () => load(token, key),
  })
  const { data, error, isInitialLoading, refresh } = query
  const seenKey = useRef(reloadKey)
  useEffect(() => {
    if (seenKey.current === reloadKey) return
    seenKey.current = reloadKey
    void refresh({ force: true })
  }, [reloadKey, refresh])

  const page = data?.page ?? null
  const loading = isActive && isInitialLoading
  const isOffline = !useOnlineStatus()
  const source = page?.html ?? ''
  const hasFailed = !!error && !page && !loading && !isOffline
  const isUnread = hasFailed && !isNotFound(error) && !(error instanceof ApiError && error.status === 403)
  return {
    page,
    html: useMemo(() => resolveWebPageAssetRefs(source), [source]),
    loading,
    error: page?.deleted
      ? '该网页已删除，可在回收站中恢复'
      : hasFailed
        ? isUnread
          ? '网页加载失败，请稍后重试'
          : '网页不存在或无权访问'
        : null,
    isUnread,
    cacheSkipped: data?.cacheSkipped ?? false,
    offlineNoCache: isActive && !page && !loading && isOffline,
  }
}
