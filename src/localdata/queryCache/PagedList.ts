import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { hasChangedSince } from '@/localdata/queryCache/changeTimes'
import { keepShiftedItems } from '@/localdata/queryCache/keepShiftedItems'
import { subscribeLocalFirstInvalidation, type Rewrite } from '@/localdata/queryCache/markCacheStale'
import {
  awaitQueryCache,
  deleteQueryCacheEntry,
  peekQueryCache,
  readQueryCache,
  writeQueryCache,
} from '@/localdata/queryCache/queryCacheStore'
import { retryIfCopyIsStale } from '@/localdata/queryCache/recordsChanged'
import { removeFromCache } from '@/localdata/queryCache/removeFromCache'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'
import { withDatabaseTimeout } from '@/localdata/withDatabaseTimeout'

export interface ListPage<T> {
  items: T[]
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
  readCopy?: (page: number, pageSize: number) => Promise<KeptPage<T> | null>
  /**
   * Whether existing items can change too. If so, all loaded pages are requested again after a change, not only the new
   * items.
   */
  isEdited?: boolean
}

export interface KeptPage<T> {
  payload: ListPage<T>
  savedAt: number
}

export interface PagedListState<T> extends ListPage<T> {
  total: number
  /** The highest page that is shown. */
  page: number
  loading: boolean
  loadingMore: boolean
  /** The last requested page is neither cached nor available from the server. */
  hasFailed: boolean
  /** The last requested page isn't cached, and the device is offline. */
  isOffline: boolean
  /** The error of the last request. Items can be shown all the same: from the cache, or from an earlier request. */
  failure?: unknown
}

type Answer<T> = (ListPage<T> & { failure?: unknown }) | MissingPage

class MissingPage {
  constructor(
    readonly isOffline: boolean,
    readonly failure?: unknown,
  ) {}
}

type ListName = Pick<PagedListConfig<unknown>, 'domain' | 'op' | 'params' | 'pageSize'>

const pageKey = ({ domain, op, params, pageSize }: ListName, page: number): QueryKey => [
  domain,
  op,
  { ...params, page, pageSize },
]

const EMPTY = { items: [], total: 0, page: 0, hasFailed: false, isOffline: false }

/**
 * A long list that is loaded page by page. Cached pages are shown at once, also offline, and then replaced by the
 * server's response.
 */
export class PagedList<T> {
  private state: PagedListState<T> = { ...EMPTY, loading: true, loadingMore: false }
  private listener: (() => void) | null = null
  /** Increased when the list is loaded anew or its screen is closed: results of earlier requests are then ignored. */
  private generation = 0
  private loadingMore: Promise<void> | null = null
  /** Ids of items removed since the list was last loaded anew. Responses to earlier requests may still contain them. */
  private readonly dropped = new Set<string>()
  /** The list was loaded anew while `loadMore` was loading a page: that page has to be requested again. */
  private wasLoadMoreInterrupted = false
  /** The server has answered since the screen was opened. */
  private hasServerAnswered = false

  constructor(private readonly config: PagedListConfig<T>) {}

  getState = (): PagedListState<T> => this.state

  subscribe = (listener: () => void): (() => void) => {
    this.listener = listener
    const stopWatching = subscribeLocalFirstInvalidation((domain, _, rewrite) => {
      if (domain !== this.config.domain) return
      if (rewrite) this.applyRewrite(rewrite)
      else void this.reload({ untilSame: !this.config.isEdited })
    })
    // The server works again, so a failed request is repeated without waiting for the user. If the device was offline,
    // `useRefreshOnFocus` does this.
    const stopWaiting = whenServerReturns(() => {
      if (this.state.failure && !this.state.isOffline) void this.catchUp()
    })
    void this.refresh()
    return () => {
      stopWatching()
      stopWaiting()
      this.generation += 1
      this.listener = null
    }
  }

  /** Loads all shown pages again. The old items stay until the new ones have arrived. */
  refresh = (): Promise<void> => this.reload()

  /** Loads new items: requests pages from the top until they reach the items that are already shown. */
  catchUp = (): Promise<void> => this.reload({ untilSame: true })

  private async reload({ untilSame = false } = {}): Promise<void> {
    const generation = ++this.generation
    this.dropped.clear()
    this.wasLoadMoreInterrupted ||= this.loadingMore !== null
    this.loadingMore = null
    this.publish({ loading: !this.state.items.length, loadingMore: false })
    let next: PagedListState<T> = { ...EMPTY, loading: false, loadingMore: false }
    do {
      const page = next.page + 1
      const before = next
      const answer = await this.readPage(page, next.nextCursor, (copy) => {
        // Don't show an empty cached page: the server may still return items.
        if (generation === this.generation && !this.state.items.length && copy.items.length)
          this.publish(this.addPage(before, page, copy))
      })
      if (generation !== this.generation) return
      next = this.addPage(next, page, answer)
      const joined = untilSame && this.joinWithShown(next)
      if (joined) {
        next = joined
        break
      }
    } while (!next.hasFailed && next.items.length < this.state.items.length && hasMorePages(next))
    // If the request failed, the shown items stay. `loadingMore` is kept, because the next page may be loading now.
    const { items: shown, loadingMore } = this.state
    const isKept = next.hasFailed && shown.length > 0
    const { isOffline, failure } = next
    this.publish(isKept ? { loading: false, isOffline, failure } : { ...next, loadingMore })
    // The caller of the interrupted `loadMore` doesn't repeat it, so it is repeated here.
    if (this.wasLoadMoreInterrupted) void this.loadMore()
    this.wasLoadMoreInterrupted = false
  }

  /**
   * Puts the items that are already shown below the newly loaded ones. Returns undefined if items may have been added
   * or deleted further down: the next page then has to be loaded again too. Only the total number of items shows this.
   * Lists with cursors don't have it, so all their pages are loaded again.
   */
  private joinWithShown(next: PagedListState<T>): PagedListState<T> | undefined {
    const { getId } = this.config
    const { totalPages } = next
    const ids = this.state.items.map(getId)
    const last = next.items.at(-1)
    const from = last ? ids.indexOf(getId(last)) + 1 : 0
    const isSameBelow = next.total - next.items.length === this.state.total - from
    if (!from || !totalPages || next.hasFailed || !isSameBelow) return undefined
    const known = new Set(next.items.map(getId))
    const items = [...next.items, ...this.state.items.slice(from).filter((item) => !known.has(getId(item)))]
    return { ...next, items, page: this.pageReached(items.length, next.total, { page: totalPages, totalPages }) }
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
    const { items } = this.state
    const left = this.withoutDropped(items)
    if (left.length === items.length) return
    const total = Math.max(0, this.state.total - items.length + left.length)
    this.publish({ items: left, total, page: this.pageReached(left.length, total) })
  }

  private withoutDropped = (items: readonly T[]): T[] =>
    items.filter((item) => !this.dropped.has(this.config.getId(item)))

  /** Loads the next page. If one is loading already, returns its promise. */
  loadMore = (): Promise<void> => {
    if (this.loadingMore) return this.loadingMore
    const loading = this.loadNextPage().finally(() => {
      if (this.loadingMore === loading) this.loadingMore = null
    })
    this.loadingMore = loading
    return loading
  }

  private async loadNextPage(): Promise<void> {
    const { generation } = this
    const { getId } = this.config
    if (this.state.loading || !hasMorePages(this.state)) return
    const page = this.state.page + 1
    this.publish({ loadingMore: true })
    const copiedIds = new Set<string>()
    const answer = await this.readPage(page, this.state.nextCursor, (copy) => {
      if (generation !== this.generation) return
      const known = new Set(this.state.items.map(getId))
      const added = this.withoutDropped(copy.items).filter((item) => !known.has(getId(item)))
      for (const item of added) copiedIds.add(getId(item))
      this.publish({ items: [...this.state.items, ...added] })
    })
    if (generation !== this.generation) return
    // Reset before the page is published, because a listener may then call `loadMore` at once.
    this.loadingMore = null
    // The response replaces the items of the cached copy.
    const confirmed = { ...this.state, items: this.state.items.filter((item) => !copiedIds.has(getId(item))) }
    const isNext = page === this.state.page + 1
    // True if the list was refreshed in the meantime, and the refresh has already added this page.
    const isAlreadyAdded = page === this.state.page
    if (isNext || (isAlreadyAdded && !(answer instanceof MissingPage)))
      this.publish({ ...this.addPage(confirmed, page, answer), loadingMore: false })
    else this.publish({ ...(!isAlreadyAdded && confirmed), loadingMore: false })
    // If items were deleted in the meantime, the next items are now on an earlier page. Load that page.
    if (!isNext && !isAlreadyAdded) await this.loadMore()
  }

  /**
   * Returns the number of the last complete page. After a deletion, the last loaded page is incomplete, because on the
   * server later items have moved up into it. So that page is requested again.
   */
  private pageReached(
    count: number,
    total: number,
    reached: { page: number; totalPages?: number } = this.state,
  ): number {
    const { page, totalPages } = reached
    return totalPages && count < total ? Math.min(page, Math.floor(count / this.config.pageSize)) : page
  }

  /**
   * Reads the cached copy of a page. The copy of the page before it may have more items than `pageSize` (see
   * `keepShiftedItems`). The surplus items belong to the beginning of this page.
   */
  private async readCopy(page: number): Promise<KeptPage<T> | null> {
    const { pageSize, schema } = this.config
    const read = this.config.readCopy ?? ((at) => awaitQueryCache<ListPage<T>>(pageKey(this.config, at), { schema }))
    const [before, own] = await Promise.all([page > 1 ? read(page - 1, pageSize) : null, read(page, pageSize)])
    const pushedOut = before?.payload.items.slice(pageSize) ?? []
    const copy = own ?? (pushedOut.length ? before : null)
    if (!copy) return null
    const items = [...pushedOut, ...(own?.payload.items.slice(0, pageSize) ?? [])]
    if (page === 1) return { ...copy, payload: { ...copy.payload, items } }
    // The copy's totals are left out: they may be older than those of the first page.
    return { ...copy, payload: { items, nextCursor: copy.payload.nextCursor } }
  }

  /** Requests a page from the server. A cached copy that is read before the response arrives is passed to `onCopy`. */
  private async readPage(
    page: number,
    cursor: string | null | undefined,
    onCopy: (copy: ListPage<T>) => void,
  ): Promise<Answer<T>> {
    const { domain, pageSize, fetchPage, readCopy } = this.config
    const reading = this.readCopy(page)
    if (!networkStatusMonitor.canRequest()) return (await reading)?.payload ?? new MissingPage(true)
    let isOver = false
    void reading.then((copy) => {
      // After a response from the server, an outdated copy would show deleted items again.
      const isOutdated = !copy || (this.hasServerAnswered && hasChangedSince(domain, copy.savedAt))
      if (!isOver && !isOutdated) onCopy(copy.payload)
    })
    try {
      const askedAt = Date.now()
      const answer = await fetchPage(page, pageSize, cursor ?? undefined)
      this.hasServerAnswered = true
      const keep = () => {
        if (hasChangedSince(domain, askedAt)) return
        keepPage(this.config, page, { ...answer, items: this.withoutDropped(answer.items) })
      }
      if (!readCopy) void reading.then(keep)
      return answer
    } catch (failure) {
      appLogger.debug('[LocalFirst] 分页加载失败（保留本地内容）', { domain, page, error: failureText(failure) })
      const copy = await withDatabaseTimeout(reading)
      if (copy) retryIfCopyIsStale(domain, copy.savedAt, failure)
      return copy ? { ...copy.payload, failure } : new MissingPage(!networkStatusMonitor.canRequest(), failure)
    } finally {
      isOver = true
    }
  }

  private addPage(state: PagedListState<T>, page: number, answer: Answer<T>): PagedListState<T> {
    if (answer instanceof MissingPage) {
      const { isOffline, failure } = answer
      return { ...state, isOffline, failure, hasFailed: true }
    }
    const { total = state.total, totalPages = state.totalPages, nextCursor, about = state.about, failure } = answer
    const { getId, renew = (_, item) => item } = this.config
    const shown = new Map(this.state.items.map((item) => [getId(item), item]))
    const fresh = new Map(
      answer.items.map((item) => {
        const before = shown.get(getId(item))
        return [getId(item), before ? renew(before, item) : item]
      }),
    )
    const known = state.items.map((item) => {
      const now = fresh.get(getId(item))
      fresh.delete(getId(item))
      return now ?? item
    })
    const all = [...known, ...fresh.values()]
    const items = this.withoutDropped(all)
    const reached = { totalPages, nextCursor, about, page, hasFailed: false, isOffline: false, failure }
    return { ...state, ...reached, items, total: total - all.length + items.length }
  }

  private publish(change: Partial<PagedListState<T>>): void {
    this.state = { ...this.state, ...change }
    this.listener?.()
  }
}

export const hasMorePages = ({ page, totalPages = 0, nextCursor }: PagedListState<unknown>): boolean =>
  !page || page < totalPages || !!nextCursor

/**
 * Caches a page for the next visit. Deletes the cached next page if items may be missing between the two pages. This
 * function must not `await` anything: an item that is deleted meanwhile would be cached again.
 */
function keepPage<T>(config: PagedListConfig<T>, page: number, answer: ListPage<T>): void {
  const { schema, getId } = config
  const key = pageKey(config, page)
  const before = peekQueryCache<ListPage<T>>(key, schema)?.payload.items
  const items = before && keepShiftedItems(before, answer.items, getId)
  void writeQueryCache(key, { ...answer, items: items ?? answer.items }, { schema, isCopy: true })
  if (!items) void deleteQueryCacheEntry(pageKey(config, page + 1))
}

/** Updates the cached first page, if there is one, so that the next visit starts with the newest items. */
export async function refreshCachedFirstPage<T>(config: PagedListConfig<T>): Promise<void> {
  const readCopy = () => readQueryCache(pageKey(config, 1), { schema: config.schema })
  if (!(await readCopy())) return
  const answer = await config.fetchPage(1, config.pageSize)
  if (await readCopy()) keepPage(config, 1, answer)
}
