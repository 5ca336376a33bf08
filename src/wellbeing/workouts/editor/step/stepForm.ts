import type { WorkoutStepInput, WorkoutStepType } from '@/services/WorkoutApi'
import type { EditorStep } from '../courseDraft'

/** The form's values. The fields of both types are kept when the user switches between them. */
export interface StepForm {
  title: string
  type: WorkoutStepType
  prepSeconds: number
  minutes: number
  seconds: number
  reps: number
  repSeconds: number
  sets: number
  restSeconds: number
  instruction: string
  voiceText: string
}

export type Demonstration = Pick<EditorStep, 'mediaFileId' | 'mediaType' | 'mediaUrl' | 'mediaThumbnailUrl'>

export const NO_MEDIA: Demonstration = {
  mediaFileId: null,
  mediaType: null,
  mediaUrl: null,
  mediaThumbnailUrl: null,
}

const USUAL_SECONDS = 30

export function formOf(step: EditorStep | undefined, defaultRestSeconds: number): StepForm {
  const isCounted = step?.type === 'reps'
  const length = isCounted ? USUAL_SECONDS : (step?.durationSeconds ?? USUAL_SECONDS) || USUAL_SECONDS
  return {
    title: step?.title ?? '',
    type: step?.type ?? 'time',
    prepSeconds: step?.prepSeconds ?? 3,
    minutes: Math.floor(length / 60),
    seconds: length % 60,
    reps: step?.reps ?? 15,
    repSeconds: (isCounted && step.durationSeconds) || 3,
    sets: step?.sets ?? 1,
    restSeconds: step?.restSeconds ?? defaultRestSeconds,
    instruction: step?.instruction ?? '',
    voiceText: step?.voiceText ?? '',
  }
}

export const lengthOf = ({ minutes, seconds }: Pick<StepForm, 'minutes' | 'seconds'>): number => minutes * 60 + seconds

export const buildStepInput = (form: StepForm, media: Demonstration, aiDetail: string | null): WorkoutStepInput => ({
  title: form.title.trim(),
  type: form.type,
  prepSeconds: form.prepSeconds,
  durationSeconds: form.type === 'reps' ? form.repSeconds : lengthOf(form),
  reps: form.type === 'reps' ? form.reps : null,
  sets: form.sets,
  restSeconds: form.restSeconds,
  mediaFileId: media.mediaFileId ?? null,
  mediaType: media.mediaType ?? null,
  instruction: form.instruction.trim() || null,
  aiDetail,
  voiceText: form.voiceText.trim() || null,
})
