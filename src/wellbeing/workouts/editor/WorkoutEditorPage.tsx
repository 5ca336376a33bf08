import { useState } from 'react'
import { flushSync } from 'react-dom'
import { useSearch } from 'wouter'
import { useUncachedRequest } from '@/core/activity/useUncachedRequest'
import { isNotFound } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { WorkoutApi } from '@/services/WorkoutApi'
import { VelmorineWorkout } from '@/ui/icons/brandIcons'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { EmptyState } from '@/ui/page/EmptyState'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import { Spinner } from '@/ui/page/Spinner'
import { CourseEditor } from './CourseEditor'

const leave = (): void => navigateBack(appRouter)

interface OpenEditor {
  planId: string
  /**
   * The React key of the editor. It doesn't change when a new course gets its address with the first save, so that text
   * typed in the meantime isn't lost.
   */
  key: number
  createdId?: string
  isMadeHere?: boolean
}

/** Creates a course, or edits the one in the address. */
export function WorkoutEditorPage() {
  const params = new URLSearchParams(useSearch())
  const planId = params.get('id') ?? ''
  const step = params.get('step') ?? ''
  const [editor, setEditor] = useState<OpenEditor>({ planId, key: 0 })
  if (editor.planId !== planId) {
    const isMadeHere = planId === editor.createdId
    setEditor({ planId, key: isMadeHere ? editor.key : editor.key + 1, isMadeHere })
  }
  // `flushSync` stores the id before the address changes. Otherwise the editor would be mounted again and lose its
  // state.
  const noteCreated = (createdId: string) => flushSync(() => setEditor((open) => ({ ...open, createdId })))
  if (!planId || editor.isMadeHere) return <CourseEditor key={editor.key} onCreated={noteCreated} />
  const stepIndex = /^\d+$/.test(step) ? Number(step) : undefined
  return <LoadedEditor key={editor.key} planId={planId} stepIndex={stepIndex} />
}

/** The course must be loaded before it can be edited: saving an empty form would overwrite it. */
function LoadedEditor({ planId, stepIndex }: { planId: string; stepIndex?: number }) {
  const {
    data: plan,
    failure,
    hasFailed,
    retry,
  } = useUncachedRequest({
    key: planId,
    ask: () => WorkoutApi.getPlan(planId),
    onFailure: (failure) => appLogger.error('[Workout] load plan failed', { error: failureText(failure) }),
  })
  if (plan) return <CourseEditor plan={plan} stepIndex={stepIndex} />
  return (
    <PageLayout fullHeight header={<PageHeader title="编辑课程" onBack={leave} />}>
      {isNotFound(failure) ? (
        <EmptyState icon={VelmorineWorkout} title="课程不存在" hint="它可能已被删除" className="m-auto" />
      ) : hasFailed ? (
        <ContentUnavailable failed="课程加载失败" failure={failure} offline="联网后才能编辑课程" onRetry={retry} />
      ) : (
        <Spinner className="m-auto" />
      )}
    </PageLayout>
  )
}
