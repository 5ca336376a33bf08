import { useEffect, useEffectEvent, useState } from 'react'
import { useStore } from 'zustand'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { MindfulnessApi, type MindfulnessExercise } from '../MindfulnessApi'
import { PracticeRun, statusOf, type Course, type RunState } from '../run/PracticeRun'

/** An exercise as it is done now. It ends with the part that asked for it, and goes into the history. */
export function usePracticeRun<State extends RunState>(
  { id, type }: MindfulnessExercise,
  makeCourse: () => Course<State>,
  length: number,
  onRunningChange: (isRunning: boolean) => void,
) {
  const [run] = useState(() => new PracticeRun(makeCourse(), length, (seconds) => record(id, type, seconds)))
  const state = useStore(run.store)
  const tell = useEffectEvent(onRunningChange)
  useEffect(() => {
    const stopTelling = run.store.subscribe((now, before) => {
      if (now.isRunning !== before.isRunning) tell(now.isRunning)
    })
    // A window that is closed takes no part away first.
    window.addEventListener('pagehide', run.end)
    return () => {
      window.removeEventListener('pagehide', run.end)
      // The sounds end with the page.
      stopTelling()
      run.end()
    }
  }, [run])
  return { run, state, status: statusOf(state) }
}

function record(exerciseId: string, type: string, durationSeconds: number): void {
  MindfulnessApi.recordSession({ exerciseId, type, durationSeconds }).catch((failure: unknown) =>
    appLogger.warn('[Mindfulness] 记录放松历史失败', { error: failureText(failure) }),
  )
}
