import type { LocalTodo, SyncQueueItem } from '@/localdata/db'
import { todoRepository, toLocalTodo } from '@/localdata/repositories/todoRepository'
import { TodosApi } from '@/services/TodosApi'
import { acceptAnswer, pickChanged, pushDeletion, requireServerId, SERVER_ONLY } from './pushRecord'
import { resolveSyncedGoalId, withGoal } from './resolveSyncedGoalId'

export async function pushTodo(item: SyncQueueItem): Promise<void> {
  if (item.action === 'delete')
    return pushDeletion(todoRepository, item, (serverId) => TodosApi.delete(null, serverId, SERVER_ONLY))
  const row = item.payload as unknown as LocalTodo
  const goalId = await resolveSyncedGoalId(row.goalId)
  const fields = {
    title: row.title,
    date: row.date,
    order: row.order,
    completed: row.completed,
    time: row.time ?? null,
    endTime: row.endTime ?? null,
    keyResultId: row.keyResultId ?? null,
    estimatedSeconds: row.estimatedSeconds ?? null,
    pomodoroMode: row.pomodoroMode ?? null,
    focusMode: row.focusMode ?? null,
    pomodoroCount: row.pomodoroCount ?? null,
    pomodoroFocusMinutes: row.pomodoroFocusMinutes ?? null,
    pomodoroBreakMinutes: row.pomodoroBreakMinutes ?? null,
    ringtoneId: row.ringtoneId ?? null,
    ringtoneEnabled: row.ringtoneEnabled ?? null,
    vibrationEnabled: row.vibrationEnabled ?? null,
    type: row.type,
    workoutPlanId: row.workoutPlanId,
  }
  if (item.action === 'create') {
    const clientId = row.clientId ?? item.entityId
    const todo = await withGoal(goalId, (id) => TodosApi.create(id, { ...fields, clientId }, SERVER_ONLY))
    return acceptAnswer(todoRepository, item, todo, toLocalTodo)
  }
  const serverId = await requireServerId(todoRepository, item, '待办尚未同步，推送延后')
  const todo = await withGoal(goalId, (id) =>
    TodosApi.update(id, serverId, pickChanged(item, { ...fields, goalId: id ?? null }), SERVER_ONLY),
  )
  return acceptAnswer(todoRepository, item, todo, toLocalTodo)
}
