import { useEffect } from 'react'
import { useSearch } from 'wouter'
import { usePolling } from '@/core/activity/usePolling'
import { isNotFound } from '@/core/http/ApiError'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { focusHref } from '@/records/planning/focus/openFocusForTodo'
import { coursePlanQuery } from '@/services/WorkoutApi'
import { Button } from '@/ui/form/Button'
import { VelmorineWorkout } from '@/ui/icons/brandIcons'
import { EmptyState } from '@/ui/page/EmptyState'
import { RecordFrame } from '@/ui/page/RecordFrame'
import { Spinner } from '@/ui/page/Spinner'
import { WorkoutPlayer } from './WorkoutPlayer'

const leave = (): void => navigateBack(appRouter)

/** Plays a course, or tries out a single step. */
export function WorkoutPlayerPage() {
  const params = new URLSearchParams(useSearch())
  const [planId, todoId, step] = ['id', 'todoId', 'step'].map((name) => params.get(name) ?? '') as [
    string,
    string,
    string,
  ]
  return <LoadedPlayer key={`${planId} ${todoId} ${step}`} planId={planId} todoId={todoId} step={step} />
}

const PICTURE_POLL_MS = 2000

function LoadedPlayer({ planId, todoId, step }: { planId: string; todoId: string; step: string }) {
  const query = useLocalFirstQuery({ ...coursePlanQuery(planId), enabled: planId !== '' })
  const { data: plan, refresh } = query
  usePolling({
    enabled: !!plan?.illustrationPendingStepIds?.length,
    intervalMs: PICTURE_POLL_MS,
    pollImmediately: false,
    onPoll: () => refresh({ force: true }),
  })
  // A todo whose course was deleted can still be done with the timer. If the course is deleted while the player is open,
  // the loaded copy is played to its end.
  const hasOnlyTodo = todoId !== '' && !plan && isNotFound(query.error)
  useEffect(() => {
    if (hasOnlyTodo) appRouter.replace(focusHref(todoId))
  }, [hasOnlyTodo, todoId])
  const edit = `/workout/editor?id=${encodeURIComponent(planId)}`
  const stepIndex = /^\d+$/.test(step) && plan?.steps[Number(step)] ? Number(step) : undefined
  if (plan?.steps.length)
    return (
      <WorkoutPlayer
        // If the step that the user is trying out was deleted, `stepIndex` becomes undefined. The new key then starts
        // the player again, with the whole course.
        key={stepIndex}
        plan={plan}
        todoId={todoId || undefined}
        stepIndex={stepIndex}
        onExit={leave}
        onEditStep={(index) => appRouter.push(`${edit}&step=${index}`)}
      />
    )
  return (
    <RecordFrame
      title="训练"
      onBack={leave}
      query={query}
      loading={<Spinner className="m-auto" />}
      failed="课程加载失败"
      offline={{ description: '联网后打开过这套课程，断网也能跟练' }}
      icon={VelmorineWorkout}
      gone="课程不存在"
    >
      {() => (
        <EmptyState
          icon={VelmorineWorkout}
          title="该课程还没有动作，请先编排动作再开始训练"
          action={<Button onClick={() => appRouter.replace(edit)}>去编排</Button>}
          className="my-auto"
        />
      )}
    </RecordFrame>
  )
}
