import { appLogger } from '@/core/log/appLogger'
import { getDataOwner } from '../currentUser'

/** Keeps the last server responses of read-only views for offline use: one for each user, scope and key. */

const PREFIX = 'offline-snap:'
/**
 * Limit for all snapshots together, in characters. The browser allows about five million for the whole app, including
 * its settings.
 */
const MAX_TOTAL_LENGTH = 1_000_000
/** Stores the keys of all snapshots, newest last, so that signing out can delete them all. */
const INDEX_KEY = `${PREFIX}__index`

const snapshotKey = (scope: string, key: string): string => `${PREFIX}${getDataOwner()}:${scope}:${key}`

export function writeOfflineSnapshot(scope: string, key: string, value: unknown): void {
  const storageKey = snapshotKey(scope, key)
  const others = readIndex().filter((each) => each !== storageKey)
  let index: string[]
  try {
    const text = JSON.stringify(value)
    index = [...keepNewest(others, MAX_TOTAL_LENGTH - text.length), storageKey]
    localStorage.setItem(storageKey, text)
  } catch (error) {
    appLogger.warn('[OfflineSnapshot] 写入失败（忽略）', { scope, key, error: String(error) })
    return
  }
  try {
    localStorage.setItem(INDEX_KEY, JSON.stringify(index))
  } catch (error) {
    // Signing out deletes only snapshots in the index, so this one must not stay.
    localStorage.removeItem(storageKey)
    appLogger.warn('[OfflineSnapshot] 索引写入失败（忽略）', { error: String(error) })
  }
}

/** Returns the newest keys whose snapshots fit into `room`, and deletes the other snapshots. */
function keepNewest(keys: readonly string[], room: number): string[] {
  let left = room
  const kept = [...keys].reverse().filter((key) => {
    left -= localStorage.getItem(key)?.length ?? 0
    if (left < 0) localStorage.removeItem(key)
    return left >= 0
  })
  return kept.reverse()
}

export function readOfflineSnapshot<T>(scope: string, key: string): T | null {
  try {
    return JSON.parse(localStorage.getItem(snapshotKey(scope, key)) ?? 'null') as T | null
  } catch (error) {
    appLogger.warn('[OfflineSnapshot] 读取失败（忽略）', { scope, key, error: String(error) })
    return null
  }
}

/** Builds the key of a snapshot from its query parameters, whatever their order. */
export function offlineSnapshotParamsKey(parameters?: object | string | number | boolean | null): string {
  if (typeof parameters !== 'object') return String(parameters ?? '')
  return Object.entries(parameters ?? {})
    .filter(([, value]) => value !== null && value !== undefined && value !== '')
    .sort(([a], [b]) => a.localeCompare(b))
    .map(([name, value]) => `${name}=${String(value)}`)
    .join('&')
}

export function clearOfflineSnapshots(): void {
  for (const key of [...readIndex(), INDEX_KEY]) {
    try {
      localStorage.removeItem(key)
    } catch {
      // Continue with the other keys.
    }
  }
}

function readIndex(): string[] {
  try {
    const index = JSON.parse(localStorage.getItem(INDEX_KEY) ?? '[]') as unknown
    return Array.isArray(index) ? index : []
  } catch {
    return []
  }
}
