import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { hasChangedSince } from '@/localdata/queryCache/changeTimes'
import { subscribeLocalFirstInvalidation } from '@/localdata/queryCache/localFirst'
import { readQueryCache, writeQueryCache } from '@/localdata/queryCache/queryCacheStore'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'
import { takeOutOfCopies } from '@/localdata/queryCache/takeOutOfCopies'

export interface ListPage<T> {
  items: T[]
  total?: number
  /** For lists with numbered pages. */
  totalPages?: number
  /** For lists where each page says with what to ask for the next one; null after the last. */
  nextCursor?: string | null
}

export interface PagedListConfig<T> {
  /** The namespace: `recordsChanged` of it has the list read again. */
  domain: string
  op: string
  params?: object
  pageSize: number
  schema?: number
  fetchPage: (page: number, pageSize: number, cursor?: string) => Promise<ListPage<T>>
  getId: (item: T) => string
  /** Brings an item that is shown from the device's copy up to date, at its place. */
  renew?: (shown: T, fresh: T) => T
}

export interface PagedListState<T> extends ListPage<T> {
  total: number
  /** The highest page that is shown. */
  page: number
  loading: boolean
  loadingMore: boolean
  /** The last page that was asked for is neither on the device nor came from the server. */
  hasFailed: boolean
  /** The same, because there is no link. */
  isOffline: boolean
}

type Answer<T> = ListPage<T> | 'failed' | 'offline'

type ListName = Pick<PagedListConfig<unknown>, 'domain' | 'op' | 'params' | 'pageSize'>

const pageKey = ({ domain, op, params, pageSize }: ListName, page: number): QueryKey => [
  domain,
  op,
  { ...params, page, pageSize },
]

const EMPTY = { items: [], total: 0, page: 0, hasFailed: false, isOffline: false }

/** A long list that is read page by page. Pages seen before come from the device at once, also without a link. */
export class PagedList<T> {
  private state: PagedListState<T> = { ...EMPTY, loading: true, loadingMore: false }
  private listener: (() => void) | null = null
  /** Raised by every new start, and by the end of the screen: what began before is dropped. */
  private generation = 0
  private loadingMore: Promise<void> | null = null
  private isRefreshing = false

  constructor(private readonly config: PagedListConfig<T>) {}

  getState = (): PagedListState<T> => this.state

  subscribe = (listener: () => void): (() => void) => {
    this.listener = listener
    const stopWatching = subscribeLocalFirstInvalidation((domain, haveRecordsChanged) => {
      if (domain === this.config.domain) void (haveRecordsChanged ? this.refresh() : this.reread())
    })
    void this.refresh()
    return () => {
      stopWatching()
      this.generation += 1
      this.listener = null
    }
  }

  /** Reads the list anew, as far as it was shown. That stays until the new one is there. */
  refresh = async (): Promise<void> => {
    const generation = ++this.generation
    const { items } = this.state
    this.isRefreshing = true
    this.loadingMore = null
    this.publish({ loading: !items.length, loadingMore: false })
    let next: PagedListState<T> = { ...EMPTY, loading: false, loadingMore: false }
    do {
      const page = next.page + 1
      const answer = await this.readPage(page, next.nextCursor, (copy) => {
        if (generation === this.generation && !this.state.items.length) this.publish(this.take(next, page, copy))
      })
      if (generation !== this.generation) return
      next = this.take(next, page, answer)
    } while (!next.hasFailed && next.page < this.state.page && hasMorePages(next))
    this.isRefreshing = false
    // A list that can't be had again is no reason to show an empty one. The next page may still be on its way.
    const { items: shown, loadingMore } = this.state
    this.publish(next.hasFailed && shown.length ? { loading: false } : { ...next, loadingMore })
  }

  /** The copies were rewritten here: what is shown follows them, without asking the server. */
  private async reread(): Promise<void> {
    const { generation } = this
    let next: PagedListState<T> = { ...this.state, ...EMPTY }
    while (!this.isRefreshing && next.page < this.state.page) {
      const page = next.page + 1
      const copy = await readQueryCache<ListPage<T>>(pageKey(this.config, page), { schema: this.config.schema })
      if (generation !== this.generation) return
      if (!copy) return this.refresh()
      next = this.take(next, page, copy.payload)
    }
    // An answer that is on its way may be older.
    if (this.isRefreshing) return this.refresh()
    this.publish({ items: next.items, total: next.total })
  }

  /** Takes out what was deleted, of the device's copies too. */
  remove = async (ids: readonly string[]): Promise<void> => {
    const { items, total } = this.state
    const left = items.filter((item) => !ids.includes(this.config.getId(item)))
    this.publish({ items: left, total: Math.max(0, total - items.length + left.length) })
    await takeOutOfCopies(this.config.domain, ids)
  }

  /** Whoever asks while a page is on its way waits for that one. */
  loadMore = (): Promise<void> => {
    if (this.loadingMore) return this.loadingMore
    const loading = this.loadNextPage().finally(() => {
      if (this.loadingMore === loading) this.loadingMore = null
    })
    this.loadingMore = loading
    return loading
  }

  private async loadNextPage(): Promise<void> {
    const generation = this.generation
    const page = this.state.page + 1
    if (this.state.loading || !hasMorePages(this.state)) return
    const show = (answer: Answer<T>, loadingMore: boolean) => {
      if (generation === this.generation) this.publish({ ...this.take(this.state, page, answer), loadingMore })
    }
    this.publish({ loadingMore: true })
    const answer = await this.readPage(page, this.state.nextCursor, (copy) => show(copy, true))
    // Whoever hears of this page may ask for the next one at once.
    if (generation === this.generation) this.loadingMore = null
    show(answer, false)
  }

  /** The device's copy is handed over at once, while the server is asked. */
  private async readPage(
    page: number,
    cursor: string | null | undefined,
    onCopy: (copy: ListPage<T>) => void,
  ): Promise<Answer<T>> {
    const { domain, pageSize, schema, fetchPage } = this.config
    const key = pageKey(this.config, page)
    const cached = await readQueryCache<ListPage<T>>(key, { schema })
    const copy = cached?.payload
    const hasAged = !!cached && hasChangedSince(domain, cached.savedAt)
    // Below what is shown, an aged page would show again what is gone.
    if (copy && !(hasAged && this.state.items.length && networkStatusMonitor.canRequest())) onCopy(copy)
    if (!networkStatusMonitor.canRequest()) return copy ?? 'offline'
    try {
      const askedAt = Date.now()
      const answer = await fetchPage(page, pageSize, cursor ?? undefined)
      if (!hasChangedSince(domain, askedAt)) void writeQueryCache(key, answer, { schema })
      if (!copy) return answer
      if (hasAged) return { ...answer, items: this.renewed([...this.state.items, ...copy.items], answer.items) }
      // Photos that change places while one looks at them would be worse than ones that come with the next visit. The
      // next page follows on what is shown.
      const items = this.renewed(copy.items, answer.items, copy.items)
      return { ...answer, items, nextCursor: copy.nextCursor }
    } catch (failure) {
      appLogger.debug('[LocalFirst] 分页加载失败（保留本地内容）', { domain, page, error: failureText(failure) })
      return copy ?? (networkStatusMonitor.canRequest() ? 'failed' : 'offline')
    }
  }

  /** The items of `order`, each brought up to date at its place. */
  private renewed(shown: readonly T[], fresh: readonly T[], order: readonly T[] = fresh): T[] {
    const { getId, renew = () => undefined } = this.config
    const byId = (items: readonly T[]) => new Map(items.map((item) => [getId(item), item]))
    const [older, newer] = [byId(shown), byId(fresh)]
    return order.map((item) => {
      const [old, now] = [older.get(getId(item)), newer.get(getId(item))]
      return (old && now && renew(old, now)) ?? item
    })
  }

  private take(state: PagedListState<T>, page: number, answer: Answer<T>): PagedListState<T> {
    if (typeof answer === 'string') return { ...state, hasFailed: true, isOffline: answer === 'offline' }
    const { items, total = state.total, totalPages, nextCursor } = answer
    const reached = { ...state, total, totalPages, nextCursor, hasFailed: false, isOffline: false }
    const { getId } = this.config
    if (state.page >= page) {
      const byId = new Map(items.map((item) => [getId(item), item]))
      return { ...reached, items: state.items.map((item) => byId.get(getId(item)) ?? item) }
    }
    const known = new Set(state.items.map(getId))
    const added = items.filter((item) => !known.has(getId(item)) && known.add(getId(item)))
    return { ...reached, page, items: [...state.items, ...added] }
  }

  private publish(change: Partial<PagedListState<T>>): void {
    this.state = { ...this.state, ...change }
    this.listener?.()
  }
}

export const hasMorePages = ({ page, totalPages = 0, nextCursor }: PagedListState<unknown>): boolean =>
  !page || page < totalPages || !!nextCursor

/**
 * Puts what is new before the device's copy of the first page, so that the next visit begins with it. The copies of the
 * other pages follow on as before.
 */
export async function renewFirstPage<T>(config: PagedListConfig<T>): Promise<void> {
  const { domain, pageSize, schema, getId, fetchPage } = config
  const key = pageKey(config, 1)
  if (!(await readQueryCache(key, { schema }))) return
  const { items, ...counts } = await fetchPage(1, pageSize)
  const copy = (await readQueryCache<ListPage<T>>(key, { schema }))?.payload
  if (!copy) return
  const known = new Set(copy.items.map(getId))
  const added = items.filter((item) => !known.has(getId(item)))
  // So many are new that there is a gap.
  if (added.length === items.length) recordsChanged(domain)
  else await writeQueryCache(key, { ...counts, items: [...added, ...copy.items] }, { schema })
}
