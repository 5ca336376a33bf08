import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { hasChangedSince } from '@/localdata/queryCache/changeTimes'
import { keepUnchanged } from '@/localdata/queryCache/keepUnchanged'
import { limitCachedRows, putRows, readCachedPage, type FirstRows } from '@/localdata/queryCache/longList'
import { subscribeLocalFirstInvalidation, type Rewrite } from '@/localdata/queryCache/markCacheStale'
import {
  awaitQueryCache,
  peekQueryCache,
  readQueryCache,
  writeQueryCache,
} from '@/localdata/queryCache/queryCacheStore'
import { retryIfCopyIsStale } from '@/localdata/queryCache/recordsChanged'
import { removeFromCache } from '@/localdata/queryCache/removeFromCache'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'
import { withDatabaseTimeout } from '@/localdata/withDatabaseTimeout'

export interface ListPage<T> {
  items: readonly T[]
  total?: number
  /** For lists with numbered pages. */
  totalPages?: number
  /** For lists with cursors: the cursor of the next page, null after the last one. */
  nextCursor?: string | null
  /** Other data about the whole list, from the response with the first page. */
  about?: unknown
}

export interface PagedListConfig<T> {
  /** The cache namespace. `recordsChanged` with this name makes the list load again. */
  domain: string
  op: string
  params?: object
  pageSize: number
  schema?: number
  /** Here, `pageSize` may be a multiple of the one above, to load several pages with one request. */
  fetchPage: (page: number, pageSize: number, cursor?: string) => Promise<ListPage<T>>
  getId: (item: T) => string
  /**
   * Combines an item that is already shown with its newly loaded version. By default, the new version replaces the old
   * one.
   */
  renew?: (shown: T, fresh: T) => T
  /**
   * Reads a cached page. Set this if `fetchPage` already stores the pages on the device, so that they aren't stored
   * twice.
   */
  readCopy?: (page: number, pageSize: number) => Promise<CachedPage<T> | null>
}

export interface CachedPage<T> {
  payload: ListPage<T>
  savedAt: number
}

interface LoadedRows<T> extends ListPage<T> {
  /** The number of pages up to the last row; 0 until the cache or the server has answered. */
  page: number
  hasMore: boolean
}

export interface PagedListState<T> extends LoadedRows<T> {
  items: T[]
  total: number
  loading: boolean
  loadingMore: boolean
  /** The last requested page is neither cached nor available from the server. */
  hasFailed: boolean
  /** The last requested page isn't cached, and the device is offline. */
  isOffline: boolean
  /** The error of the last request. Items can be shown all the same: from the cache, or from an earlier request. */
  failure?: unknown
}

/** The server may limit the length of a response, so a longer list is loaded with several requests. */
export const MAX_ROWS_IN_RESPONSE = 100

const NO_ROWS = { items: [], total: 0, page: 0, hasMore: true }
const SETTLED = { loading: false, loadingMore: false, hasFailed: false, isOffline: false, failure: undefined }

const hasMoreAfter = (page: number, { totalPages = 0, nextCursor }: ListPage<unknown>): boolean =>
  page < totalPages || !!nextCursor

/**
 * A long list that is loaded page by page. Cached pages are shown at once, also offline, and then replaced by the
 * server's response. When records have changed, and when the user returns, all shown rows are loaded again.
 */
export class PagedList<T> {
  private state: PagedListState<T> = { ...NO_ROWS, ...SETTLED, loading: true }
  private listener: (() => void) | null = null
  /** Increased by each load, and when the screen is closed: results of earlier loads are then ignored. */
  private generation = 0
  private latestLoad = Promise.resolve()
  /** Ids of items removed since the last refresh. Responses to earlier requests may still contain them. */
  private readonly dropped = new Set<string>()
  /** The shown rows are the server's latest ones. If not, they are loaded again together with the next page. */
  private isUpToDate = false
  /** The server has answered since the screen was opened. */
  private hasServerAnswered = false

  constructor(private readonly config: PagedListConfig<T>) {}

  getState = (): PagedListState<T> => this.state

  subscribe = (listener: () => void): (() => void) => {
    this.listener = listener
    const stopWatching = subscribeLocalFirstInvalidation((domain, _, rewrite) => {
      if (domain !== this.config.domain) return
      if (rewrite) this.applyRewrite(rewrite)
      else void this.refresh()
    })
    // The server works again, so a failed request is repeated without waiting for the user. If the device was offline,
    // `useRefreshOnFocus` does this.
    const stopWaiting = whenServerReturns(() => {
      if (this.state.failure && !this.state.isOffline) void this.refresh()
    })
    void this.refresh()
    return () => {
      stopWatching()
      stopWaiting()
      this.generation += 1
      this.latestLoad = Promise.resolve()
      this.listener = null
    }
  }

  /** Loads all shown rows again. The old ones stay until the new ones have arrived. */
  refresh = (): Promise<void> => {
    this.isUpToDate = false
    this.dropped.clear()
    return this.load(this.state.loadingMore)
  }

  /** Loads the next page. If it is loading already, waits for it. */
  loadMore = (): Promise<void> => {
    const { loading, loadingMore, hasMore } = this.state
    if (loadingMore) return this.latestLoad
    return loading || !hasMore ? Promise.resolve() : this.load(true)
  }

  private load(withNextPage: boolean): Promise<void> {
    const generation = ++this.generation
    // `load` may be called again while the state is published. So the request is sent afterwards.
    this.latestLoad = Promise.resolve().then(() => this.run(generation, withNextPage))
    const { items, hasMore, hasFailed } = this.state
    // If the list is known to be empty, the screen continues to say so. Otherwise a spinner would flicker after every
    // change of any records.
    this.publish({ loading: !items.length && (hasMore || hasFailed), loadingMore: withNextPage })
    return this.latestLoad
  }

  private async run(generation: number, withNextPage: boolean): Promise<void> {
    const isReplaced = () => generation !== this.generation
    if (isReplaced()) return this.latestLoad
    const { getId, pageSize } = this.config
    const { items: shown, page } = this.state
    const isNextPageOnly = withNextPage && this.isUpToDate
    const shownPages = Math.ceil(shown.length / pageSize)
    const first = isNextPageOnly ? page + 1 : 1
    const count = isNextPageOnly ? 1 : Math.max(1, shownPages + (withNextPage ? 1 : 0))
    const shownIds = new Set(shown.map(getId))
    const join = (loaded: LoadedRows<T>) => {
      const { items, hasMore } = this.state
      // Leaves out the rows of a cached copy that were only shown until the server has answered.
      const staying = items.filter((item) => shownIds.has(getId(item)))
      return this.withRows({ items: staying, hasMore }, isNextPageOnly ? staying.length : 0, loaded)
    }

    const reading = this.readCopy(first, count)
    let hasAnswered = false
    void reading.then((copy) => {
      if (!copy || hasAnswered || isReplaced() || !networkStatusMonitor.canRequest()) return
      // After a response from the server, an outdated copy would show deleted items again.
      if (this.hasServerAnswered && hasChangedSince(copy.savedAt, this.config.domain)) return
      const rows = join(copy.rows)
      if (rows.items.length > shown.length) this.publish({ ...rows, loading: false })
    })

    const droppedBefore = this.dropped.size
    const answer = await this.askServer(first, count)
    hasAnswered = true
    if (isReplaced()) return this.latestLoad
    if ('items' in answer) {
      // After a deletion, the server's pages begin at other rows. The next page alone could then lack some.
      this.isUpToDate = this.dropped.size === droppedBefore
      return this.publish({ ...join(answer), ...SETTLED })
    }

    const { failure } = answer
    const copy = await withDatabaseTimeout(reading)
    if (isReplaced()) return this.latestLoad
    if (copy) retryIfCopyIsStale(this.config.domain, copy.savedAt, failure)
    const rows = copy && join(copy.rows)
    const isWhole = rows && (!rows.hasMore || rows.items.length >= shown.length + (withNextPage ? 1 : 0))
    if (isWhole) {
      this.isUpToDate = false
      return this.publish({ ...rows, ...SETTLED, failure })
    }
    const hasFailed = this.state.hasFailed || withNextPage || !shown.length
    this.publish({ ...SETTLED, hasFailed, isOffline: !networkStatusMonitor.canRequest(), failure })
  }

  /** Applies a change or deletion made on this device to the shown items, before the server is asked. */
  private applyRewrite(rewrite: Rewrite): void {
    const { getId } = this.config
    const { items } = this.state
    const changed = rewrite(items)
    if (changed === items) return
    const left = new Set(changed.map(getId))
    this.drop(items.map(getId).filter((id) => !left.has(id)))
    this.publish({ items: changed })
  }

  /** Removes deleted items from this list and from all cached copies. */
  remove = async (ids: readonly string[]): Promise<void> => {
    this.drop(ids)
    await removeFromCache(this.config.domain, ids)
  }

  /**
   * Removes items from this list, but not from the cached copies. When several items are deleted one by one, it is
   * faster to clean the copies once at the end.
   */
  drop = (ids: readonly string[]): void => {
    for (const id of ids) this.dropped.add(id)
    const { items, total } = this.state
    const left = this.withoutDropped(items)
    if (left.length === items.length) return
    this.isUpToDate = false
    this.publish({ items: left, total: Math.max(0, total - items.length + left.length) })
  }

  private withoutDropped = (items: readonly T[]): T[] =>
    items.filter((item) => !this.dropped.has(this.config.getId(item)))

  /** Requests `count` pages, with as few requests as possible. */
  private async askServer(first: number, count: number): Promise<LoadedRows<T> | { failure?: unknown }> {
    if (!networkStatusMonitor.canRequest()) return {}
    const { domain, pageSize, fetchPage, readCopy } = this.config
    const requests = Math.min(count, Math.ceil((count * pageSize) / MAX_ROWS_IN_RESPONSE))
    let size = Math.ceil(count / requests) * pageSize
    let nextCursor = first > 1 ? this.state.nextCursor : undefined
    let rows: LoadedRows<T> = { items: [], page: first, hasMore: true }
    const askedAt = Date.now()
    try {
      let page = first
      do {
        const answer = await fetchPage(page, size, nextCursor ?? undefined)
        nextCursor = answer.nextCursor
        rows = { ...rows, ...answer, items: [...rows.items, ...answer.items], hasMore: hasMoreAfter(page, answer) }
        page += 1
        // If the server sends fewer rows than requested, its next page has to begin right after them.
        size = Math.min(size, answer.items.length)
      } while (count > 1 && size && rows.hasMore && rows.items.length < count * pageSize)
      if (count > 1) rows.page = Math.max(1, Math.min(count, Math.floor(rows.items.length / pageSize)))
    } catch (failure) {
      appLogger.debug('[LocalFirst] 分页加载失败（保留本地内容）', { domain, first, error: failureText(failure) })
      return { failure }
    }
    this.hasServerAnswered = true
    if (!readCopy) void cacheRows(this.config, first, { ...rows, items: this.withoutDropped(rows.items) }, askedAt)
    return rows
  }

  private async readCopy(first: number, count: number): Promise<{ rows: LoadedRows<T>; savedAt: number } | undefined> {
    const { pageSize, readCopy } = this.config
    const copy = await (readCopy
      ? readCopy(first, count * pageSize)
      : readCachedRows(this.config, first, count * pageSize))
    if (!copy) return undefined
    const { payload, savedAt } = copy
    const rows = { ...payload, page: first - 1 + count, hasMore: hasMoreAfter(first, payload) }
    // The total of an old copy doesn't replace that of the first page.
    return { rows: first > 1 ? { ...rows, total: undefined } : rows, savedAt }
  }

  /** The state after rows were loaded. */
  private withRows(known: FirstRows<T>, start: number, loaded: LoadedRows<T>): PagedListState<T> {
    const { getId, renew = (_, fresh) => fresh } = this.config
    const shown = new Map(this.state.items.map((item) => [getId(item), item]))
    const items = loaded.items.map((fresh) => {
      const before = shown.get(getId(fresh))
      return before ? renew(before, fresh) : fresh
    })
    const rows = putRows(known, start, { items, hasMore: loaded.hasMore }, getId)!
    const left = this.withoutDropped(rows.items)
    const { total = this.state.total, about = this.state.about } = loaded
    const counted = Math.max(0, total - rows.items.length + left.length)
    return { ...this.state, ...loaded, ...rows, about, items: left, total: counted }
  }

  private publish(change: Partial<PagedListState<T>>): void {
    this.state = keepUnchanged(this.state, { ...this.state, ...change })
    this.listener?.()
  }
}

type CachedRows<T> = FirstRows<T> & Pick<ListPage<T>, 'total' | 'about'>

const keyOf = <T>({ domain, op, params, pageSize }: PagedListConfig<T>): QueryKey => [
  domain,
  op,
  { ...params, pageSize },
]

async function readCachedRows<T>(
  config: PagedListConfig<T>,
  page: number,
  pageSize: number,
): Promise<CachedPage<T> | null> {
  const copy = await awaitQueryCache<CachedRows<T>>(keyOf(config), config)
  const rows = copy && readCachedPage(copy.payload, page, pageSize)
  if (!rows) return null
  const { total, about } = copy.payload
  return {
    payload: { items: rows.items, total, about, totalPages: rows.hasMore ? page + 1 : page },
    savedAt: copy.savedAt,
  }
}

async function cacheRows<T>(
  config: PagedListConfig<T>,
  page: number,
  loaded: LoadedRows<T>,
  askedAt: number,
): Promise<void> {
  const { domain, schema, pageSize, getId } = config
  const key = keyOf(config)
  await awaitQueryCache(key, config)
  // The response may still contain items that were deleted during the request. Don't `await` anything after this check.
  if (hasChangedSince(askedAt, domain)) return
  const cached = peekQueryCache<CachedRows<T>>(key, schema)?.payload
  const rows = putRows(cached ?? { items: [], hasMore: true }, (page - 1) * pageSize, loaded, getId)
  const { total = cached?.total, about = cached?.about } = loaded
  if (rows) void writeQueryCache(key, { ...limitCachedRows(rows), total, about }, { schema, isCopy: true })
}

/** Updates the cached first page, if there is one, so that the next visit starts with the newest items. */
export async function refreshCachedFirstPage<T>(config: PagedListConfig<T>): Promise<void> {
  if (!(await readQueryCache(keyOf(config), config))) return
  const askedAt = Date.now()
  const answer = await config.fetchPage(1, config.pageSize)
  await cacheRows(config, 1, { ...answer, page: 1, hasMore: hasMoreAfter(1, answer) }, askedAt)
}
