import { isFromDevice } from '@/core/http/localFallback'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { withDatabaseTimeout } from '../withDatabaseTimeout'
import { hasChangedSince } from './changeTimes'
import { keepUnchanged } from './keepUnchanged'
import {
  fetchAndCache,
  isStaleResult,
  NOTHING_READ,
  peekLocalFirst,
  readLocalFirst,
  readOfflineFallback,
  shouldRevalidate,
  type LocalFirstQuery,
  type LocalFirstReadResult,
} from './localFirst'
import { running, runningId, subscribeLocalFirstInvalidation } from './markCacheStale'
import { retryIfCopyIsStale } from './recordsChanged'
import { stableQueryKey } from './stableQueryKey'

export interface LocalFirstQueryState<T> extends LocalFirstReadResult<T> {
  /** There is no data yet, and a read or request is running. */
  isInitialLoading: boolean
  isRefreshing: boolean
  /** Why the last refresh failed. `data` stays as it was. */
  error: Error | null
  /**
   * With `isSilent`, for polling, the state changes only when data arrive: neither the running request nor its failure
   * is shown.
   */
  refresh: (options?: { force?: boolean; isSilent?: boolean }) => Promise<void>
}

const isServerAway = (): boolean => networkStatusMonitor.get().state !== 'online'

/** The state of one query on one screen: the cached result at once, and the server's response when it arrives. */
export class LocalFirstView<T> {
  private state: LocalFirstQueryState<T>
  private listener: (() => void) | null = null
  private hasLoaded = false
  /** Set while the cached copy is being read. */
  private reading: Promise<boolean> | undefined
  /** How many requests and calls of the query's `offlineFallback` are running. */
  private runningLoads = 0
  /** Increased when running reads and requests become outdated, so that their results are ignored. */
  private generation = 0

  constructor(private query: LocalFirstQuery<T>) {
    const isEnabled = query.enabled !== false
    const known = isEnabled ? peekLocalFirst(query) : undefined
    this.state = {
      ...(known ?? NOTHING_READ),
      isInitialLoading: isEnabled && !known,
      isRefreshing: false,
      error: null,
      refresh: this.refresh,
    }
  }

  /** Called after each render, because the `fetcher` of the query may use new props. */
  setQuery(query: LocalFirstQuery<T>): void {
    this.query = query
  }

  getState = (): LocalFirstQueryState<T> => this.state

  subscribe = (listener: () => void): (() => void) => {
    this.listener = listener
    if (this.query.enabled === false) return () => this.end()
    let couldRequest = networkStatusMonitor.canRequest()
    let wasAway = isServerAway()
    const stopWatching = [
      subscribeLocalFirstInvalidation((namespace, haveRecordsChanged) => {
        if (namespace === this.query.key[0])
          void (haveRecordsChanged ? this.reloadAfterChange() : this.showChangedCopy())
      }),
      networkStatusMonitor.subscribe(() => {
        const canRequest = networkStatusMonitor.canRequest()
        const isAway = isServerAway()
        if (canRequest && !couldRequest) this.refreshIfStale()
        // The server works again: retry what failed, without waiting for the user to press a button.
        else if (wasAway && !isAway && this.state.error) void this.refresh()
        couldRequest = canRequest
        wasAway = isAway
      }),
    ]
    void this.load()
    return () => {
      stopWatching.forEach((stop) => stop())
      this.end()
    }
  }

  refresh = async ({ force = false, isSilent = false } = {}): Promise<void> => {
    if (!networkStatusMonitor.canRequest()) return
    // Wait for the cached copy, so that a screen that refreshes as soon as it opens still shows the copy first.
    if (this.reading) await this.reading
    if (isSilent && this.state.isRefreshing) return
    const generation = ++this.generation
    const { query } = this
    this.runningLoads += 1
    if (!isSilent) this.publish({ isRefreshing: true })
    const settled = { isInitialLoading: false, isRefreshing: false }
    try {
      const data = await fetchAndCache(query, { dedupe: !force })
      if (generation !== this.generation) return
      const origin = isFromDevice(data)
        ? ({ source: 'idb', savedAt: 0, isStale: true } as const)
        : ({ source: 'network', savedAt: Date.now(), isStale: false } as const)
      this.publish({ ...settled, ...origin, data, error: null })
    } catch (failure) {
      if (generation !== this.generation) return
      const error = failure instanceof Error ? failure : new Error(String(failure))
      const key = stableQueryKey(query.key)
      appLogger.debug('[LocalFirst] 后台刷新失败（保留本地数据）', { key, error: String(error), force })
      if (!isSilent) this.publish({ ...settled, isStale: true, error })
      if (this.state.savedAt !== null) retryIfCopyIsStale(query.key[0], this.state.savedAt, failure)
    } finally {
      this.runningLoads -= 1
    }
  }

  /** Other records have changed. A running request may be older than the change, so another one follows it. */
  refreshAfterOthers = async (): Promise<void> => {
    await running.get(runningId(stableQueryKey(this.query.key)))?.result.catch(() => undefined)
    if (this.listener) await this.refresh({ isSilent: true })
  }

  private async load(): Promise<void> {
    const reading = this.showCopy()
    this.reading = reading
    const isDue = await reading
    if (this.reading === reading) this.reading = undefined
    if (isDue) await this.refresh()
  }

  /** Shows the cached copy. Returns true if the server has to be asked. */
  private async showCopy(): Promise<boolean> {
    const generation = ++this.generation
    const { query } = this
    let read = await this.readCopy()
    const { isWholeOffline } = query.policy ?? {}
    const isOutdated = !read.savedAt || (isWholeOffline && hasChangedSince(read.savedAt, query.key[0]))
    if (isOutdated && !networkStatusMonitor.canRequest()) {
      const own = await readOfflineFallback(query)
      if (own.data !== undefined) read = own
    }
    if (generation !== this.generation) return false
    this.hasLoaded = true
    const isDue = shouldRevalidate(read)
    const isInitialLoading = read.data === undefined && isDue
    this.publish({ ...read, isInitialLoading, isRefreshing: false, error: null })
    return isDue
  }

  /**
   * Reads the cached copy. If the database is slow, this returns early so that the server can be asked. The copy is
   * then shown when it arrives, unless there are data already.
   */
  private async readCopy(): Promise<LocalFirstReadResult<T>> {
    const reading = readLocalFirst(this.query)
    const read = await withDatabaseTimeout(reading)
    if (read) return read
    void reading.then((late) => {
      if (this.listener && this.state.data === undefined && late.data !== undefined)
        this.publish({ ...late, isInitialLoading: false })
    })
    return NOTHING_READ
  }

  /**
   * The records have changed: asks the server again. Offline, creates the result from the records on this device, if the
   * query allows it (`isWholeOffline`).
   */
  private async reloadAfterChange(): Promise<void> {
    if (!this.hasLoaded) return this.load()
    if (networkStatusMonitor.canRequest()) return this.refresh()
    if (!this.query.policy?.isWholeOffline) return
    const generation = ++this.generation
    this.runningLoads += 1
    const read = await readOfflineFallback(this.query)
    this.runningLoads -= 1
    if (generation === this.generation) this.publish(read.data === undefined ? { isRefreshing: false } : read)
  }

  /** The cached copy was changed or deleted: shows the new one, or keeps the old data until a response arrives. */
  private async showChangedCopy(): Promise<void> {
    if (!this.hasLoaded) return this.load()
    const wasAsking = this.runningLoads > 0
    const generation = ++this.generation
    // Don't `await` a copy that is in memory. Otherwise a page that has just saved the user's text would show the old
    // text for a moment, and interrupt the user who is composing the next word with an input method.
    const read = peekLocalFirst(this.query) ?? (await this.readCopy())
    if (generation !== this.generation) return
    const data = read.data === undefined ? this.state.data : read.data
    const isInitialLoading = data === undefined && networkStatusMonitor.canRequest()
    this.publish({ ...read, data, isInitialLoading, isRefreshing: false })
    // Increasing `generation` has discarded the result of a request that was running. So the request is repeated.
    if (read.data === undefined || wasAsking) await this.reloadAfterChange()
  }

  /** The connection is back: refreshes the data if they are stale. */
  private refreshIfStale(): void {
    const { data, savedAt } = this.state
    const isStale = savedAt === null || isStaleResult(this.query, savedAt)
    if (shouldRevalidate({ data, isStale })) void this.refresh()
    else this.publish({ isStale })
  }

  private end(): void {
    this.generation += 1
    this.listener = null
  }

  private publish(change: Partial<LocalFirstQueryState<T>>): void {
    const next = { ...this.state, ...change }
    // Data from this device are replaced even by the same data from the server, because only the latter are complete.
    if (!isFromDevice(this.state.data)) next.data = keepUnchanged(this.state.data, next.data)
    this.state = next
    this.listener?.()
  }
}
