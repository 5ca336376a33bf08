import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { SystemApi, type SystemTask } from '@/services/SystemApi'

const NONE: SystemTask[] = []

export function useSystemTasks() {
  const query = useLocalFirstQuery({
    key: ['system', 'tasks'],
    schema: 1,
    // Reloaded on each visit: only the server knows which tasks were completed, for example by a focus session.
    policy: { eachVisit: true },
    fetcher: () => SystemApi.listTasks(),
  })
  return { ...query, tasks: query.data ?? NONE }
}
