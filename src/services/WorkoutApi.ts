import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { writeOnce } from '@/core/http/writeOnce'
import { queries, queued, creates, sets } from '@/core/http/writes'
import { writeLocalFirstAndNotify } from '@/localdata/queryCache/localFirst'
import { deleteQueryCacheEntry } from '@/localdata/queryCache/queryCacheStore'
import { refreshAfter, recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { refreshAfterDelete } from '@/localdata/queryCache/removeFromCache'

export type WorkoutStepType = 'time' | 'reps'
export type DemoType = 'image' | 'video' | null

/** A step as it is sent to the server. Existing steps have an `id`. */
export interface WorkoutStepInput {
  id?: string
  title: string
  type: WorkoutStepType
  prepSeconds: number
  /** The duration of one set, or of one repetition if `type` is "reps". */
  durationSeconds: number
  reps: number | null
  sets: number
  /** null: the course's `restSeconds` applies. */
  restSeconds: number | null
  /**
   * The picture or video that demonstrates the exercise. Left out while the server is drawing a picture: null would
   * remove that picture if it has just been finished.
   */
  mediaFileId?: string | null
  mediaType?: DemoType
  instruction: string | null
  /** The server's description of the picture or video. */
  aiDetail: string | null
  voiceText: string | null
}

export interface WorkoutStep extends WorkoutStepInput {
  id: string
  mediaUrl?: string | null
  mediaThumbnailUrl?: string | null
  /** The spoken announcement (`voiceText`) as an audio file. */
  voiceUrl?: string | null
}

export interface CourseMusicFile {
  id: string
  url: string
  filename: string
  /** 0 if unknown. */
  duration: number
}

interface CourseFields {
  title: string
  description: string | null
  category: string | null
  /** The rest between two sets, for steps without their own value. */
  restSeconds: number
  coverFileId: string | null
  /** The reward for a completed course. */
  rewardItemId: string | null
  musicFileId: string | null
}

export interface WorkoutPlanInput extends CourseFields {
  steps: WorkoutStepInput[]
}

export interface WorkoutPlan extends CourseFields {
  id: string
  coverUrl?: string | null
  rewardItem?: { icon: string; title: string } | null
  music?: CourseMusicFile | null
  plannedSeconds?: number
  steps: WorkoutStep[]
  stepCount?: number
  sessionCount?: number
  mediaJobStatus?: string
  /** Steps whose picture is still being drawn. */
  illustrationPendingStepIds?: string[]
  shareEnabled?: boolean
  shareToken?: string | null
  importCount?: number
}

/** One run of a course. */
export interface WorkoutSessionRecord {
  /** A repeated request with the same `clientId` creates no second record. */
  clientId: string
  planId: string
  todoId: string | null
  date: string
  plannedSeconds: number
  actualSeconds: number
  completedSteps: number
  totalSteps: number
  completed: boolean
  stepLogs: { completedStepIndexes: number[] }
}

export interface WorkoutReward {
  icon?: string
  title: string
}

export interface WorkoutSessionEntry {
  id: string
  plan?: { title: string } | null
  date: string
  completed: boolean
  completedSteps: number
  totalSteps: number
  actualSeconds: number
}

export interface AiPlanResult {
  title: string
  category?: string | null
  restSeconds: number
  steps: WorkoutStepInput[]
}

/** A course that the user has published. */
export interface WorkoutShareEntry {
  id: string
  token: string
  title: string
  subtitle?: string | null
  coverUrl?: string | null
  importCount: number
}

export interface SharedWorkoutPlan extends Pick<WorkoutPlan, 'title' | 'category' | 'coverUrl' | 'description'> {
  authorName: string
  stepCount: number
  plannedSeconds: number
  importCount: number
  steps: Omit<WorkoutStep, 'id'>[]
}

export interface WorkoutClipSource {
  sourceFileId?: string
  sourceUrl?: string | null
  sourceDuration?: number
  startSec?: number
  /** 0 or left out if the clip ends with the video. */
  durationSec?: number
}

export interface WorkoutClipRequest {
  sourceFileId: string
  startSec: number
  durationSec: number
}

/** A training course that was deleted. */
export interface TrashedWorkout {
  id: string
  title: string
  category?: string
  stepCount: number
  createdAt: string
  deletedAt: string
}

const plan = (id: string): string => `/workout/plans/${pathSegment(id)}`
const step = (planId: string, id: string): string => `${plan(planId)}/steps/${pathSegment(id)}`

/** The course for the player. */
export const coursePlanQuery = (planId: string) => ({
  key: ['workout', 'plan', { planId }] as const,
  schema: 1,
  fetcher: () => WorkoutApi.getPlan(planId),
})

/** Writes the saved course into the cache, so that the player uses it at once, even offline. */
async function saving(write: Promise<WorkoutPlan>): Promise<WorkoutPlan> {
  const saved = await write
  recordsChanged('workout')
  const { key, schema } = coursePlanQuery(saved.id)
  await writeLocalFirstAndNotify(key, saved, { schema })
  return saved
}

/** Training courses. */
export const WorkoutApi = {
  listPlans: () => apiClient.get<WorkoutPlan[]>('/workout/plans'),
  getPlan: async (id: string) => apiClient.get<WorkoutPlan>(plan(id)),
  /** A repeated request with the same `clientId` creates no second course. */
  createPlan: (input: WorkoutPlanInput & { clientId: string }) => saving(creates.post('/workout/plans', input)),
  updatePlan: async (id: string, input: WorkoutPlanInput) => saving(sets.put(plan(id), input)),
  deletePlan: async (id: string) => {
    await refreshAfterDelete(deleteOnce(plan(id)), 'workout', id)
    // Otherwise a todo for this course would still open it in the player.
    await deleteQueryCacheEntry(coursePlanQuery(id).key)
  },

  getTrash: () => apiClient.get<TrashedWorkout[]>('/workout/trash'),
  restore: async (id: string) => refreshAfter(sets.post(`${plan(id)}/restore`, {}), 'workout'),
  permanentDelete: async (id: string) => deleteOnce(`${plan(id)}/permanent`),
  emptyTrash: () => deleteOnce('/workout/trash/empty'),

  addStep: async (planId: string, input: WorkoutStepInput) =>
    // Never repeated: a second request would add a second step.
    refreshAfter(
      writeOnce(() => apiClient.post<unknown>(`${plan(planId)}/steps`, input)),
      'workout',
    ),
  updateStep: async (planId: string, id: string, input: WorkoutStepInput) =>
    refreshAfter(sets.put(step(planId, id), input), 'workout'),
  deleteStep: async (planId: string, id: string) => refreshAfter(deleteOnce(step(planId, id)), 'workout'),
  reorderSteps: async (planId: string, items: { id: string; order: number }[]) =>
    refreshAfter(sets.put(`${plan(planId)}/steps/reorder`, { items }), 'workout'),

  /** A completed course checks off its todo and may earn a reward. */
  createSession: (record: WorkoutSessionRecord) =>
    refreshAfter(queued.post<{ reward?: WorkoutReward }>('/workout/sessions', record), 'workout'),
  getSessions: () => apiClient.get<WorkoutSessionEntry[]>('/workout/sessions'),
  generateAiPlan: (prompt: string) => queries.post<AiPlanResult>('/workout/ai-plan', { prompt }),

  sharePlan: async (id: string) => refreshAfter(sets.post<{ token: string }>(`${plan(id)}/share`, {}), 'workout'),
  unsharePlan: async (id: string) => refreshAfter(deleteOnce(`${plan(id)}/share`), 'workout'),
  getMyShares: () => apiClient.get<WorkoutShareEntry[]>('/workout/shares'),
  removeShare: async (id: string) => refreshAfter(deleteOnce(`/public-shares/${pathSegment(id)}`), 'workout'),
  /** null for a revoked link. */
  getSharedPlan: async (token: string) =>
    apiClient.get<SharedWorkoutPlan | null>(`/workout/share/${pathSegment(token)}`),
  importPlan: (token: string, clientId: string) =>
    refreshAfter(creates.post<WorkoutPlan>('/workout/import', { token, clientId }), 'workout'),

  getStepClipSource: async (planId: string, stepId: string) =>
    apiClient.get<WorkoutClipSource>(`${step(planId, stepId)}/clip-source`),
  clipStep: async (planId: string, stepId: string, request: WorkoutClipRequest) =>
    refreshAfter(sets.post(`${step(planId, stepId)}/clip`, request), 'workout'),
}
