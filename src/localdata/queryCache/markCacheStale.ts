import { appLogger } from '@/core/log/appLogger'
import { getDataOwner } from '../currentUser'
import { noteChange } from './changeTimes'

export interface RunningFetch {
  startedAt: number
  result: Promise<unknown>
}

/** Running requests by user and query key, so that two users of one device never share a response. */
export const running = new Map<string, RunningFetch>()

export const runningId = (key: string): string => `${getDataOwner()}\n${key}`

/** Call this after a change: responses to running requests may be outdated, so they are no longer shared or cached. */
export function dropRunning(namespace: string): void {
  for (const id of running.keys()) if (id.startsWith(runningId(`${namespace}:`))) running.delete(id)
}

/** Marks all cached copies of a namespace as stale, even if the database is blocked. */
export function markCacheStale(namespace: string): void {
  dropRunning(namespace)
  noteChange(namespace)
}

/** A change that was made to all cached results of a namespace. Open lists apply it to the items that they show. */
export type Rewrite = <T>(payload: T) => T

/**
 * If `haveRecordsChanged` is true, the records have to be requested again. Otherwise only their cached copies have
 * changed.
 */
type InvalidationListener = (namespace: string, haveRecordsChanged: boolean, rewrite?: Rewrite) => void
const listeners = new Set<InvalidationListener>()

export function subscribeLocalFirstInvalidation(listener: InvalidationListener): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

export const notifyLocalFirstInvalidation = (namespace: string, rewrite?: Rewrite): void =>
  notify(namespace, false, rewrite)
export const notifyRecordsChanged = (namespace: string): void => notify(namespace, true)

function notify(namespace: string, haveRecordsChanged: boolean, rewrite?: Rewrite): void {
  for (const listener of listeners) {
    try {
      listener(namespace, haveRecordsChanged, rewrite)
    } catch (error) {
      appLogger.warn('[LocalFirst] 失效监听回调异常（忽略）', { error: String(error) })
    }
  }
}
