import type { LocalNoteMessage, SyncQueueItem } from '@/localdata/db'
import { noteMessageRepository } from '@/localdata/repositories/noteMessageRepository'
import { MessageApi } from '@/services/MessageApi'
import { pushDeletion, requireServerId, resolveSyncedGoalId, SERVER_ONLY, withGoal } from './pushRecord'

export async function pushNote(item: SyncQueueItem): Promise<void> {
  if (item.action === 'delete')
    return pushDeletion(noteMessageRepository, item, (serverId) => MessageApi.delete(serverId))
  const row = item.payload as unknown as LocalNoteMessage
  const content = row.content ?? ''
  const change = async (serverId: string) => {
    await MessageApi.updateContent(serverId, content, undefined, SERVER_ONLY)
    await noteMessageRepository.acceptPushed({ ...item, entityId: serverId }, serverId, {})
  }
  if (item.action === 'update')
    return change(await requireServerId(noteMessageRepository, item, '随记尚未同步，推送延后'))

  const goalId = await resolveSyncedGoalId(row.goalId)
  const clientId = row.clientId ?? item.entityId
  const body = { content, source: 'daily_note', clientId, timestamp: row.timestamp.toISOString() }
  const created = await withGoal(goalId, (id) =>
    MessageApi.createText({ ...body, ...(id && { goalId: id }) }, { queueOffline: false }),
  )
  await noteMessageRepository.remapLocalId(item.entityId, created.id)
  // An earlier try may have arrived with what the jotting said then.
  if (created.content !== content) await change(created.id)
}
