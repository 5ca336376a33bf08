import { useEffect, useEffectEvent, useState } from 'react'
import { toast } from 'sonner'
import { useStore } from 'zustand'
import { createStore } from 'zustand/vanilla'
import { clearChatDraft, saveChatDraft } from '@/chat/engine/drafts/chatDrafts'
import { readJsonDraft } from '@/chat/engine/drafts/readJsonDraft'
import { usePolling } from '@/core/activity/usePolling'
import { UnknownOutcome } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { appRouter } from '@/core/navigation/appRouter'
import { onSessionEnd } from '@/core/session/sessionEnd'
import { messageOf } from '@/core/text/messageOf'
import { createFormSaver } from '@/services/createFormSaver'
import { WorkoutApi, type WorkoutPlan, type WorkoutPlanInput } from '@/services/WorkoutApi'
import { draftOf, EMPTY_DRAFT, inputOf, takePictures, takeSaved, type CourseDraft } from './courseDraft'
import { mergeWithServer, mergeCourses, type KnownCourse } from './mergeCourses'

const PICTURE_POLL_MS = 2000

interface SavedCourse {
  plan: WorkoutPlan
  /** The step's position in the saved course, which may have changed if another device has added steps. */
  placeOf: (key: string) => number
}

interface CourseEditorState {
  draft: CourseDraft
  /** The course's id on the server. Undefined before the first save. */
  savedId?: string
  isSaving: boolean
  /**
   * True if the first save got no response, so the server may have the course. If the user closes the editor and opens
   * it again, the next save creates a new course, because the user may have turned the draft into a different one.
   */
  mayBeSaved?: boolean
  /** Creates the course. Retries don't create a second one. */
  create: (course: WorkoutPlanInput) => Promise<WorkoutPlan>
  known: KnownCourse
  lastSave?: Promise<unknown>
  /** The mounted page that shows this editor. */
  page?: { goToCreated: (id: string) => void }
}

const makeCourse = () =>
  createFormSaver<WorkoutPlanInput, WorkoutPlan>({ create: WorkoutApi.createPlan, update: WorkoutApi.updatePlan })

/**
 * What isn't saved yet is also stored as a chat draft. It survives a reload, an expired session and the browser's back
 * button, which closes the page without asking the user.
 */
const STORED = 'workout-course'
const changesOf = (courseId: string) => `${STORED}:${courseId}`

type Kept = Pick<CourseEditorState, 'draft' | 'known'>

const hasUnsaved = ({ draft, known }: Kept): boolean =>
  JSON.stringify(inputOf(draft)) !== JSON.stringify(inputOf(known.course))

function keep({ savedId, draft, known }: CourseEditorState): void {
  if (!savedId) saveChatDraft(STORED, JSON.stringify(draft))
  else if (hasUnsaved({ draft, known })) saveChatDraft(changesOf(savedId), JSON.stringify({ draft, known }))
  else clearChatDraft(changesOf(savedId))
}

function openDraft(plan?: WorkoutPlan): CourseDraft {
  if (!plan) return { ...EMPTY_DRAFT, ...readJsonDraft<CourseDraft>(STORED) }
  const kept = readJsonDraft<Kept>(changesOf(plan.id))
  if (!kept) return draftOf(plan)
  const merged = mergeWithServer(plan, kept.draft, kept.known)
  // Saved steps get the same keys as in `draftOf`.
  return { ...merged, steps: merged.steps.map((step) => ({ ...step, key: step.id ?? step.key })) }
}

function edit(plan?: WorkoutPlan) {
  const draft = openDraft(plan)
  const store = createStore<CourseEditorState>(() => ({
    draft,
    savedId: plan?.id,
    isSaving: false,
    create: makeCourse(),
    known: { course: plan ? draftOf(plan) : draft },
  }))
  store.subscribe((now, before) => {
    if (now.draft !== before.draft || now.known !== before.known) keep(now)
  })
  return store
}

/** The new course that isn't saved yet. It is kept when its page is closed, so that the user finds it again. */
let unsavedCourse: ReturnType<typeof edit> | undefined
const forgetUnsavedCourse = () => (unsavedCourse = undefined)
onSessionEnd('traces', forgetUnsavedCourse)

/** The state of the course editor. Changes reach the server only by `save`, which always sends the whole course. */
export function useCourseEditor(plan: WorkoutPlan | undefined, onCreated?: (id: string) => void) {
  const [store] = useState(() => (plan ? edit(plan) : (unsavedCourse ??= edit())))
  const { draft, savedId, isSaving } = useStore(store)
  const goToCreated = useEffectEvent((id: string) => {
    onCreated?.(id)
    appRouter.replace(`/workout/editor?id=${encodeURIComponent(id)}`)
  })
  useEffect(() => {
    const page = { goToCreated: (id: string) => goToCreated(id) }
    store.setState(({ mayBeSaved, create }) => ({
      page,
      mayBeSaved: false,
      create: mayBeSaved ? makeCourse() : create,
    }))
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
      const sent = id ? mergeWithServer(await WorkoutApi.getPlan(id), mine, known) : mine
      store.setState(({ known: { course } }) => ({ known: { course, unanswered: sent } }))
      const saved = await (id ? WorkoutApi.updatePlan(id, inputOf(sent)) : create(inputOf(sent)))
      store.setState(({ draft: current }) => ({
        draft: takeSaved(mergeCourses(current, mine, sent), sent, saved),
        known: { course: takeSaved(sent, sent, saved) },
        savedId: saved.id,
      }))
      toast.success(id ? '课程已保存' : '课程已创建')
      if (!id) {
        forgetUnsavedCourse()
        clearChatDraft(STORED)
        // The user may have closed and reopened the page during the save, so this calls the page that is open now.
        store.getState().page?.goToCreated(saved.id)
      }
      // If the page was closed during the save, the caller must not continue, for example by opening the player.
      const placeOf = (key: string) => sent.steps.findIndex((step) => step.key === key)
      return page && page === store.getState().page ? { plan: saved, placeOf } : undefined
    } catch (failure) {
      appLogger.error('[Workout] save failed', { error: failureText(failure) })
      store.setState({ mayBeSaved: !id && failure instanceof UnknownOutcome })
      return refuse(messageOf(failure, '保存失败'))
    } finally {
      store.setState({ isSaving: false })
    }
  }
  /**
   * Saves the course and resolves to the saved version. Resolves to undefined if the page was closed, or if the course
   * is incomplete or can't be saved. A toast then shows the reason. Saves run one after the other, so that each caller
   * gets its own result.
   */
  const save = (): Promise<SavedCourse | undefined> => {
    const saved = Promise.resolve(store.getState().lastSave).then(send)
    store.setState({ lastSave: saved })
    return saved
  }
  const hasChanges = () => hasUnsaved(store.getState())
  const discardChanges = () => setDraft(() => store.getState().known.course)
  return { draft, change, setDraft, savedId, isSaving, save, hasChanges, discardChanges }
}

function refuse(reason: string): undefined {
  toast.error(reason)
}
