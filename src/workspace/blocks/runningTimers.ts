import { create } from 'zustand'
import { endsWithSession } from '@/core/session/sessionEnd'
import { generateUuid } from '@/core/storage/generateUuid'

interface RunningTimer {
  startedAt: number
  /** Of the record that it ends in. */
  recordId: string
}

/** The timers of the workspace's blocks. They go on while the user looks at other pages, and end with the app. */
export const useRunningTimers = create<Partial<Record<string, RunningTimer>>>()(() => ({}))
endsWithSession(useRunningTimers)

export const startTimer = (key: string): void =>
  useRunningTimers.setState({ [key]: { startedAt: Date.now(), recordId: generateUuid() } })

export const stopTimer = (key: string): void => useRunningTimers.setState({ [key]: undefined })
