import type { LocalNoteMessage, SyncQueueItem } from '@/localdata/db'
import { noteMessageRepository, toLocalNoteMessage } from '@/localdata/repositories/noteMessageRepository'
import { JottingsApi } from '@/services/JottingsApi'
import { storePushResponse, pushDeletion, requireServerId, SERVER_ONLY } from './pushRecord'
import { resolveSyncedGoalId, withGoal } from './resolveSyncedGoalId'

export async function pushNote(item: SyncQueueItem<LocalNoteMessage>): Promise<void> {
  if (item.action === 'delete')
    return pushDeletion(noteMessageRepository, item, (serverId) => JottingsApi.delete(serverId))
  const row = item.payload
  const content = row.content ?? ''
  if (item.action === 'update') {
    const serverId = await requireServerId(noteMessageRepository, item, '随记尚未同步，推送延后')
    const note = await JottingsApi.updateContent(serverId, content, SERVER_ONLY)
    return storePushResponse(noteMessageRepository, item, note, toLocalNoteMessage)
  }
  const clientId = row.clientId ?? item.entityId
  const body = { content, clientId, timestamp: row.timestamp.toISOString() }
  const note = await withGoal(await resolveSyncedGoalId(row.goalId), (goalId) =>
    JottingsApi.createText({ ...body, ...(goalId && { goalId }) }, { queueOffline: false }),
  )
  return storePushResponse(noteMessageRepository, item, note, toLocalNoteMessage)
}
