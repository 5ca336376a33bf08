/*
 * Reads the system tasks through the local-first query and adds a list that is never undefined.
 */
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { SystemApi, type SystemTask } from '@/services/SystemApi'

/**
 * One shared array, so that the result keeps its identity between renders while there is no data.
 */
const NONE: SystemTask[] = []

export function useSystemTasks() {
  const query = useLocalFirstQuery({
    key: ['system', 'tasks'],
    schema: 1,
    fetcher: () => SystemApi.listTasks(),
  })
  return { ...query, tasks: query.data ?? NONE }
}
