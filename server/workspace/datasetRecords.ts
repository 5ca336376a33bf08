/**
 * The user's records in the workspace. They are stored by the id of their dataset, so they stay when another version of
 * the workspace becomes live.
 */
import { ApiError, badRequest, notFound } from '../http/errors.ts'
import type { Fields, Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import type { Dataset, Field } from './types.ts'

export interface DatasetRecord {
  datasetId: string
  /** The id that the device has given the record. It is only unique within the dataset. */
  recordId: string
  revision: number
  values: Fields
}

type Kept = DatasetRecord & Stored

const recordsOf = (world: World) => world.records.table<DatasetRecord>('workspaceRecords')
const keyOf = (userId: string, datasetId: string, recordId: string) => `${userId}/${datasetId}/${recordId}`

export const listRecords = (world: World, userId: string, datasetId?: string): Kept[] =>
  recordsOf(world)
    .all(userId)
    .filter((record) => !datasetId || record.datasetId === datasetId)

/** The time of the recorded event. The user may have created the record later. */
export const happenedAt = ({ values, createdAt }: Kept): string =>
  Number.isNaN(Date.parse(String(values.occurred_at))) ? createdAt : String(values.occurred_at)

export const describeRecord = ({ recordId, revision, updatedAt, values }: Kept) => ({
  id: recordId,
  revision,
  updatedAt,
  values,
})

function findRecord(world: World, userId: string, dataset: Pick<Dataset, 'id'>, recordId: string): Kept {
  const record = recordsOf(world).find(userId, keyOf(userId, dataset.id, recordId))
  if (!record) throw notFound('这条记录')
  return record
}

/**
 * Creates a record. A device that got no response sends the record again with the same id, and then gets the existing
 * one.
 */
export function createRecord(
  world: World,
  userId: string,
  asked: { dataset: Dataset; id: string; values: unknown },
): Kept {
  const { dataset, id, values } = asked
  if (!/^[\w-]{1,100}$/.test(id)) throw badRequest('记录缺少编号')
  const key = keyOf(userId, dataset.id, id)
  const known = recordsOf(world).find(userId, key)
  if (known) return known
  return recordsOf(world).insert(userId, {
    id: key,
    datasetId: dataset.id,
    recordId: id,
    revision: 1,
    values: checkValues(dataset, values),
  })
}

interface Change {
  dataset: Pick<Dataset, 'id'>
  id: string
  revision: unknown
}

export function updateRecord(
  world: World,
  userId: string,
  { dataset, id, revision, values }: Change & { dataset: Dataset; values: unknown },
) {
  const record = findRecord(world, userId, dataset, id)
  checkRevision(record, revision)
  const changed = { ...record.values, ...checkValues(dataset, values) }
  return recordsOf(world).update(record, { values: changed, revision: record.revision + 1 })
}

export function removeRecord(world: World, userId: string, { dataset, id, revision }: Change): void {
  const record = findRecord(world, userId, dataset, id)
  checkRevision(record, revision)
  recordsOf(world).remove(record)
}

function checkRevision(record: Kept, revision: unknown): void {
  if (Number(revision) !== record.revision)
    throw new ApiError(409, '这条记录刚在别处改过，关掉后重新打开再改', 'RECORD_CHANGED')
}

/** Whether a value suits each type of field. An empty text suits every type, so it is not checked here. */
const isValid: Record<Field['type'], (value: unknown) => boolean> = {
  text: (value) => typeof value === 'string' && value.length <= 4000,
  number: (value) => Number.isFinite(value),
  boolean: (value) => typeof value === 'boolean',
  date: (value) => typeof value === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(value),
  datetime: (value) => typeof value === 'string' && !Number.isNaN(Date.parse(value)),
  // Any text is accepted. Otherwise a record with an option that the field no longer has couldn't be saved.
  status: (value) => typeof value === 'string' && value.length <= 100,
}

function checkValues({ fields }: Dataset, values: unknown): Fields {
  if (typeof values !== 'object' || values === null) throw badRequest('记录内容格式不正确')
  const known = fields.filter(({ id }) => id in values)
  return Object.fromEntries(
    known.map(({ id, type, label }) => {
      const value = (values as Fields)[id]
      if (value !== '' && value !== null && !isValid[type](value))
        throw badRequest(`「${label}」的内容不对，改一下再保存`)
      return [id, value]
    }),
  )
}
