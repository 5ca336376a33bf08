import { useState } from 'react'
import { toast } from 'sonner'
import { usePolling } from '@/core/activity/usePolling'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { messageOf } from '@/core/text/messageOf'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { TodosApi } from '@/services/TodosApi'
import { WorkoutApi, type WorkoutPlan } from '@/services/WorkoutApi'

const CLIP_POLL_MS = 5000

export const isMakingClips = ({ mediaJobStatus }: WorkoutPlan): boolean =>
  mediaJobStatus === 'pending' || mediaJobStatus === 'running'

/** The user's courses and training history. */
export function useWorkoutList() {
  const query = useLocalFirstQuery({
    key: ['workout', 'list'],
    schema: 1,
    fetcher: async () => {
      const [plans, sessions] = await Promise.all([WorkoutApi.listPlans(), WorkoutApi.getSessions()])
      return { plans, sessions }
    },
  })
  usePolling({
    enabled: !!query.data?.plans.some(isMakingClips),
    intervalMs: CLIP_POLL_MS,
    pollImmediately: false,
    onPoll: () => query.refresh({ force: true }),
  })
  return query
}

/** Adds a course to today's todos. Only one request runs at a time. */
export function useAddToTodos() {
  const [addingId, setAddingId] = useState<string>()
  const add = async ({ id, title, plannedSeconds = 0 }: WorkoutPlan) => {
    if (addingId) return
    setAddingId(id)
    try {
      await TodosApi.createStandalone({
        title,
        date: toLocalDateKey(),
        type: 'workout',
        workoutPlanId: id,
        estimatedSeconds: plannedSeconds,
      })
      toast.success('已加入今日待办')
    } catch (failure) {
      toast.error(messageOf(failure, '加入待办失败'))
    }
    setAddingId(undefined)
  }
  return { addingId, add }
}
