import { isNotFound, isRefusal } from '@/core/http/ApiError'
import { shouldUseLocalFallback } from '@/core/http/classifyError'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { changedElsewhere, hasChangedSince } from './changeTimes'
import { dropRunning, markCacheStale, notifyRecordsChanged } from './markCacheStale'

/** Changes within this time are reported together: ten todos saved in a row cause one refresh. */
const BATCH_WINDOW_MS = 100

/**
 * If lists can't be loaded after a change, they are requested again after this delay. Each further delay is 1.5 times
 * as long.
 */
const FIRST_RETRY_DELAY_MS = 2_000

const waiting = new Set<string>()
let timer: ReturnType<typeof setTimeout> | undefined
/** False if the waiting namespaces are only requested again after a failure. */
let haveChanged = false

const anyChange = new Set<(namespaces: readonly string[]) => void>()

/** Calls the listener after records of any namespace were changed in this browser. */
export function subscribeAnyChange(listener: (namespaces: readonly string[]) => void): () => void {
  anyChange.add(listener)
  return () => void anyChange.delete(listener)
}

/**
 * The next retry delay of each namespace. It is 0 while a retry is scheduled. After a change it starts again with
 * `FIRST_RETRY_DELAY_MS`.
 */
const retryDelays = new Map<string, number>()
const retryTimers = new Map<string, ReturnType<typeof setTimeout>>()

/**
 * Call this after writing records of a namespace, such as "todos": their cached results become stale, and open queries
 * and lists are requested again. Never call it after a read, which would start an endless loop.
 */
export function recordsChanged(...namespaces: string[]): void {
  namespaces.forEach(markCacheStale)
  retryDelays.clear()
  haveChanged = true
  notifySoon(namespaces)
}

/**
 * Refreshes the open queries and lists of this tab only, for example because a slow database has made a result
 * incomplete. `recordsChanged` would refresh the other tabs too. They use the same slow database, so the tabs would
 * refresh each other without end.
 */
export function refreshThisTab(namespace: string): void {
  dropRunning(namespace)
  notifySoon([namespace])
}

/**
 * Call this when a cached copy is shown because a request failed. If the copy is older than the last change, it lacks
 * what was just saved, and the user may think it is lost and enter it again. So open queries and lists are requested
 * again until that succeeds.
 */
export function retryIfCopyIsStale(namespace: string, savedAt: number, failure: unknown): void {
  const delay = retryDelays.get(namespace) ?? FIRST_RETRY_DELAY_MS
  if (!delay || !shouldUseLocalFallback(failure) || !hasChangedSince(savedAt)) return
  retryDelays.set(namespace, 0)
  // Only one retry at a time, or every change made during an outage would start another series of retries.
  clearTimeout(retryTimers.get(namespace))
  const next = () => {
    retryDelays.set(namespace, 1.5 * delay)
    refreshThisTab(namespace)
  }
  retryTimers.set(namespace, setTimeout(next, delay))
}

whenServerReturns(() => {
  for (const namespace of retryDelays.keys()) refreshThisTab(namespace)
  retryDelays.clear()
})

/**
 * Waits for a write and then calls `recordsChanged`. It does so after a failed write too, if the server may have
 * applied it or the record no longer exists.
 */
export async function refreshAfter<T>(write: Promise<T>, ...namespaces: string[]): Promise<T> {
  try {
    const answer = await write
    recordsChanged(...namespaces)
    return answer
  } catch (failure) {
    if (!isRefusal(failure) || isNotFound(failure)) recordsChanged(...namespaces)
    throw failure
  }
}

/** The namespaces that other tabs have changed. A hidden tab refreshes them when it becomes visible again. */
const changedInOtherTabs = new Set<string>()

function refreshFromOtherTabs(): void {
  if (document.hidden || !changedInOtherTabs.size) return
  changedInOtherTabs.forEach(dropRunning)
  haveChanged = true
  notifySoon(changedInOtherTabs)
  changedInOtherTabs.clear()
}

if (typeof window !== 'undefined') {
  window.addEventListener('storage', (event) => {
    for (const namespace of changedElsewhere(event)) changedInOtherTabs.add(namespace)
    refreshFromOtherTabs()
  })
  document.addEventListener('visibilitychange', refreshFromOtherTabs)
}

function notifySoon(namespaces: Iterable<string>): void {
  for (const namespace of namespaces) waiting.add(namespace)
  timer ??= setTimeout(notifyWaiting, BATCH_WINDOW_MS)
}

function notifyWaiting(): void {
  timer = undefined
  const namespaces = [...waiting]
  waiting.clear()
  namespaces.forEach(notifyRecordsChanged)
  if (haveChanged) for (const listener of anyChange) listener(namespaces)
  haveChanged = false
}
