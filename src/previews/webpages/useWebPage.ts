import { useEffect, useMemo, useRef, useState } from 'react'
import { ApiError, isNotFound } from '@/core/http/ApiError'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { deleteQueryCacheEntry, writeQueryCache } from '@/localdata/queryCache/queryCacheStore'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { WebPageApi, type WebPage } from '@/services/WebPageApi'
import { resolveWebPageAssetRefs } from './webPageLinks'

/** A larger page is shown, but not kept on the device. */
const MAX_KEPT_LENGTH = 1.5 * 1024 * 1024
/** For so long the server may take back a page before its copy is shown. Over a slow link a reader has the copy then. */
const LONGEST_HELD_MS = 1_000

interface LoadedPage {
  /** null: gone for good, private now, or shown to this user no more. */
  page: WebPage | null
  cacheSkipped: boolean
}

export interface WebPageState {
  page: WebPage | null
  /** Ready to be shown. */
  html: string
  loading: boolean
  /** There is a copy, and the server has had no time yet to say whether the page may still be read. */
  isUnconfirmed: boolean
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

const isRefusal = (failure: unknown): boolean =>
  isNotFound(failure) || (failure instanceof ApiError && failure.status === 403)

/** What is deleted, refused or too large leaves no copy on the device. */
async function load(token: string, key: QueryKey): Promise<LoadedPage> {
  const page = await WebPageApi.getByToken(token).catch((failure: unknown) => {
    // An answer like any other: as a failure it would leave standing what was shown before.
    if (isRefusal(failure)) return null
    throw failure
  })
  const cacheSkipped = !!page && !page.deleted && lengthOf(page) > MAX_KEPT_LENGTH
  if (!page || page.deleted || cacheSkipped) await deleteQueryCacheEntry(key)
  else await writeQueryCache(key, { page, cacheSkipped })
  return { page, cacheSkipped }
}

/**
 * One generated page, also without a link when it was seen before. The server is asked at each opening, for its owner may
 * have hidden or deleted it; `asksOnReturn` asks also when the user comes back to it. Another `reloadKey` asks anew.
 */
export function useWebPage(token: string, { enabled = true, reloadKey = 0, asksOnReturn = true } = {}): WebPageState {
  const key = webPageKey(token)
  const isActive = enabled && token !== ''
  const query = useLocalFirstQuery<LoadedPage>({
    key,
    enabled: isActive,
    // The fetcher itself decides what reaches the device's store.
    policy: { ttlMs: 0, eachVisit: asksOnReturn, persistent: false },
    fetcher: () => load(token, key),
  })
  const { data, error, source: origin, isInitialLoading, refresh } = query
  const seenKey = useRef(reloadKey)
  useEffect(() => {
    if (seenKey.current === reloadKey) return
    seenKey.current = reloadKey
    void refresh({ force: true })
  }, [reloadKey, refresh])

  const page = data?.page ?? null
  const loading = isActive && isInitialLoading
  const isOffline = !useOnlineStatus()
  const isConfirmed = useConfirmed(token, origin === 'network' || !!error || isOffline)
  const source = page?.html ?? ''
  const isRefused = data?.page === null
  const isUnread = !!error && !data && !loading && !isOffline
  return {
    page,
    html: useMemo(() => resolveWebPageAssetRefs(source), [source]),
    loading,
    isUnconfirmed: isActive && !!data && !isConfirmed,
    error: page?.deleted
      ? '该网页已删除，可在回收站中恢复'
      : isRefused
        ? '网页不存在或无权访问'
        : isUnread
          ? '网页加载失败，请稍后重试'
          : null,
    isUnread,
    cacheSkipped: data?.cacheSkipped ?? false,
    offlineNoCache: isActive && !data && !loading && isOffline,
  }
}

/** Once true for a page it stays so: a page that is being read doesn't start anew because the server is asked again. */
function useConfirmed(token: string, isAnswered: boolean): boolean {
  const [confirmed, setConfirmed] = useState<string>()
  if (isAnswered && confirmed !== token) setConfirmed(token)
  useEffect(() => {
    const timer = setTimeout(() => setConfirmed(token), LONGEST_HELD_MS)
    return () => clearTimeout(timer)
  }, [token])
  return isAnswered || confirmed === token
}
