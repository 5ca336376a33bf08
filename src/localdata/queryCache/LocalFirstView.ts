import { isFromDevice } from '@/core/http/localFallback'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { inTime } from '../inTime'
import { hasChangedSince } from './changeTimes'
import { subscribeLocalFirstInvalidation } from './letCopiesAge'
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
import { copyStandsIn } from './recordsChanged'
import { stableQueryKey } from './stableQueryKey'

export interface LocalFirstQueryState<T> extends LocalFirstReadResult<T> {
  /** Nothing to show yet, and something on its way. */
  isInitialLoading: boolean
  isRefreshing: boolean
  /** Why the last refresh failed; the data stay. */
  error: Error | null
  /** A silent one, as a poll is, shows only what it brings: neither that it runs nor that it failed. */
  refresh: (options?: { force?: boolean; isSilent?: boolean }) => Promise<void>
}

const isServerAway = (): boolean => networkStatusMonitor.get().state !== 'online'

/** One query as one screen sees it: what the device has at once, what the server says when it comes. */
export class LocalFirstView<T> {
  private state: LocalFirstQueryState<T>
  private listener: (() => void) | null = null
  private hasLoaded = false
  /** The device's copy is on its way. */
  private reading: Promise<boolean> | undefined
  /** So many times the device is looking up what was changed on it without a link. */
  private lookups = 0
  /** Raised by whatever makes the work before it outdated, the end of the screen included. */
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

  /** The same query, described anew: its fetcher may have closed over newer values. */
  describe(query: LocalFirstQuery<T>): void {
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
        if (namespace === this.query.key[0]) void (haveRecordsChanged ? this.askAgain() : this.reread())
      }),
      networkStatusMonitor.subscribe(() => {
        const canRequest = networkStatusMonitor.canRequest()
        const isAway = isServerAway()
        if (canRequest && !couldRequest) this.catchUp()
        // What failed while the server was in trouble need not wait for a press.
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
    if (!networkStatusMonitor.canRequest() || (isSilent && this.state.isRefreshing)) return
    // A screen that asks at its start still shows the copy before the answer.
    if (this.reading) await this.reading
    const generation = ++this.generation
    const { query } = this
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
      if (this.state.savedAt !== null) copyStandsIn(query.key[0], this.state.savedAt, failure)
    }
  }

  private async load(): Promise<void> {
    const reading = this.showCopy()
    this.reading = reading
    const isDue = await reading
    if (this.reading === reading) this.reading = undefined
    if (isDue) await this.refresh()
  }

  /** True when the server is to be asked. */
  private async showCopy(): Promise<boolean> {
    const generation = ++this.generation
    const { query } = this
    let read = await this.readCopy()
    const { isWholeOffline } = query.policy ?? {}
    const isOutdated = !read.savedAt || (isWholeOffline && hasChangedSince(query.key[0], read.savedAt))
    if (isOutdated && !networkStatusMonitor.canRequest()) {
      const own = await readOfflineFallback(query)
      if (own.data !== undefined) read = own
    }
    if (generation !== this.generation) return false
    this.hasLoaded = true
    const isDue = shouldRevalidate(query, read)
    const isInitialLoading = read.data === undefined && isDue
    this.publish({ ...read, isInitialLoading, isRefreshing: false, error: null })
    return isDue
  }

  /** A copy is not waited for long while the server can be asked. A late one still shows before the answer. */
  private async readCopy(): Promise<LocalFirstReadResult<T>> {
    const reading = readLocalFirst(this.query)
    const read = await inTime(reading)
    if (read) return read
    void reading.then((late) => {
      if (this.listener && this.state.data === undefined && late.data !== undefined)
        this.publish({ ...late, isInitialLoading: false })
    })
    return NOTHING_READ
  }

  /** The records are others now. Without a link the device may know what was written on it. */
  private async askAgain(): Promise<void> {
    if (!this.hasLoaded) return this.load()
    if (networkStatusMonitor.canRequest()) return this.refresh()
    if (!this.query.policy?.isWholeOffline) return
    const generation = ++this.generation
    this.lookups += 1
    const read = await readOfflineFallback(this.query)
    this.lookups -= 1
    if (generation === this.generation) this.publish(read.data === undefined ? { isRefreshing: false } : read)
  }

  /** A copy was rewritten. What is shown stays until there is something newer. */
  private async reread(): Promise<void> {
    if (!this.hasLoaded) return this.load()
    const wasAsking = this.state.isRefreshing || this.lookups > 0
    const generation = ++this.generation
    // Within the same step: a page that now lets go of its edit would fall back to the text before it for a moment, and
    // tear the word that is being composed there.
    const read = peekLocalFirst(this.query) ?? (await this.readCopy())
    if (generation !== this.generation) return
    const data = read.data === undefined ? this.state.data : read.data
    const isInitialLoading = data === undefined && networkStatusMonitor.canRequest()
    this.publish({ ...read, data, isInitialLoading, isRefreshing: false })
    // The answer that was on its way may be older than the change, and what the device was looking up is dropped.
    if (read.data === undefined || wasAsking) await this.askAgain()
  }

  /** The link is back: what aged without it is asked for again. */
  private catchUp(): void {
    const { data, savedAt } = this.state
    const isStale = savedAt === null || isStaleResult(this.query, savedAt)
    if (shouldRevalidate(this.query, { data, isStale })) void this.refresh()
    else this.publish({ isStale })
  }

  private end(): void {
    this.generation += 1
    this.listener = null
  }

  private publish(change: Partial<LocalFirstQueryState<T>>): void {
    this.state = { ...this.state, ...change }
    this.listener?.()
  }
}
