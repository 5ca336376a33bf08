import { unlessGone } from '@/core/http/ApiError'
import type { SyncFields, SyncQueueItem } from '@/localdata/db'
import type { ServerRow } from '@/localdata/repositories/mergeServerRow'
import type { SyncedRepository } from '@/localdata/repositories/SyncedRepository'
import type { CallOptions } from '@/services/recordCalls'
import { PushPostponed } from './PushPostponed'

/** A push speaks to the server alone: no copy on this device may answer for it. */
export const SERVER_ONLY: CallOptions = { serverOnly: true }

export const isChanged = ({ changed }: SyncQueueItem, name: string): boolean => !changed || changed.includes(name)

/** Only what was changed here: the rest may have been changed elsewhere. */
export const pickChanged = <T extends object>(item: SyncQueueItem, fields: T): Partial<T> =>
  Object.fromEntries(Object.entries(fields).filter(([name]) => isChanged(item, name))) as Partial<T>

/** Takes over what the server answers to a write. */
export function acceptAnswer<Answer extends object, Row extends SyncFields>(
  repository: SyncedRepository<Row>,
  item: SyncQueueItem,
  answer: Answer,
  toRow: (answer: Answer, userId: string) => ServerRow<Row>,
): Promise<void> {
  // Its first sending had arrived, and another device has deleted it since.
  if ((answer as { deletedAt?: unknown }).deletedAt) return repository.forget(item.entityId)
  return repository.acceptPushed(item, toRow(answer, String(item.payload.userId)))
}

/** A record that exists at the server, by the server's own id. */
export async function requireServerId<Row extends SyncFields>(
  repository: SyncedRepository<Row>,
  { entityId }: SyncQueueItem,
  refusal: string,
): Promise<string> {
  const { serverId, hasCreation } = await repository.getStanding(entityId)
  if (serverId) return serverId
  throw hasCreation ? new PushPostponed(refusal) : new Error(refusal)
}

export async function pushDeletion<Row extends SyncFields>(
  repository: SyncedRepository<Row>,
  item: SyncQueueItem,
  remove: (serverId: string) => Promise<unknown>,
): Promise<void> {
  const { serverId, hasCreation } = await repository.getStanding(item.entityId)
  // Its create may have arrived without our hearing of it. Sent once more, it says under which id.
  if (!serverId && hasCreation) throw new PushPostponed('记录尚未同步，删除延后')
  if (serverId) await remove(serverId).catch(unlessGone)
  await repository.forget(item.entityId)
}
