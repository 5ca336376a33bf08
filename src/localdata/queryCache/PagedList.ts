import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { hasChangedSince } from '@/localdata/queryCache/changeTimes'
import { subscribeLocalFirstInvalidation } from '@/localdata/queryCache/letCopiesAge'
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
  /** For pages that `fetchPage` keeps on the device itself, so that there is one copy of them. */
  readCopy?: (page: number, pageSize: number) => Promise<KeptPage<T> | null>
  /**
   * The server's order shows at once, also when it moves what stands. Its items never change in place, so after a change
   * it is read only up to where it goes on as before.
   */
  isLive?: boolean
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
  /** The last page that was asked for is neither on the device nor came from the server. */
  hasFailed: boolean
  /** The same, because there is no link. */
  isOffline: boolean
  /** What the server, or the way to it, answered instead. */
  failure?: unknown
}

type Answer<T> = ListPage<T> | NoPage

class NoPage {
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

/** A long list that is read page by page. Pages seen before come from the device at once, also without a link. */
export class PagedList<T> {
  private state: PagedListState<T> = { ...EMPTY, loading: true, loadingMore: false }
  private listener: (() => void) | null = null
  /** Raised by every new start, and by the end of the screen: what began before is dropped. */
  private generation = 0
  private loadingMore: Promise<void> | null = null
  private isRefreshing = false
  /** Taken out while the list is read anew: an answer from before would bring them back. */
  private readonly dropped = new Set<string>()
  /** A page was on its way when the list began anew. */
  private owesPage = false
  /** The server has answered since the screen was opened. */
  private hasHeard = false

  constructor(private readonly config: PagedListConfig<T>) {}

  getState = (): PagedListState<T> => this.state

  subscribe = (listener: () => void): (() => void) => {
    this.listener = listener
    const stopWatching = subscribeLocalFirstInvalidation((domain, haveRecordsChanged) => {
      if (domain === this.config.domain)
        void (haveRecordsChanged ? this.readAnew({ untilSame: this.config.isLive }) : this.reread())
    })
    void this.refresh()
    return () => {
      stopWatching()
      this.generation += 1
      this.listener = null
    }
  }

  /** Reads the list anew, as far as it was shown. That stays until the new one is there. */
  refresh = (): Promise<void> => this.readAnew()

  /** Asks what is new, from the top down to where the list goes on as it is shown. */
  catchUp = (): Promise<void> => this.readAnew({ untilSame: true })

  private async readAnew({ untilSame = false } = {}): Promise<void> {
    const generation = ++this.generation
    const { items } = this.state
    this.isRefreshing = true
    this.dropped.clear()
    this.owesPage ||= this.loadingMore !== null
    this.loadingMore = null
    this.publish({ loading: !items.length, loadingMore: false })
    let next: PagedListState<T> = { ...EMPTY, loading: false, loadingMore: false }
    do {
      const page = next.page + 1
      const answer = await this.readPage(page, next.nextCursor, (copy) => {
        if (generation === this.generation && !this.state.items.length) this.publish(this.take(next, page, copy))
      })
      if (generation !== this.generation) return
      next = this.withoutDropped(this.take(next, page, answer))
      const joined = untilSame && this.joined(next)
      if (joined) {
        next = joined
        break
      }
    } while (!next.hasFailed && next.items.length < this.state.items.length && hasMorePages(next))
    this.isRefreshing = false
    // A list that can't be had again is no reason to show an empty one. The next page may still be on its way.
    const { items: shown, loadingMore } = this.state
    this.publish(next.hasFailed && shown.length ? { loading: false } : { ...next, loadingMore })
    // Whoever asked for it would wait for ever.
    if (this.owesPage) void this.loadMore()
    this.owesPage = false
  }

  private withoutDropped(state: PagedListState<T>): PagedListState<T> {
    const items = state.items.filter((item) => !this.dropped.has(this.config.getId(item)))
    return { ...state, items, total: state.total - state.items.length + items.length }
  }

  /** What came anew, and then what is shown already: by the counts nothing has changed below. */
  private joined(next: PagedListState<T>): PagedListState<T> | undefined {
    const { getId } = this.config
    const ids = this.state.items.map(getId)
    const last = next.items.at(-1)
    const from = last ? ids.indexOf(getId(last)) + 1 : 0
    if (!from || next.hasFailed || next.total - next.items.length !== this.state.total - from) return undefined
    const known = new Set(next.items.map(getId))
    const items = [...next.items, ...this.state.items.slice(from).filter((item) => !known.has(getId(item)))]
    const { totalPages = next.page } = next
    return { ...next, items, page: this.pageReached(items.length, next.total, { page: totalPages, totalPages }) }
  }

  /** The copies were rewritten here: what is shown follows them, without asking the server. */
  private async reread(): Promise<void> {
    if (this.config.isLive) return this.rereadInPlace()
    const { generation } = this
    let next: PagedListState<T> = { ...this.state, ...EMPTY }
    while (!this.isRefreshing && next.page < this.pagesShown()) {
      const page = next.page + 1
      const copy = await this.readCopy(page)
      if (generation !== this.generation) return
      if (!copy) return this.refresh()
      next = this.take(next, page, copy.payload)
    }
    // An answer that is on its way may be older.
    if (this.isRefreshing) return this.refresh()
    this.publish({ items: this.renewed(this.state.items, next.items), total: next.total })
  }

  /** The copies of such a list are of different times: they tell what its items are, not which belong to it. */
  private async rereadInPlace(): Promise<void> {
    const { getId, renew = (_, copy) => copy } = this.config
    const pages = Array.from({ length: this.pagesShown() }, (_, at) => this.readCopy(at + 1))
    const kept = (await Promise.all(pages)).flatMap((copy) => copy?.payload.items ?? [])
    const byId = new Map(kept.map((item) => [getId(item), item]))
    this.publish({
      items: this.state.items.map((item) => {
        const copy = byId.get(getId(item))
        return copy ? renew(item, copy) : item
      }),
    })
  }

  private pagesShown = (): number =>
    Math.max(this.state.page, Math.ceil(this.state.items.length / this.config.pageSize))

  /** Takes out what was deleted, of the device's copies too. */
  remove = async (ids: readonly string[]): Promise<void> => {
    this.drop(ids)
    await takeOutOfCopies(this.config.domain, ids)
  }

  /** Takes out of what is shown only: for one thing after another, whose copies are cleaned once at the end. */
  drop = (ids: readonly string[]): void => {
    const { items } = this.state
    const left = items.filter((item) => !ids.includes(this.config.getId(item)))
    const total = Math.max(0, this.state.total - items.length + left.length)
    this.publish({ items: left, total, page: this.pageReached(left.length, total) })
    if (this.isRefreshing) ids.forEach((id) => this.dropped.add(id))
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
    if (this.state.loading || !hasMorePages(this.state)) return
    const page = this.state.page + 1
    const show = (answer: Answer<T>, loadingMore: boolean) => {
      if (generation === this.generation) this.publish({ ...this.take(this.state, page, answer), loadingMore })
    }
    this.publish({ loadingMore: true })
    const answer = await this.readPage(page, this.state.nextCursor, (copy) => show(copy, true))
    // Whoever hears of this page may ask for the next one at once.
    if (generation === this.generation) this.loadingMore = null
    show(answer, false)
  }

  /** Where things were taken out, the server's later ones have moved up: into pages that were read before. */
  private pageReached(
    count: number,
    total: number,
    reached: { page: number; totalPages?: number } = this.state,
  ): number {
    const { page, totalPages } = reached
    return totalPages && count < total ? Math.min(page, Math.floor(count / this.config.pageSize)) : page
  }

  private async readCopy(page: number): Promise<KeptPage<T> | null> {
    const { pageSize, schema, readCopy } = this.config
    return readCopy ? readCopy(page, pageSize) : readQueryCache<ListPage<T>>(pageKey(this.config, page), { schema })
  }

  /** The device's copy is handed over at once, while the server is asked. */
  private async readPage(
    page: number,
    cursor: string | null | undefined,
    onCopy: (copy: ListPage<T>) => void,
  ): Promise<Answer<T>> {
    const { domain, pageSize, schema, fetchPage, readCopy, isLive } = this.config
    const cached = await this.readCopy(page)
    const copy = cached?.payload
    const hasAged = isLive || (!!cached && hasChangedSince(domain, cached.savedAt))
    // Below what is shown, or after it was taken out, an aged page would show again what is gone.
    const isBehind = hasAged && (this.state.items.length > 0 || (isLive && this.hasHeard))
    if (copy && !(isBehind && networkStatusMonitor.canRequest())) onCopy(copy)
    if (!networkStatusMonitor.canRequest()) return copy ?? new NoPage(true)
    try {
      const askedAt = Date.now()
      const answer = await fetchPage(page, pageSize, cursor ?? undefined)
      this.hasHeard = true
      if (!readCopy && !hasChangedSince(domain, askedAt))
        void writeQueryCache(pageKey(this.config, page), answer, { schema })
      if (hasAged) {
        const known = [...(copy?.items ?? []), ...this.state.items]
        return { ...answer, items: this.renewed(known, answer.items) }
      }
      if (!copy) return answer
      // Photos that change places while one looks at them would be worse than ones that come with the next visit. The
      // next page follows on what is shown.
      const items = this.renewed(copy.items, answer.items, copy.items)
      return { ...answer, items, nextCursor: copy.nextCursor }
    } catch (failure) {
      appLogger.debug('[LocalFirst] 分页加载失败（保留本地内容）', { domain, page, error: failureText(failure) })
      return copy ?? new NoPage(!networkStatusMonitor.canRequest(), failure)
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
    if (answer instanceof NoPage) {
      const { isOffline, failure } = answer
      return { ...state, isOffline, failure, hasFailed: true }
    }
    const { items, total = state.total, totalPages, nextCursor } = answer
    const { getId, renew = (_, fresh) => fresh } = this.config
    const fresh = new Map(items.map((item) => [getId(item), item]))
    const known = state.items.map((item) => {
      const now = fresh.get(getId(item))
      fresh.delete(getId(item))
      return now ? renew(item, now) : item
    })
    const reached = { total, totalPages, nextCursor, page, hasFailed: false, isOffline: false, failure: undefined }
    return { ...state, ...reached, items: [...known, ...fresh.values()] }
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
