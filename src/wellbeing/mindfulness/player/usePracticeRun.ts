import { useEffect, useEffectEvent, useState } from 'react'
import { useStore } from 'zustand'
import type { MindfulnessExercise } from '../MindfulnessApi'
import { recordPractice } from '../recordPractice'
import { PracticeRun, statusOf, type Course, type RunState } from '../run/PracticeRun'

/** A run of an exercise. It ends when the component unmounts, and is then added to the history. */
export function usePracticeRun<State extends RunState>(
  exercise: MindfulnessExercise,
  makeCourse: () => Course<State>,
  length: number,
  onRunningChange: (isRunning: boolean) => void,
) {
  const [run] = useState(() => new PracticeRun(makeCourse(), length, (seconds) => recordPractice(exercise, seconds)))
  const state = useStore(run.store)
  const tell = useEffectEvent(onRunningChange)
  useEffect(() => {
    const stopTelling = run.store.subscribe((now, before) => {
      if (now.isRunning !== before.isRunning) tell(now.isRunning)
    })
    // Closing the window doesn't unmount the component, so the run is ended here.
    window.addEventListener('pagehide', run.end)
    return () => {
      window.removeEventListener('pagehide', run.end)
      // Unsubscribes before the run ends. Otherwise `onRunningChange` would pause the white noise, which should keep
      // playing after the user has left the page.
      stopTelling()
      run.end()
    }
  }, [run])
  return { run, state, status: statusOf(state) }
}
