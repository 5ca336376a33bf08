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
/**
 * How long a cached copy is held back until the server has confirmed that the page may still be shown. After that it is
 * shown anyway, for users with a slow connection.
 */
const MAX_HOLD_MS = 1_000

interface LoadedPage {
  /** Null if the page no longer exists, or if this user may no longer see it. */
  page: WebPage | null
  cacheSkipped: boolean
}

export interface WebPageState {
  page: WebPage | null
  /** The page's HTML, ready to be shown. */
  html: string
  loading: boolean
  /** There is a cached copy, but the server has not confirmed yet that the page may still be shown. */
  isUnconfirmed: boolean
  /** The message to show instead of the page. */
  error: string | null
  /** The page could not be loaded, but may still exist. */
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

/** Loads a page and caches it, unless it is deleted, refused or too large. */
async function load(token: string, key: QueryKey): Promise<LoadedPage> {
  const page = await WebPageApi.getByToken(token).catch((failure: unknown) => {
    // A refusal isn't thrown as an error: after an error, the cached copy would stay visible.
    if (isRefusal(failure)) return null
    throw failure
  })
  const cacheSkipped = !!page && !page.deleted && lengthOf(page) > MAX_KEPT_LENGTH
  if (!page || page.deleted || cacheSkipped) await deleteQueryCacheEntry(key)
  else await writeQueryCache(key, { page, cacheSkipped })
  return { page, cacheSkipped }
}

/**
 * Loads one generated page, or its cached copy when offline. The server is asked each time the page is opened, because
 * its owner may have hidden or deleted it; with `asksOnReturn` also when the user comes back to it. A new `reloadKey`
 * loads the page again.
 */
export function useWebPage(token: string, { enabled = true, reloadKey = 0, asksOnReturn = true } = {}): WebPageState {
  const key = webPageKey(token)
  const isActive = enabled && token !== ''
  const query = useLocalFirstQuery<LoadedPage>({
    key,
    enabled: isActive,
    // Not `persistent`, because `load` itself decides which pages are stored on the device.
    policy: { ttlMs: asksOnReturn ? undefined : 0, persistent: false },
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

/**
 * Whether the page may be shown. Once true, it stays true. Otherwise a spinner could replace a page that the user reads.
 */
function useConfirmed(token: string, isAnswered: boolean): boolean {
  const [confirmed, setConfirmed] = useState<string>()
  if (isAnswered && confirmed !== token) setConfirmed(token)
  useEffect(() => {
    const timer = setTimeout(() => setConfirmed(token), MAX_HOLD_MS)
    return () => clearTimeout(timer)
  }, [token])
  return isAnswered || confirmed === token
}
