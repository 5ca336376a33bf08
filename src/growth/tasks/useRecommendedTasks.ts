import { useEffect, useRef, useState } from 'react'
import { SystemApi, type SystemTask } from '@/services/SystemApi'
import { useBusy } from '@/ui/form/useBusy'
import { useIsMounted } from '@/ui/useIsMounted'

const CLOSED_AFTER_MS = 350

/** Asks for new tasks once per visit. If a decision can't be sent, the task is offered again at the next visit. */
export function useRecommendedTasks(isReady: boolean) {
  const [tasks, setTasks] = useState<readonly SystemTask[]>([])
  const { isBusy, run } = useBusy()
  const isMounted = useIsMounted()
  const hasAsked = useRef(false)
  useEffect(() => {
    if (!isReady || hasAsked.current) return
    hasAsked.current = true
    SystemApi.recommendTasks().then(
      (answer) => setTasks(answer.tasks ?? []),
      () => undefined,
    )
  }, [isReady])

  return {
    tasks,
    busy: isBusy,
    decide: ({ id }: SystemTask, isAccepted: boolean) =>
      void run(() => (isAccepted ? SystemApi.acceptTask(id) : SystemApi.rejectTask(id))),
    close: () =>
      void setTimeout(() => {
        if (isMounted()) setTasks([])
      }, CLOSED_AFTER_MS),
    dismissToday: () => {
      const offered = tasks
      setTasks([])
      // Accepted tasks are not affected, because the server only rejects those that are still offered.
      void Promise.allSettled(offered.map(({ id }) => SystemApi.rejectTask(id)))
    },
  }
}
