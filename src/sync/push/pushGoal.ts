import type { LocalGoal, SyncQueueItem } from '@/localdata/db'
import { goalRepository, toLocalGoal } from '@/localdata/repositories/goalRepository'
import { GoalsApi } from '@/services/GoalsApi'
import { acceptAnswer, pickChanged, pushDeletion, requireServerId, SERVER_ONLY } from './pushRecord'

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
  if (item.action === 'create') {
    const { createdDate, totalDays, clientId = item.entityId } = row
    const born = { ...fields, createdDate, totalDays, reminderEnabled: false, clientId }
    return acceptAnswer(goalRepository, item, await GoalsApi.create(born, SERVER_ONLY), toLocalGoal)
  }
  const serverId = await requireServerId(goalRepository, item, 'Goal not found or not synced')
  const standing = { isActive: row.isActive, completedDate: row.completedDate ?? null }
  const goal = await GoalsApi.update(serverId, pickChanged(item, { ...fields, ...standing }), SERVER_ONLY)
  return acceptAnswer(goalRepository, item, goal, toLocalGoal)
}
