import type { LocalGoal, LocalKeyResult, SyncQueueItem } from '@/localdata/db'
import { fieldsBy } from '@/localdata/repositories/fieldsBy'
import { GOAL_FIELDS, goalRepository, toLocalGoal, type EditedGoal } from '@/localdata/repositories/goalRepository'
import { pickFields } from '@/localdata/repositories/mergeServerRow'
import { GoalsApi, type GoalInput, type KeyResult } from '@/services/GoalsApi'
import { hasLocalId, mergeKeyResults, replaceLocalIds } from '@/services/mergeKeyResults'
import { storePushResponse, isChanged, pickChanged, pushDeletion, requireServerId, SERVER_ONLY } from './pushRecord'

export async function pushGoal(item: SyncQueueItem<LocalGoal>): Promise<void> {
  if (item.action === 'delete')
    return pushDeletion(goalRepository, item, (serverId) => GoalsApi.delete(serverId, SERVER_ONLY))
  const row = item.payload
  const own = row.keyResults.map(readKeyResult)
  if (item.action === 'create') {
    const fields = pickFields(row, fieldsBy(GOAL_FIELDS, 'written', 'once'))
    const { clientId = item.entityId } = row
    const { reminderEnabled = false } = fields
    const input = { ...fields, reminderEnabled, clientId, keyResults: forServer(own) }
    return storePushResponse(goalRepository, item, await GoalsApi.create(input, SERVER_ONLY), toLocalGoal)
  }
  const serverId = await requireServerId(goalRepository, item, 'Goal not found or not synced')
  const fields = pickFields(row, fieldsBy(GOAL_FIELDS, 'written', 'state'))
  const changes: Partial<GoalInput> = pickChanged(item, { ...fields, completedDate: row.completedDate ?? null })
  let seen: KeyResult[] | undefined
  if (isChanged(item, 'keyResults')) {
    const merged = await mergeWithServer(item, serverId, own)
    changes.keyResults = forServer(merged.keyResults)
    seen = merged.seen
  }
  const answer = await GoalsApi.update(serverId, changes, { ...SERVER_ONLY, seen })
  return storePushResponse(goalRepository, item, answer, toLocalGoal)
}

const readKeyResult = ({ id, serverId, text, completed }: LocalKeyResult, order: number): KeyResult => ({
  id: serverId ?? id,
  text,
  completed,
  order,
})

/** Key results that were created on this device have no server id yet, so they are sent without one. */
const forServer = (keyResults: readonly KeyResult[]): GoalInput['keyResults'] =>
  keyResults.map((each, order) => ({ ...each, id: hasLocalId(each) ? undefined : each.id, order }))

/** Merges the key results with the latest changes of other devices, which would otherwise be overwritten. */
async function mergeWithServer(
  item: SyncQueueItem<LocalGoal>,
  serverId: string,
  after: KeyResult[],
): Promise<{ keyResults: KeyResult[]; seen?: KeyResult[] }> {
  // Reads `keyResultsBefore` from the database, because the one in `item.payload` may be outdated: the response to an
  // earlier change only updates the database.
  const goal: EditedGoal | undefined = await goalRepository.locate(item.entityId)
  if (!goal?.keyResultsBefore) return { keyResults: after }
  const { keyResults: seen } = await GoalsApi.getById(serverId, SERVER_ONLY)
  let now = seen
  let before = goal.keyResultsBefore.map(readKeyResult)
  // The server may or may not have received the lists in `sentBefore`, so these are merged, too. Otherwise a tick that
  // the user has set and removed again would look unchanged, and could stay on the server.
  const steps = (item.sentBefore ?? []).map((sent) => sent.keyResults.map(readKeyResult))
  for (const step of [...steps, after]) {
    now = mergeKeyResults(replaceLocalIds({ before, after: step }, now), now)
    before = step
  }
  return { keyResults: now, seen }
}
