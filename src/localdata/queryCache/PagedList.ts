import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { inTime } from '@/localdata/inTime'
import { hasChangedSince } from '@/localdata/queryCache/changeTimes'
import { keepingPushedOut } from '@/localdata/queryCache/keepingPushedOut'
import { subscribeLocalFirstInvalidation, type Rewrite } from '@/localdata/queryCache/letCopiesAge'
import {
  awaitQueryCache,
  deleteQueryCacheEntry,
  peekQueryCache,
  readQueryCache,
  writeQueryCache,
} from '@/localdata/queryCache/queryCacheStore'
import { copyStandsIn } from '@/localdata/queryCache/recordsChanged'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'
import { takeOutOfCopies } from '@/localdata/queryCache/takeOutOfCopies'

export interface ListPage<T> {
  items: T[]
  total?: number
  /** For lists with numbered pages. */
  totalPages?: number
  /** For lists where each page says with what to ask for the next one; null after the last. */
  nextCursor?: string | null
  /** What the first answer says besides of the whole list. */
  about?: unknown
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
  /** Brings an item that is shown up to date, at its place. */
  renew?: (shown: T, fresh: T) => T
  /** For pages that `fetchPage` keeps on the device itself, so that there is one copy of them. */
  readCopy?: (page: number, pageSize: number) => Promise<KeptPage<T> | null>
  /** Its items are corrected as well: after a change all pages that are shown are read again, not only the first. */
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
  /** The last page that was asked for is neither on the device nor came from the server. */
  hasFailed: boolean
  /** The same, because there is no link. */
  isOffline: boolean
  /** What the server, or the way to it, answered instead. The device may have had the page, or the rows that stay. */
  failure?: unknown
}

type Answer<T> = (ListPage<T> & { failure?: unknown }) | NoPage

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

/**
 * A long list that is read page by page. Pages seen before come from the device at once, also without a link; the
 * server's answer then takes their place.
 */
export class PagedList<T> {
  private state: PagedListState<T> = { ...EMPTY, loading: true, loadingMore: false }
  private listener: (() => void) | null = null
  /** Raised by every new start, and by the end of the screen: what began before is dropped. */
  private generation = 0
  private loadingMore: Promise<void> | null = null
  /** Taken out since the list was last read anew: an answer from before would bring them back. */
  private readonly dropped = new Set<string>()
  /** A page was on its way when the list began anew. */
  private owesPage = false
  /** The server has answered since the screen was opened. */
  private hasHeard = false

  constructor(private readonly config: PagedListConfig<T>) {}

  getState = (): PagedListState<T> => this.state

  subscribe = (listener: () => void): (() => void) => {
    this.listener = listener
    const stopWatching = subscribeLocalFirstInvalidation((domain, _, rewrite) => {
      if (domain !== this.config.domain) return
      if (rewrite) this.follow(rewrite)
      else void this.readAnew({ untilSame: !this.config.isEdited })
    })
    // What failed while the server was in trouble need not wait for a press. After a lost link the screen asks by itself.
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

  /** Reads the list anew, as far as it was shown. That stays until the new one is there. */
  refresh = (): Promise<void> => this.readAnew()

  /** Asks what is new, from the top down to where the list goes on as it is shown. */
  catchUp = (): Promise<void> => this.readAnew({ untilSame: true })

  private async readAnew({ untilSame = false } = {}): Promise<void> {
    const generation = ++this.generation
    this.dropped.clear()
    this.owesPage ||= this.loadingMore !== null
    this.loadingMore = null
    this.publish({ loading: !this.state.items.length, loadingMore: false })
    let next: PagedListState<T> = { ...EMPTY, loading: false, loadingMore: false }
    do {
      const page = next.page + 1
      const before = next
      const answer = await this.readPage(page, next.nextCursor, (copy) => {
        // An empty copy says nothing while the server can still name something.
        if (generation === this.generation && !this.state.items.length && copy.items.length)
          this.publish(this.take(before, page, copy))
      })
      if (generation !== this.generation) return
      next = this.take(next, page, answer)
      const joined = untilSame && this.joined(next)
      if (joined) {
        next = joined
        break
      }
    } while (!next.hasFailed && next.items.length < this.state.items.length && hasMorePages(next))
    // A list that can't be had again is no reason to show an empty one. The next page may still be on its way.
    const { items: shown, loadingMore } = this.state
    const isKept = next.hasFailed && shown.length > 0
    const { isOffline, failure } = next
    this.publish(isKept ? { loading: false, isOffline, failure } : { ...next, loadingMore })
    // The caller of `loadMore` would wait for ever.
    if (this.owesPage) void this.loadMore()
    this.owesPage = false
  }

  /**
   * What came anew, and then what is shown already: by the counts nothing has changed below. A list with cursors has no
   * counts, and is read as far as it was shown.
   */
  private joined(next: PagedListState<T>): PagedListState<T> | undefined {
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

  /** What was changed or deleted here shows at once, before the server is asked. */
  private follow(rewrite: Rewrite): void {
    const { getId } = this.config
    const { items } = this.state
    const changed = rewrite(items)
    if (changed === items) return
    const left = new Set(changed.map(getId))
    this.drop(items.map(getId).filter((id) => !left.has(id)))
    this.publish({ items: changed })
  }

  /** Takes out what was deleted, of the device's copies too. */
  remove = async (ids: readonly string[]): Promise<void> => {
    this.drop(ids)
    await takeOutOfCopies(this.config.domain, ids)
  }

  /** Takes out of what is shown only: for one thing after another, whose copies are cleaned once at the end. */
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

  /** A call while a page is on its way waits for that one. */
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
    const early = new Set<string>()
    const answer = await this.readPage(page, this.state.nextCursor, (copy) => {
      if (generation !== this.generation) return
      const known = new Set(this.state.items.map(getId))
      const added = this.withoutDropped(copy.items).filter((item) => !known.has(getId(item)))
      for (const item of added) early.add(getId(item))
      this.publish({ items: [...this.state.items, ...added] })
    })
    if (generation !== this.generation) return
    // A listener may ask for the next page as soon as it hears of this one.
    this.loadingMore = null
    // The answer takes the copy's place.
    const confirmed = { ...this.state, items: this.state.items.filter((item) => !early.has(getId(item))) }
    const isNext = page === this.state.page + 1
    // The list was read anew meanwhile, from its top to where it goes on as before: the copy counts as read.
    const isCountedIn = page === this.state.page
    if (isNext || (isCountedIn && !(answer instanceof NoPage)))
      this.publish({ ...this.take(confirmed, page, answer), loadingMore: false })
    else this.publish({ ...(!isCountedIn && confirmed), loadingMore: false })
    // What was deleted meanwhile has moved the others up, into a page before this one.
    if (!isNext && !isCountedIn) await this.loadMore()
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

  /** A page as the device has it begins with what newcomers pushed out of the one before. */
  private async readCopy(page: number): Promise<KeptPage<T> | null> {
    const { pageSize, schema } = this.config
    const read = this.config.readCopy ?? ((at) => awaitQueryCache<ListPage<T>>(pageKey(this.config, at), { schema }))
    const [before, own] = await Promise.all([page > 1 ? read(page - 1, pageSize) : null, read(page, pageSize)])
    const pushedOut = before?.payload.items.slice(pageSize) ?? []
    const copy = own ?? (pushedOut.length ? before : null)
    if (!copy) return null
    const items = [...pushedOut, ...(own?.payload.items.slice(0, pageSize) ?? [])]
    if (page === 1) return { ...copy, payload: { ...copy.payload, items } }
    // Its counts may be older than those of the first page.
    return { ...copy, payload: { items, nextCursor: copy.payload.nextCursor } }
  }

  /** The device's copy is handed over while the server is asked, which never waits for it. */
  private async readPage(
    page: number,
    cursor: string | null | undefined,
    onCopy: (copy: ListPage<T>) => void,
  ): Promise<Answer<T>> {
    const { domain, pageSize, fetchPage, readCopy } = this.config
    const reading = this.readCopy(page)
    if (!networkStatusMonitor.canRequest()) return (await reading)?.payload ?? new NoPage(true)
    let isOver = false
    void reading.then((copy) => {
      // Once the list was seen as the server has it, an aged page would show again what is gone.
      const isOutdated = !copy || (this.hasHeard && hasChangedSince(domain, copy.savedAt))
      if (!isOver && !isOutdated) onCopy(copy.payload)
    })
    try {
      const askedAt = Date.now()
      const answer = await fetchPage(page, pageSize, cursor ?? undefined)
      this.hasHeard = true
      const keep = () => {
        if (hasChangedSince(domain, askedAt)) return
        keepPage(this.config, page, { ...answer, items: this.withoutDropped(answer.items) })
      }
      if (!readCopy) void reading.then(keep)
      return answer
    } catch (failure) {
      appLogger.debug('[LocalFirst] 分页加载失败（保留本地内容）', { domain, page, error: failureText(failure) })
      const copy = await inTime(reading)
      if (copy) copyStandsIn(domain, copy.savedAt, failure)
      return copy ? { ...copy.payload, failure } : new NoPage(!networkStatusMonitor.canRequest(), failure)
    } finally {
      isOver = true
    }
  }

  private take(state: PagedListState<T>, page: number, answer: Answer<T>): PagedListState<T> {
    if (answer instanceof NoPage) {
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
 * Keeps a page for the next visit. The copy of the next page counts only while it still goes on from this one. All of
 * it
 * happens in one step, or a deletion might come between reading and writing.
 */
function keepPage<T>(config: PagedListConfig<T>, page: number, answer: ListPage<T>): void {
  const { schema, getId } = config
  const key = pageKey(config, page)
  const before = peekQueryCache<ListPage<T>>(key, schema)?.payload.items
  const items = before && keepingPushedOut(before, answer.items, getId)
  void writeQueryCache(key, { ...answer, items: items ?? answer.items }, { schema, isCopy: true })
  if (!items) void deleteQueryCacheEntry(pageKey(config, page + 1))
}

/** Puts what is new into the device's copy of the first page, so that the next visit begins with it. */
export async function renewFirstPage<T>(config: PagedListConfig<T>): Promise<void> {
  const readCopy = () => readQueryCache(pageKey(config, 1), { schema: config.schema })
  if (!(await readCopy())) return
  const answer = await config.fetchPage(1, config.pageSize)
  if (await readCopy()) keepPage(config, 1, answer)
}
