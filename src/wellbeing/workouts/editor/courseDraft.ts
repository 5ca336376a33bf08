import { SYSTEM_FEATURE_ENABLED } from '@/core/pages/featureFlags'
import { generateUuid } from '@/core/storage/generateUuid'
import type {
  AiPlanResult,
  CourseMusicFile,
  WorkoutPlan,
  WorkoutPlanInput,
  WorkoutStepInput,
} from '@/services/WorkoutApi'

/** A step in the editor. The media URLs are only for display and are not sent to the server. */
export interface EditorStep extends WorkoutStepInput {
  key: string
  mediaUrl: string | null
  mediaThumbnailUrl: string | null
  /** The server is still generating the step's picture, so its file isn't known yet. */
  isInDrawing?: boolean
}

export interface StepMedia {
  url: string | null
  thumbnailUrl: string | null
}

export interface CourseDraft {
  title: string
  description: string
  category: string
  restSeconds: number
  coverFileId: string | null
  coverUrl: string | null
  rewardItemId: string | null
  music: CourseMusicFile | null
  steps: readonly EditorStep[]
}

const USUAL_REST = 15

export const EMPTY_DRAFT: CourseDraft = {
  title: '',
  description: '',
  category: '',
  restSeconds: USUAL_REST,
  coverFileId: null,
  coverUrl: null,
  rewardItemId: null,
  music: null,
  steps: [],
}

export const draftOf = (plan: WorkoutPlan): CourseDraft => ({
  title: plan.title,
  description: plan.description ?? '',
  category: plan.category ?? '',
  restSeconds: plan.restSeconds,
  coverFileId: plan.coverFileId,
  coverUrl: plan.coverUrl ?? null,
  rewardItemId: plan.rewardItemId,
  music: plan.music ?? null,
  steps: plan.steps.map((step) => ({
    id: step.id,
    key: step.id,
    title: step.title,
    type: step.type,
    prepSeconds: step.prepSeconds,
    durationSeconds: step.durationSeconds,
    reps: step.reps,
    sets: step.sets,
    restSeconds: step.restSeconds,
    mediaFileId: step.mediaFileId,
    mediaType: step.mediaType,
    instruction: step.instruction,
    aiDetail: step.aiDetail ?? null,
    voiceText: step.voiceText,
    mediaUrl: step.mediaUrl ?? null,
    mediaThumbnailUrl: step.mediaThumbnailUrl ?? null,
    isInDrawing: plan.illustrationPendingStepIds?.includes(step.id),
  })),
})

export const inputOf = (draft: CourseDraft): WorkoutPlanInput => ({
  title: draft.title.trim(),
  description: draft.description.trim() || null,
  category: draft.category.trim() || null,
  restSeconds: draft.restSeconds,
  coverFileId: draft.coverFileId,
  rewardItemId: draft.rewardItemId,
  musicFileId: draft.music?.id ?? null,
  steps: draft.steps.map(
    ({ key: _key, mediaUrl: _url, mediaThumbnailUrl: _poster, isInDrawing, mediaFileId, ...step }) =>
      // Sending null would remove a picture that the server has just finished.
      isInDrawing && !mediaFileId ? { ...step, mediaType: undefined } : { ...step, mediaFileId },
  ),
})

/**
 * Copies the step ids and the cover that the server has assigned during a save into the draft. Without the ids, the
 * next save would create the steps again. What the user has changed during the save is kept.
 */
export function takeSaved(draft: CourseDraft, sent: CourseDraft, saved: WorkoutPlan): CourseDraft {
  const answers = new Map(sent.steps.map(({ key }, at) => [key, saved.steps[at]]))
  const steps = draft.steps.map((step) => {
    const id = answers.get(step.key)?.id
    return id ? { ...step, id, isInDrawing: saved.illustrationPendingStepIds?.includes(id) } : step
  })
  const hasOwnCover = draft.coverFileId !== sent.coverFileId || saved.coverFileId === sent.coverFileId
  const cover = hasOwnCover ? {} : { coverFileId: saved.coverFileId, coverUrl: saved.coverUrl ?? null }
  return { ...draft, ...cover, steps }
}

/** Adds pictures that the server has finished, unless the user has chosen another demonstration for the step. */
export const takePictures = (draft: CourseDraft, now: WorkoutPlan): CourseDraft => ({
  ...draft,
  steps: draft.steps.map((step) => {
    const known = step.isInDrawing && now.steps.find(({ id }) => id === step.id)
    if (!known || now.illustrationPendingStepIds?.includes(known.id)) return step
    const { mediaFileId, mediaType, mediaUrl = null, mediaThumbnailUrl = null } = known
    const picture = step.mediaFileId ? {} : { mediaFileId, mediaType, mediaUrl, mediaThumbnailUrl }
    return { ...step, ...picture, isInDrawing: false }
  }),
})

const newStep = (input: WorkoutStepInput, media: StepMedia): EditorStep => ({
  ...input,
  key: `step_${generateUuid()}`,
  mediaUrl: media.url,
  mediaThumbnailUrl: media.thumbnailUrl,
})

/** Updates the step with this key. If `key` is null, adds a new step at the end. */
export function mergeStepInput(
  steps: readonly EditorStep[],
  key: string | null,
  input: WorkoutStepInput,
  media: StepMedia,
): EditorStep[] {
  if (key === null) return [...steps, newStep(input, media)]
  const addresses = { mediaUrl: media.url, mediaThumbnailUrl: media.thumbnailUrl }
  return steps.map((step) => (step.key === key ? { ...step, ...input, ...addresses, id: step.id } : step))
}

/** Adds the assistant's steps after the existing ones. A title and category that the user has entered are kept. */
export const addProposed = (draft: CourseDraft, plan: AiPlanResult): CourseDraft => ({
  ...draft,
  title: draft.title.trim() || plan.title,
  category: draft.category.trim() || plan.category || '',
  restSeconds: plan.restSeconds,
  steps: [...draft.steps, ...plan.steps.map((step) => newStep(step, { url: null, thumbnailUrl: null }))],
})

/** The total time of preparation and work in seconds, without rests. */
export const plannedSecondsOf = (steps: readonly WorkoutStepInput[]): number =>
  steps.reduce((sum, { type, durationSeconds, reps, sets, prepSeconds }) => {
    const work = type === 'reps' ? (reps ?? 0) * Math.max(1, durationSeconds ?? 3) : (durationSeconds ?? 0)
    return sum + Math.max(1, sets ?? 1) * (work + (prepSeconds ?? 0))
  }, 0)

/** A summary of the settings, shown while they are collapsed. */
export function summarizePlanSettings(draft: CourseDraft, hasRewards = SYSTEM_FEATURE_ENABLED): string {
  const parts = [
    draft.category.trim(),
    draft.restSeconds !== USUAL_REST && `休息 ${draft.restSeconds}s`,
    draft.coverUrl && '已设封面',
    hasRewards && draft.rewardItemId && '已设奖励',
    draft.music && '已设音乐',
  ].filter(Boolean)
  return parts.join(' · ') || `分类 · 休息 · 封面 · ${hasRewards ? '奖励 · ' : ''}音乐`
}

/** For example: 1分30秒 × 3组 · 有示范 */
export function describeStep({ type, durationSeconds, reps, sets, mediaFileId }: WorkoutStepInput): string {
  const [minutes, seconds] = [Math.floor(durationSeconds / 60), durationSeconds % 60]
  const time = minutes ? `${minutes}分${seconds ? `${seconds}秒` : ''}` : `${seconds}秒`
  const length = type === 'reps' ? `${reps ?? 0}个（每${durationSeconds > 0 ? durationSeconds : 3}秒）` : time
  return `${length}${sets > 1 ? ` × ${sets}组` : ''}${mediaFileId ? ' · 有示范' : ''}`
}
