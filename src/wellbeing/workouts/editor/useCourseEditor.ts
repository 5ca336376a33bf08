import { useEffect, useRef, useState } from 'react'
import { toast } from 'sonner'
import { useStore } from 'zustand'
import { createStore } from 'zustand/vanilla'
import { usePolling } from '@/core/activity/usePolling'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { generateUuid } from '@/core/storage/generateUuid'
import { messageOf } from '@/core/text/messageOf'
import { WorkoutApi, type WorkoutPlan } from '@/services/WorkoutApi'
import { draftOf, EMPTY_DRAFT, inputOf, takePictures, takeSaved, type CourseDraft } from './courseDraft'
import { goOver, mergeCourses, type KnownCourse } from './mergeCourses'

const PICTURE_POLL_MS = 2000

interface SavedCourse {
  plan: WorkoutPlan
  /** Where a step stands now: others may have added some before it. */
  placeOf: (key: string) => number
}

interface CourseEditorState {
  draft: CourseDraft
  /** The course's id at the server, once it has one. */
  savedId?: string
  isSaving: boolean
}

/** A course while it is edited. The server has it after a save, which always sends the whole. */
export function useCourseEditor(plan: WorkoutPlan | undefined, onCreated?: (id: string) => void) {
  const [store] = useState(() =>
    createStore<CourseEditorState>(() => ({
      draft: plan ? draftOf(plan) : EMPTY_DRAFT,
      savedId: plan?.id,
      isSaving: false,
    })),
  )
  const { draft, savedId, isSaving } = useStore(store)
  /** A request that is sent again must not make a second course. */
  const [clientId] = useState(generateUuid)
  const known = useRef<KnownCourse>({ course: draft })
  const last = useRef<Promise<unknown>>(undefined)
  const isShown = useRef(false)
  useEffect(() => {
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])

  const setDraft = (next: (current: CourseDraft) => CourseDraft) =>
    store.setState((current) => ({ draft: next(current.draft) }))
  const change = (changes: Partial<CourseDraft>) => setDraft((current) => ({ ...current, ...changes }))

  usePolling({
    enabled: !!savedId && draft.steps.some(({ isInDrawing }) => isInDrawing),
    intervalMs: PICTURE_POLL_MS,
    pollImmediately: false,
    onPoll: async () => {
      const now = await WorkoutApi.getPlan(savedId!)
      known.current.course = takePictures(known.current.course, now)
      setDraft((current) => takePictures(current, now))
    },
  })

  const send = async (): Promise<SavedCourse | undefined> => {
    const { draft: mine, savedId: id } = store.getState()
    if (!mine.title.trim()) return refuse('请填写课程名称')
    if (!mine.steps.length) return refuse('请至少添加一个动作')
    store.setState({ isSaving: true })
    try {
      const sent = id ? goOver(await WorkoutApi.getPlan(id), mine, known.current) : mine
      known.current.unanswered = sent
      const saved = id
        ? await WorkoutApi.updatePlan(id, inputOf(sent))
        : await WorkoutApi.createPlan({ ...inputOf(sent), clientId })
      known.current = { course: takeSaved(sent, sent, saved) }
      setDraft((current) => takeSaved(mergeCourses(current, mine, sent), sent, saved))
      toast.success(id ? '课程已保存' : '课程已创建')
      if (!id) {
        store.setState({ savedId: saved.id })
        onCreated?.(saved.id)
        if (isShown.current) appRouter.replace(`/workout/editor?id=${encodeURIComponent(saved.id)}`)
      }
      // What would follow belongs to a page that was left.
      const placeOf = (key: string) => sent.steps.findIndex((step) => step.key === key)
      return isShown.current ? { plan: saved, placeOf } : undefined
    } catch (failure) {
      appLogger.error('[Workout] save failed', { error: failureText(failure) })
      return refuse(messageOf(failure, '保存失败'))
    } finally {
      store.setState({ isSaving: false })
    }
  }
  /**
   * The course as the server has it now, unless something is missing or went wrong, which the user is told. A save that
   * is asked for while another runs comes after it: what follows it would else not happen.
   */
  const save = (): Promise<SavedCourse | undefined> => {
    const saved = Promise.resolve(last.current).then(send)
    last.current = saved
    return saved
  }
  const hasChanges = () => JSON.stringify(inputOf(draft)) !== JSON.stringify(inputOf(known.current.course))
  return { draft, change, setDraft, savedId, isSaving, save, hasChanges }
}

function refuse(reason: string): undefined {
  toast.error(reason)
}
