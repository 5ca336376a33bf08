import { create } from 'zustand'
import { endsWithSession } from '@/core/session/sessionEnd'
import { generateUuid } from '@/core/storage/generateUuid'

interface RunningTimer {
  startedAt: number
  /** The id that the saved record will have. */
  recordId: string
}

/** The running timers of timer blocks. They are kept in memory: they survive a change of page, but not a reload. */
export const useRunningTimers = create<Partial<Record<string, RunningTimer>>>()(() => ({}))
endsWithSession(useRunningTimers)

export const startTimer = (key: string): void =>
  useRunningTimers.setState({ [key]: { startedAt: Date.now(), recordId: generateUuid() } })

export const stopTimer = (key: string): void => useRunningTimers.setState({ [key]: undefined })
