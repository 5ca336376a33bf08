import { useState, useSyncExternalStore } from 'react'
import { generateUuid } from '@/core/storage/generateUuid'
import { keyValueStore } from '@/core/storage/keyValueStore'

/** What can be timed, in the order of the buttons. */
export const CARE_TIMER_KINDS = [
  { datasetId: 'baby_sleep', label: '睡眠' },
  { datasetId: 'baby_feed', label: '亲喂' },
  { datasetId: 'baby_pump', label: '吸奶' },
] as const

interface BabyTimer {
  datasetId: string
  startedAt: number
  /** Of the record that it becomes, from the first "结束并填写" on: two tabs may have it open for minutes. */
  recordId?: string
}

/** Only the start is kept, so the time goes on while the app is closed. */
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
  // A tab that was frozen has missed the event.
  document.addEventListener('visibilitychange', listener)
  return () => {
    listeners.delete(listener)
    window.removeEventListener('storage', listener)
    document.removeEventListener('visibilitychange', listener)
  }
}

/** The running timer of a user, which all tabs share. In a trial it is kept nowhere and ends with the view. */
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
    /** One that runs already in another tab goes on. */
    start: (datasetId: string) => now() ?? keep({ datasetId, startedAt: Date.now() }),
    /** Gives the timer its record; nothing when another tab has ended it. */
    finish: () => {
      const running = now()
      if (!running) return undefined
      const finished = { ...running, recordId: running.recordId ?? generateUuid() }
      keep(finished)
      return finished
    },
    /** Once its record is saved. By then another may have been started. */
    end: (startedAt: number) => {
      if (now()?.startedAt === startedAt) keep()
    },
  }
}

/** In minutes with one decimal. */
export const timedMinutes = ({ startedAt }: BabyTimer, now: number): number =>
  Math.max(0, Math.round((now - startedAt) / 6000) / 10)
