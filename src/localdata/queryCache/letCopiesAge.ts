import { appLogger } from '@/core/log/appLogger'
import { getDataOwner } from '../currentUser'
import { noteChange } from './changeTimes'

export interface RunningFetch {
  startedAt: number
  result: Promise<unknown>
}

/** By user and key: two users of one device never share an answer. */
export const running = new Map<string, RunningFetch>()

export const runningId = (key: string): string => `${getDataOwner()}\n${key}`

/** Answers on their way are older than the change: they are neither joined any more nor kept. */
export function dropRunning(namespace: string): void {
  for (const id of running.keys()) if (id.startsWith(runningId(`${namespace}:`))) running.delete(id)
}

/** What was saved of a namespace before is old from now on. No database is needed to say so. */
export function letCopiesAge(namespace: string): void {
  dropRunning(namespace)
  noteChange(namespace)
}

/** What was done to the kept answers of a namespace: what stands on a screen follows it. */
export type Rewrite = <T>(payload: T) => T

/** `haveRecordsChanged`: the copies have aged, and the server or the device is to be asked again. */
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
