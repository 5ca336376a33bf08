import { useEffect, useEffectEvent, useState } from 'react'
import { toast } from 'sonner'
import { useStore } from 'zustand'
import { createStore } from 'zustand/vanilla'
import { usePolling } from '@/core/activity/usePolling'
import { UnknownOutcome } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { messageOf } from '@/core/text/messageOf'
import { makeOnce } from '@/services/makeOnce'
import { WorkoutApi, type WorkoutPlan, type WorkoutPlanInput } from '@/services/WorkoutApi'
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
  /** Its first save got no answer: what is saved from another visit on is another course, and does not take its place. */
  mayStand?: boolean
  /** Makes a new course, and one only. */
  create: (course: WorkoutPlanInput) => Promise<WorkoutPlan>
  known: KnownCourse
  lastSave?: Promise<unknown>
  /** The page that shows it. */
  page?: { goToCreated: (id: string) => void }
}

const makeCourse = () =>
  makeOnce<WorkoutPlanInput, WorkoutPlan>({ create: WorkoutApi.createPlan, update: WorkoutApi.updatePlan })

function edit(plan?: WorkoutPlan) {
  const draft = plan ? draftOf(plan) : EMPTY_DRAFT
  return createStore<CourseEditorState>(() => ({
    draft,
    savedId: plan?.id,
    isSaving: false,
    create: makeCourse(),
    known: { course: draft },
  }))
}

/** A new course outlives its page: who goes back before the first save finds it again. */
let begun: ReturnType<typeof edit> | undefined
const forgetBegun = () => (begun = undefined)
onSessionEnd('traces', forgetBegun)

/** A course while it is edited. The server has it after a save, which always sends the whole. */
export function useCourseEditor(plan: WorkoutPlan | undefined, onCreated?: (id: string) => void) {
  const [store] = useState(() => (plan ? edit(plan) : (begun ??= edit())))
  const { draft, savedId, isSaving } = useStore(store)
  const goToCreated = useEffectEvent((id: string) => {
    onCreated?.(id)
    appRouter.replace(`/workout/editor?id=${encodeURIComponent(id)}`)
  })
  useEffect(() => {
    const page = { goToCreated: (id: string) => goToCreated(id) }
    store.setState(({ mayStand, create }) => ({ page, mayStand: false, create: mayStand ? makeCourse() : create }))
    return () => store.setState((now) => (now.page === page ? { page: undefined } : now))
  }, [store])

  const setDraft = (next: (current: CourseDraft) => CourseDraft) =>
    store.setState((current) => ({ draft: next(current.draft) }))
  const change = (changes: Partial<CourseDraft>) => setDraft((current) => ({ ...current, ...changes }))

  usePolling({
    enabled: !!savedId && draft.steps.some(({ isInDrawing }) => isInDrawing),
    intervalMs: PICTURE_POLL_MS,
    pollImmediately: false,
    onPoll: async () => {
      const now = await WorkoutApi.getPlan(savedId!)
      store.setState(({ draft: mine, known }) => ({
        draft: takePictures(mine, now),
        known: { ...known, course: takePictures(known.course, now) },
      }))
    },
  })

  const send = async (): Promise<SavedCourse | undefined> => {
    const { draft: mine, savedId: id, known, create, page } = store.getState()
    if (!mine.title.trim()) return refuse('请填写课程名称')
    if (!mine.steps.length) return refuse('请至少添加一个动作')
    store.setState({ isSaving: true })
    try {
      const sent = id ? goOver(await WorkoutApi.getPlan(id), mine, known) : mine
      store.setState(({ known: { course } }) => ({ known: { course, unanswered: sent } }))
      const saved = await (id ? WorkoutApi.updatePlan(id, inputOf(sent)) : create(inputOf(sent)))
      store.setState(({ draft: current }) => ({
        draft: takeSaved(mergeCourses(current, mine, sent), sent, saved),
        known: { course: takeSaved(sent, sent, saved) },
      }))
      toast.success(id ? '课程已保存' : '课程已创建')
      if (!id) {
        store.setState({ savedId: saved.id })
        forgetBegun()
        // It may have been left and opened again meanwhile.
        store.getState().page?.goToCreated(saved.id)
      }
      // What would follow belongs to a page that was left.
      const placeOf = (key: string) => sent.steps.findIndex((step) => step.key === key)
      return page && page === store.getState().page ? { plan: saved, placeOf } : undefined
    } catch (failure) {
      appLogger.error('[Workout] save failed', { error: failureText(failure) })
      store.setState({ mayStand: !id && failure instanceof UnknownOutcome })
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
    const saved = Promise.resolve(store.getState().lastSave).then(send)
    store.setState({ lastSave: saved })
    return saved
  }
  const hasChanges = () => JSON.stringify(inputOf(draft)) !== JSON.stringify(inputOf(store.getState().known.course))
  return { draft, change, setDraft, savedId, isSaving, save, hasChanges }
}

function refuse(reason: string): undefined {
  toast.error(reason)
}
