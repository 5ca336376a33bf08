import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { SCHEDULE_TASKS, ScheduleTasksApi, type ScheduleTask } from '@/services/ScheduleTasksApi'
import { TrackingApi, type TrackingSuggestion } from '@/services/TrackingApi'

interface ScheduledTasks {
  tasks: ScheduleTask[]
  remainingSlots: number
  suggestions: TrackingSuggestion[]
}

const UNKNOWN: ScheduledTasks = { tasks: [], remainingSlots: 10, suggestions: [] }

/** The data for the sheet with all scheduled tasks. It is cached, so the sheet also works offline. */
export function useScheduledTasks() {
  const query = useLocalFirstQuery<ScheduledTasks>({
    key: [SCHEDULE_TASKS, 'list'],
    schema: 2,
    async fetcher() {
      const [list, suggestions] = await Promise.all([
        ScheduleTasksApi.list(),
        TrackingApi.listSuggestions().catch((): TrackingSuggestion[] => []),
      ])
      return { ...list, suggestions }
    },
  })
  return { ...query, ...(query.data ?? UNKNOWN) }
}
