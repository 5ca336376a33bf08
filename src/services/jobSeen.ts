import { keyValueStore } from '@/core/storage/keyValueStore'
import { getDataOwner } from '@/localdata/currentUser'
import type { RemoteJob } from './RemoteJobsApi'

/**
 * The storage key for the times at which tasks were last opened on this device, in milliseconds by task id. The times
 * are kept when the session expires.
 */
const seenKey = (userId = getDataOwner()) => `velmorine:remote-job-seen:v1:${userId}`
const MAX_STORED = 200
const SEEN_CHANGED_EVENT = 'velmorine:remote-job-seen-changed'

/** Whether a task has succeeded or failed since the user last opened it on any device. */
export function isJobUnviewed({
  id,
  status,
  completedAt,
  lastSeenAt,
}: Pick<RemoteJob, 'id' | 'status' | 'completedAt' | 'lastSeenAt'>): boolean {
  if (status !== 'done' && status !== 'failed') return false
  const seenAt = Math.max(Date.parse(lastSeenAt ?? '') || 0, readSeenTimes()[id] ?? 0)
  return Date.parse(completedAt ?? '') > seenAt
}

export function writeSeenTime(id: string, time: number): void {
  const newest = Object.entries({ ...readSeenTimes(), [id]: time }).sort(([, a = 0], [, b = 0]) => b - a)
  keyValueStore.write(seenKey(), JSON.stringify(Object.fromEntries(newest.slice(0, MAX_STORED))))
  window.dispatchEvent(new Event(SEEN_CHANGED_EVENT))
}

export const forgetSeenJobs = (userId: string): void => keyValueStore.remove(seenKey(userId))

/** Calls `listener` when the user opens a task, in this window or in another one. */
export function subscribeJobSeen(listener: () => void): () => void {
  const storageChanged = ({ key }: StorageEvent) => {
    if (key === seenKey() || key === null) listener()
  }
  window.addEventListener(SEEN_CHANGED_EVENT, listener)
  window.addEventListener('storage', storageChanged)
  return () => {
    window.removeEventListener(SEEN_CHANGED_EVENT, listener)
    window.removeEventListener('storage', storageChanged)
  }
}

function readSeenTimes(): Partial<Record<string, number>> {
  try {
    const stored: unknown = JSON.parse(keyValueStore.read(seenKey()) ?? '{}')
    return Object.fromEntries(Object.entries(stored ?? {}).filter(([, time]) => Number.isFinite(time)))
  } catch {
    return {}
  }
}
