import { ApiError } from '@/core/http/ApiError'
import { db, type SyncFields, type SyncQueueItem } from '@/localdata/db'
import { goalRepository } from '@/localdata/repositories/goalRepository'
import type { LocalRepository } from '@/localdata/repositories/LocalRepository'
import { mayHaveArrived } from '@/localdata/repositories/RecordQueue'
import type { CallOptions } from '@/services/recordCalls'
import { PushPostponed } from './PushPostponed'

/** A push speaks to the server alone: no copy on this device may answer for it. */
export const SERVER_ONLY: CallOptions = { serverOnly: true }

/** A record that exists at the server, by the server's own id. */
export async function requireServerId<Row extends SyncFields>(
  repository: LocalRepository<Row>,
  { entityId }: SyncQueueItem,
  refusal: string,
): Promise<string> {
  const serverId = await repository.getServerId(entityId)
  if (serverId) return serverId
  if (await hasLiveCreate(repository.entityType, entityId)) throw new PushPostponed(refusal)
  throw new Error(refusal)
}

/** An earlier try of a create may have arrived, with what the record said before it was edited. */
export const mayBeOutdated = (item: SyncQueueItem): boolean => mayHaveArrived(item) && Number(item.payload.version) > 1

export async function pushDeletion<Row extends SyncFields>(
  repository: LocalRepository<Row>,
  item: SyncQueueItem,
  remove: (serverId: string) => Promise<unknown>,
): Promise<void> {
  const serverId = await repository.getServerId(item.entityId)
  // Its create may have arrived without our hearing of it. Sent once more, it says under which id.
  if (!serverId && (await hasLiveCreate(repository.entityType, item.entityId)))
    throw new PushPostponed('记录尚未同步，删除延后')
  try {
    if (serverId) await remove(serverId)
  } catch (failure) {
    if (!isGone(failure)) throw failure
  }
  await repository.forget(item.entityId)
}

async function hasLiveCreate(entityType: string, entityId: string): Promise<boolean> {
  const isCreate = (item: SyncQueueItem) => item.entityType === entityType && item.action === 'create' && !item.dead
  return (await db.syncQueue.where('entityId').equals(entityId).and(isCreate).count()) > 0
}

/** The server's id of a goal that a record names; nothing when that goal is gone. */
export async function resolveSyncedGoalId(goalId: string | null | undefined): Promise<string | undefined> {
  if (!goalId) return undefined
  const serverId = await goalRepository.getServerId(goalId)
  if (!serverId && (await hasLiveCreate('goal', goalId))) throw new PushPostponed('关联目标尚未同步，推送延后')
  return serverId
}

/** Writes a record under its goal. When the goal was deleted elsewhere, what the user wrote stands on its own. */
export async function withGoal<T>(goalId: string | undefined, send: (goalId?: string) => Promise<T>): Promise<T> {
  try {
    return await send(goalId)
  } catch (failure) {
    if (goalId && isGone(failure)) return send()
    throw failure
  }
}

/** The server has no such record. */
export const isGone = (failure: unknown): boolean => failure instanceof ApiError && failure.status === 404
