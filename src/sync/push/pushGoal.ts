import type { LocalGoal, SyncQueueItem } from '@/localdata/db'
import { goalRepository, toLocalGoal } from '@/localdata/repositories/goalRepository'
import { GoalsApi, type Goal } from '@/services/GoalsApi'
import { mayBeOutdated, pushDeletion, requireServerId, SERVER_ONLY } from './pushRecord'

export async function pushGoal(item: SyncQueueItem): Promise<void> {
  if (item.action === 'delete')
    return pushDeletion(goalRepository, item, (serverId) => GoalsApi.delete(serverId, SERVER_ONLY))
  const row = item.payload as unknown as LocalGoal
  const { title, description, targetDate, daysLeft, category, color, why, how, what } = row
  const fields = {
    title,
    description,
    targetDate,
    daysLeft,
    category,
    color,
    why,
    how,
    what,
    // One made on this device has no name at the server yet.
    keyResults: row.keyResults.map(({ id, serverId, text, completed }, order) => ({
      ...(!id.startsWith('kr_') && { id: serverId ?? id }),
      text,
      completed,
      order,
    })),
  }
  const standing = { isActive: row.isActive, completedDate: row.completedDate ?? null }

  if (item.action === 'update') {
    const serverId = await requireServerId(goalRepository, item, 'Goal not found or not synced')
    return finish(item, await GoalsApi.update(serverId, { ...fields, ...standing }, SERVER_ONLY))
  }
  const { createdDate, totalDays } = row
  const clientId = row.clientId ?? item.entityId
  const created = await GoalsApi.create(
    { ...fields, createdDate, totalDays, reminderEnabled: false, clientId },
    SERVER_ONLY,
  )
  await goalRepository.remapLocalId(item.entityId, created.id)
  // A goal is born active.
  if (!row.isActive || created.title !== title || mayBeOutdated(item)) {
    const goal = await GoalsApi.update(created.id, { ...fields, ...standing }, SERVER_ONLY)
    await finish({ ...item, entityId: created.id }, goal)
  }
}

function finish(item: SyncQueueItem, goal: Goal): Promise<void> {
  const { keyResults, updatedAt } = toLocalGoal(goal, String(item.payload.userId))
  return goalRepository.acceptPushed(item, goal.id, { keyResults, updatedAt })
}
