import { useEffect, useEffectEvent, useState } from 'react'
import type { ScheduleTask } from '@/services/ScheduleTasksApi'
import { setSegmentUrl, useSegmentLocation } from '@/shell/navigation/segmentUrl'
import { gentleScroll } from '@/ui/layout/reducedMotion'

const FOCUS_MS = 5000
const OWN_PARAMETERS = ['taskId', 'runs', 'systemTasks']

/** Removes the parameters from the URL. Otherwise the back button would highlight the task and open its runs again. */
function clearScheduleFocusParams(): void {
  const address = new URL(window.location.href)
  for (const name of OWN_PARAMETERS) address.searchParams.delete(name)
  setSegmentUrl(address.href)
}

interface FocusOptions {
  tasks: readonly ScheduleTask[]
  /** The server has answered or can't be reached, so the list won't change any more. */
  isSettled: boolean
  onOpenRuns: (task: ScheduleTask) => void
}

/**
 * Follows a URL that names a scheduled task: highlights its card for a while, and opens its runs if the URL says so.
 */
export function useScheduleFocus({ tasks, isSettled, onOpenRuns }: FocusOptions): string | undefined {
  const { search } = useSegmentLocation()
  const [focusedId, setFocusedId] = useState<string>()
  const query = new URLSearchParams(search)
  const isAsked = OWN_PARAMETERS.some((name) => query.has(name))
  const taskId = query.get('taskId')
  const task = tasks.find(({ id }) => id === taskId)
  // A new task may be missing in the cached list. In this case, the hook waits for the server's list.
  const isReady = isAsked && (!taskId || !!task || isSettled)

  const wantedId = isReady ? task?.id : undefined
  if (wantedId && wantedId !== focusedId) setFocusedId(wantedId)

  const follow = useEffectEvent(() => {
    const wantsRuns = query.get('runs') === '1'
    clearScheduleFocusParams()
    if (task && wantsRuns) onOpenRuns(task)
  })
  useEffect(() => {
    if (isReady) follow()
  }, [isReady, taskId])

  useEffect(() => {
    if (!focusedId) return undefined
    const frame = requestAnimationFrame(() =>
      document
        .querySelector(`[data-schedule-task-id="${CSS.escape(focusedId)}"]`)
        ?.scrollIntoView({ block: 'center', behavior: gentleScroll() }),
    )
    const timer = setTimeout(() => setFocusedId(undefined), FOCUS_MS)
    return () => {
      cancelAnimationFrame(frame)
      clearTimeout(timer)
    }
  }, [focusedId])
  return focusedId
}
