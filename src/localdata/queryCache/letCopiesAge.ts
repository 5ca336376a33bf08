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

/** Answers on their way are older than the change: nobody joins them any more, and they are not kept. */
export function dropRunning(namespace: string): void {
  for (const id of running.keys()) if (id.startsWith(runningId(`${namespace}:`))) running.delete(id)
}

/** What was saved of a namespace before is old from now on. No database is needed to say so. */
export function letCopiesAge(namespace: string): void {
  dropRunning(namespace)
  noteChange(namespace)
}

/**
 * `haveRecordsChanged`: the copies have aged, and the server or the device is to be asked again. `gone`: these were
 * taken out of the copies.
 */
type InvalidationListener = (namespace: string, haveRecordsChanged: boolean, gone?: readonly string[]) => void
const listeners = new Set<InvalidationListener>()

export function subscribeLocalFirstInvalidation(listener: InvalidationListener): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

export const notifyLocalFirstInvalidation = (namespace: string, gone?: readonly string[]): void =>
  notify(namespace, false, gone)
export const notifyRecordsChanged = (namespace: string): void => notify(namespace, true)

function notify(namespace: string, haveRecordsChanged: boolean, gone?: readonly string[]): void {
  for (const listener of listeners) {
    try {
      listener(namespace, haveRecordsChanged, gone)
    } catch (error) {
      appLogger.warn('[LocalFirst] 失效监听回调异常（忽略）', { error: String(error) })
    }
  }
}
