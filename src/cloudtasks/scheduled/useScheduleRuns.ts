import { usePolling } from '@/core/activity/usePolling'
import type { LocalFirstQueryState } from '@/localdata/queryCache/LocalFirstView'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { SCHEDULE_TASKS, ScheduleTasksApi, type ScheduleTask, type ScheduleTaskRun } from '@/services/ScheduleTasksApi'
import { loadOwnersInBatches } from '../rows/loadOwnersInBatches'
import { useKeepDataWhileInactive } from '../rows/useKeepDataWhileInactive'

/** A scheduled task with its latest run. */
export interface ScheduledItem {
  id: string
  title: string
  run?: Pick<ScheduleTaskRun, 'id' | 'status' | 'createdAt'>
}

interface ScheduleRuns {
  items: ScheduledItem[]
  /** Some of the runs could not be read. */
  isIncomplete: boolean
  rules: ScheduleTask[]
}

const POLL_MS = 60_000

/** The user's scheduled tasks with their latest runs. They are polled while the pane is visible. */
export function useScheduleRuns(isActive: boolean) {
  const query: LocalFirstQueryState<ScheduleRuns> = useLocalFirstQuery<ScheduleRuns>({
    key: [SCHEDULE_TASKS, 'latest'],
    schema: 1,
    async fetcher() {
      const { tasks: rules } = await ScheduleTasksApi.list()
      const previous = query.data?.items ?? []
      const load = async ({ id, title }: ScheduleTask): Promise<ScheduledItem> => {
        const [run] = await ScheduleTasksApi.getRuns(id)
        return { id, title, run: run && { id: run.id, status: run.status, createdAt: run.createdAt } }
      }
      return { ...(await loadOwnersInBatches({ owners: rules, previous, load })), rules }
    },
    enabled: isActive,
  })
  usePolling({
    enabled: isActive,
    intervalMs: POLL_MS,
    pollImmediately: false,
    onPoll: async () => query.refresh(),
  })
  const shown = useKeepDataWhileInactive(query, isActive)
  return { ...shown, rules: shown.data?.rules, items: shown.data?.items ?? [] }
}
