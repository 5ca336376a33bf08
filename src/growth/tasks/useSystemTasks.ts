import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { SystemApi, type SystemTask, type TaskClaimReward } from '@/services/SystemApi'

const NONE: SystemTask[] = []

export function useSystemTasks() {
  const query = useLocalFirstQuery({
    key: ['system', 'tasks'],
    schema: 1,
    // What a focus or a diary has completed is known to the server alone.
    policy: { ttlMs: 0 },
    fetcher: () => SystemApi.listTasks(),
  })
  return { ...query, tasks: query.data ?? NONE }
}

/** It then stands among the todos. */
export async function acceptTask(id: string): Promise<void> {
  await SystemApi.acceptTask(id)
  recordsChanged('system', 'todos')
}

/** Only the claim itself decides: what is read again afterwards may fail without undoing it. */
export async function claimTask(id: string, optionId?: string): Promise<TaskClaimReward> {
  const { reward } = await SystemApi.claimTask(id, optionId)
  recordsChanged('system', 'subscriptions')
  return reward
}
