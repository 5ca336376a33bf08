import type { LocalTodo, SyncQueueItem } from '@/localdata/db'
import { fillTodo, todoRepository, toLocalTodo } from '@/localdata/repositories/todoRepository'
import { TodosApi } from '@/services/TodosApi'
import { storePushResponse, pickChanged, pushDeletion, requireServerId, SERVER_ONLY } from './pushRecord'
import { resolveSyncedGoalId, withGoal } from './resolveSyncedGoalId'

export async function pushTodo(item: SyncQueueItem<LocalTodo>): Promise<void> {
  if (item.action === 'delete')
    return pushDeletion(todoRepository, item, (serverId) => TodosApi.delete(null, serverId, SERVER_ONLY))
  const { goalId: namedGoal, ...fields } = fillTodo(item.payload)
  const goalId = await resolveSyncedGoalId(namedGoal)
  if (item.action === 'create') {
    const clientId = item.payload.clientId ?? item.entityId
    const todo = await withGoal(goalId, (id) => TodosApi.create(id, { ...fields, clientId }, SERVER_ONLY))
    return storePushResponse(todoRepository, item, todo, toLocalTodo)
  }
  const serverId = await requireServerId(todoRepository, item, '待办尚未同步，推送延后')
  const todo = await withGoal(goalId, (id) =>
    TodosApi.update(id, serverId, pickChanged(item, { ...fields, goalId: id ?? null }), SERVER_ONLY),
  )
  return storePushResponse(todoRepository, item, todo, toLocalTodo)
}
