import { ignoreNotFound } from '@/core/http/ApiError'
import type { SyncFields, SyncQueueItem } from '@/localdata/db'
import type { ServerRow } from '@/localdata/repositories/mergeServerRow'
import type { SyncedRepository } from '@/localdata/repositories/SyncedRepository'
import type { CallOptions } from '@/services/recordCalls'
import { PushPostponed } from './PushPostponed'

/** A push must reach the server: it never falls back to the copies on this device. */
export const SERVER_ONLY: CallOptions = { serverOnly: true }

export const isChanged = ({ changed }: SyncQueueItem, name: string): boolean => !changed || changed.includes(name)

/** Only the fields that were changed on this device: another device may have changed the others. */
export const pickChanged = <T extends object>(item: SyncQueueItem, fields: T): Partial<T> =>
  Object.fromEntries(Object.entries(fields).filter(([name]) => isChanged(item, name))) as Partial<T>

/** Stores the server's answer to a push on this device. */
export function storePushResponse<Answer extends object, Row extends SyncFields>(
  repository: SyncedRepository<Row>,
  item: SyncQueueItem,
  answer: Answer,
  toRow: (answer: Answer, userId: string) => ServerRow<Row>,
): Promise<void> {
  // An earlier request may already have created the record, and another device may then have deleted it. This device
  // deletes its copy, too.
  if ((answer as { deletedAt?: unknown }).deletedAt) return repository.forget(item.entityId)
  return repository.acceptPushed(item, toRow(answer, String(item.payload.userId)))
}

/** The server id of a record. Throws `PushPostponed` if the record has to be created on the server first. */
export async function requireServerId<Row extends SyncFields>(
  repository: SyncedRepository<Row>,
  { entityId }: SyncQueueItem,
  refusal: string,
): Promise<string> {
  const { serverId, hasCreation } = await repository.getSyncInfo(entityId)
  if (serverId) return serverId
  throw hasCreation ? new PushPostponed(refusal) : new Error(refusal)
}

export async function pushDeletion<Row extends SyncFields>(
  repository: SyncedRepository<Row>,
  item: SyncQueueItem,
  remove: (serverId: string) => Promise<unknown>,
): Promise<void> {
  const { serverId, hasCreation } = await repository.getSyncInfo(item.entityId)
  // The server may have the record although its response to the creation was lost. So the deletion waits until the
  // creation is sent again, which returns the record's server id.
  if (!serverId && hasCreation) throw new PushPostponed('记录尚未同步，删除延后')
  if (serverId) await remove(serverId).catch(ignoreNotFound)
  await repository.forget(item.entityId)
}
