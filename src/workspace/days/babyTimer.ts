import { useState, useSyncExternalStore } from 'react'
import { generateUuid } from '@/core/storage/generateUuid'
import { keyValueStore } from '@/core/storage/keyValueStore'

/** Activities that can be timed, in button order. */
export const CARE_TIMER_KINDS = [
  { datasetId: 'baby_sleep', label: '睡眠' },
  { datasetId: 'baby_feed', label: '亲喂' },
  { datasetId: 'baby_pump', label: '吸奶' },
] as const

interface BabyTimer {
  datasetId: string
  startedAt: number
  /**
   * The id of the record that is created from this timer. It is set on the first click on "结束并填写", so that two
   * tabs with an open form don't create two records.
   */
  recordId?: string
}

/** The start time is stored, not the elapsed time. So the timer also counts while the app is closed. */
const keyOf = (userId: string): string => `velmorine:baby-timer:${userId}`

function parseTimer(stored: string | null): BabyTimer | undefined {
  try {
    const { datasetId, startedAt, recordId } = JSON.parse(stored || 'null') as BabyTimer
    const isKnown = CARE_TIMER_KINDS.some((kind) => kind.datasetId === datasetId)
    return isKnown && Number.isFinite(startedAt) ? { datasetId, startedAt, recordId } : undefined
  } catch {
    return undefined
  }
}

const listeners = new Set<() => void>()

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  window.addEventListener('storage', listener)
  // A frozen tab may miss the storage event, so the timer is read again when the tab becomes visible.
  document.addEventListener('visibilitychange', listener)
  return () => {
    listeners.delete(listener)
    window.removeEventListener('storage', listener)
    document.removeEventListener('visibilitychange', listener)
  }
}

/** The user's running timer, shared by all tabs. Without a `userId` the timer isn't stored or shared. */
export function useBabyTimer(userId?: string) {
  const [own, setOwn] = useState<BabyTimer>()
  const read = () => (userId ? keyValueStore.read(keyOf(userId)) : null)
  const stored = useSyncExternalStore(subscribe, read)
  const now = () => (userId ? parseTimer(read()) : own)
  const keep = (timer?: BabyTimer) => {
    if (!userId) return setOwn(timer)
    if (timer) keyValueStore.write(keyOf(userId), JSON.stringify(timer))
    else keyValueStore.remove(keyOf(userId))
    for (const listener of listeners) listener()
  }
  return {
    timer: userId ? parseTimer(stored) : own,
    /** Does nothing if a timer is already running, for example one started in another tab. */
    start: (datasetId: string) => now() ?? keep({ datasetId, startedAt: Date.now() }),
    /** Assigns a record id to the timer. Returns undefined if another tab has already ended the timer. */
    finish: () => {
      const running = now()
      if (!running) return undefined
      const finished = { ...running, recordId: running.recordId ?? generateUuid() }
      keep(finished)
      return finished
    },
    /** Call this once the record is saved. A timer that was started in the meantime keeps running. */
    end: (startedAt: number) => {
      if (now()?.startedAt === startedAt) keep()
    },
  }
}

/** The elapsed time in minutes, with one decimal place. */
export const timedMinutes = ({ startedAt }: BabyTimer, now: number): number =>
  Math.max(0, Math.round((now - startedAt) / 6000) / 10)
