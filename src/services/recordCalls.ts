/** Reads and writes records on the server or, if it can't be reached, in this device's database. */
import { ApiError, isNotFound } from '@/core/http/ApiError'
import {
  markIncomplete,
  copyResultFlags,
  resolveEntityRef,
  withLocalFallback,
  writeWithLocalFallback,
} from '@/core/http/localFallback'
import { pathSegment } from '@/core/http/pathSegment'
import { appLogger } from '@/core/log/appLogger'
import { isLocalId } from '@/core/storage/localIds'
import { runExclusive } from '@/core/storage/runExclusive'
import { getCurrentUserId } from '@/localdata/currentUser'
import type { SyncFields } from '@/localdata/db'
import { refreshThisTab, refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { refreshAfterDelete } from '@/localdata/queryCache/removeFromCache'
import type { ServerRow } from '@/localdata/repositories/mergeServerRow'
import { writeUnconfirmed } from '@/localdata/repositories/RecordQueue'
import type { SyncedRepository } from '@/localdata/repositories/SyncedRepository'
import { withDatabaseTimeout } from '@/localdata/withDatabaseTimeout'

export interface CallOptions {
  /**
   * For the sync, when it sends queued changes. If the request fails, the error is thrown. Otherwise the change would
   * be queued a second time.
   */
  serverOnly?: boolean
}

export const offlineError = (text: string): ApiError => new ApiError(text, 0, 'Offline')

/** Throws an error with `text` if this device doesn't have the record. */
export function mustExist<T>(row: T | undefined, text: string): T {
  if (!row) throw offlineError(text)
  return row
}

/** Returns those of `fields` that `body` contains. The others are left out, so that the record keeps their values. */
export function pickGiven<T extends object, Field extends keyof T>(body: T, fields: readonly Field[]): Pick<T, Field> {
  return Object.fromEntries(
    fields.filter((field) => body[field] !== undefined).map((field) => [field, body[field]]),
  ) as Pick<T, Field>
}

/** A row without the fields that only the sync needs. */
export function withoutSyncFields<Row extends SyncFields>(row: Row) {
  const { serverId: _id, syncStatus: _status, version: _version, ...record } = row
  const { serverTime: _serverTime, held: _held, storedAt: _storedAt, ...shown } = record
  return shown
}

// Reading

interface ListView<T, Row> {
  show: (row: Row) => T
  /** Whether a record belongs to the list. */
  isListed?: (row: Row) => boolean
  /** Whether an unsent record has to be added if the server's list doesn't contain it. */
  isMissing?: (row: Row) => boolean
}

/** Applies this device's unsent changes to a list of the server. */
export async function applyPendingChanges<T extends { id: string }, Row extends SyncFields>(
  repository: SyncedRepository<Row>,
  records: T[],
  { show, isListed = () => true, isMissing = isListed }: ListView<T, Row>,
): Promise<T[]> {
  const reading = repository.readWaiting().catch((failure: unknown) => {
    appLogger.warn('[Sync] 读取待同步改动失败（忽略）', { error: String(failure) })
    return []
  })
  const changes = await withDatabaseTimeout(reading, { isNeeded: true })
  if (!changes) {
    // The database is too slow, so the unsent changes are missing in the result. When the database has answered, the
    // screens load the records again.
    void reading.then(() => refreshThisTab(repository.namespace))
    return markIncomplete(records)
  }
  if (!changes.length) return records
  const waiting = new Map(changes.map((each) => [each.row.serverId ?? each.row.id, each]))
  const listed = records.flatMap((record) => {
    const own = waiting.get(record.id)
    if (!own) return [record]
    waiting.delete(record.id)
    if (!isListed(own.row)) return []
    const shown = Object.entries(show(own.row)).filter(([name]) => own.fields === 'all' || own.fields.has(name))
    return [{ ...record, ...(Object.fromEntries(shown) as Partial<T>), id: record.id }]
  })
  const missing = [...waiting.values()].filter(({ row }) => isListed(row) && isMissing(row))
  return [...missing.map(({ row }) => show(row)), ...listed]
}

/**
 * Applies this device's unsent changes to one record of the server. Returns `undefined` if the record was deleted on
 * this device.
 */
export async function withUnsentChanges<T extends { id: string }, Row extends SyncFields>(
  repository: SyncedRepository<Row>,
  record: T,
  show: (row: Row) => object,
): Promise<T | undefined> {
  const living = await repository.readServer(async () => [record])
  const view = { show: (row: Row) => show(row) as T, isMissing: () => false }
  return (await applyPendingChanges(repository, living, view))[0]
}

/**
 * Reads the current user's local copies. Returns `undefined` if there are neither copies nor unsent deletions, because
 * this device has then probably never loaded the records.
 */
export async function listCopies<T, Row extends SyncFields>(
  repository: SyncedRepository<Row>,
  read: (userId: string) => Promise<Row[]>,
  show: (row: Row) => T,
): Promise<T[] | undefined> {
  const userId = getCurrentUserId()
  if (!userId) return undefined
  const rows = await read(userId)
  return rows.length || (await repository.hasDeleted()) ? rows.map(show) : undefined
}

/**
 * Reads records from the server and stores copies of them on this device. Some of them may have been created after the
 * last sync, by the assistant or another device. Without a copy, the user couldn't change them offline.
 */
export async function readAndCopy<T, Row extends SyncFields>(
  repository: SyncedRepository<Row>,
  toRow: (record: T, userId: string) => ServerRow<Row>,
  ask: () => Promise<T[]>,
): Promise<T[]> {
  const userId = getCurrentUserId()
  const askedAt = Date.now()
  const records = await ask()
  const copy = async () => {
    if (!userId || getCurrentUserId() !== userId) return
    const rows = records.map((record) => toRow(record, userId))
    await repository.importFromServer(rows, askedAt)
  }
  await withDatabaseTimeout(keepCopy(copy, '[Sync] 保存本地副本失败（忽略）'))
  return records
}

interface RecordView<T, Row extends SyncFields> {
  request: (serverId: string) => Promise<T>
  toRow: (record: T, userId: string) => ServerRow<Row>
  show: (row: Row) => T
  refusal: ApiError
}

/**
 * Reads one record by its local or its server id, with this device's unsent changes. Without them, an editor would open
 * an older text and overwrite the changes with it.
 */
export async function readRecord<T extends { id: string }, Row extends SyncFields>(
  repository: SyncedRepository<Row>,
  id: string,
  { request, toRow, show, refusal }: RecordView<T, Row>,
): Promise<T> {
  const ref = await resolveRecord(repository, id)
  const readCopy = async () => {
    const row = await repository.find(id)
    return row && row.userId === getCurrentUserId() ? show(row) : undefined
  }
  if (ref.isLocal) {
    const copy = await readCopy()
    if (copy) return copy
    throw refusal
  }
  const readServer = async () => {
    const records = await readAndCopy(repository, toRow, async () => [await request(ref.id)])
    const shown = await applyPendingChanges(repository, records, { show, isMissing: () => false })
    return copyResultFlags(shown, shown[0] ?? records[0]!)
  }
  const isOutdated = async (record: T) => {
    const row = await withDatabaseTimeout(repository.find(id))
    return !!row?.serverTime && row.serverTime > toRow(record, row.userId).updatedAt.getTime()
  }
  return withLocalFallback(async () => {
    const record = await readServer()
    // If the sync has sent a change during this request, the response may still contain the old text. So the record is
    // read again.
    return (await isOutdated(record)) ? readServer() : record
  }, readCopy)
}

// Writing

/** The server id of a record or, if the server doesn't have the record yet, its local id. */
export async function resolveRecord<Row extends SyncFields>(
  repository: SyncedRepository<Row>,
  id: string,
): Promise<{ id: string; isLocal: boolean }> {
  const ref = await resolveEntityRef({ getById: (each: string) => repository.locate(each) }, id)
  return ref.source === 'local' ? { id: ref.entity.id, isLocal: true } : { id: ref.id, isLocal: false }
}

export interface WriteOptions extends CallOptions {
  /** Stores the change only on this device for now: the server can't accept it yet, or the page is closing. */
  isLocal?: boolean
  /** An earlier request may have reached the server although its response was lost. */
  mayHaveArrived?: boolean
  /** When aborted, the write is stored on this device without waiting for the response. */
  signal?: AbortSignal
}

type RecordKind = Pick<SyncedRepository<SyncFields>, 'namespace'>

interface Write<Answer, Copy> {
  send: () => Promise<Answer>
  /** Applies the server's answer to this device's copy. */
  store: (answer: Answer) => Promise<unknown>
  writeLocal: () => Promise<Copy>
}

/**
 * Writes to the server or, if it can't be reached, to this device. With `serverOnly`, lists are not refreshed here,
 * because the sync does so once for all records.
 */
export function write<Answer, Copy>(
  { namespace }: RecordKind,
  parts: Write<Answer, Copy>,
  options: WriteOptions = {},
): Promise<Answer | Copy> {
  const writing = writeWithFallback(parts, options)
  return options.serverOnly ? writing : refreshAfter(writing, namespace)
}

async function writeWithFallback<Answer, Copy>(
  { send, store, writeLocal }: Write<Answer, Copy>,
  { serverOnly, isLocal, mayHaveArrived = false, signal }: WriteOptions,
): Promise<Answer | Copy> {
  if (serverOnly) {
    const answer = await send()
    await keepCopy(() => store(answer))
    return answer
  }
  let wasSent = mayHaveArrived
  const sendOnce = () => {
    wasSent = true
    return rejectWhenHidden(send(), signal)
  }
  const localWrite = () => (wasSent ? writeUnconfirmed(writeLocal) : writeLocal())
  if (isLocal || signal?.aborted) return localWrite()
  const onServerSuccess = (answer: Answer) => withDatabaseTimeout(keepCopy(() => store(answer)))
  return writeWithLocalFallback(sendOnce, { localWrite, onServerSuccess })
}

/** Without a response after this time, the write is stored on this device and sent again later. */
const RESPONSE_TIMEOUT_MS = 15_000

/**
 * Rejects as soon as the page is hidden, so that the write is stored on this device at once: a phone may close a hidden
 * page, and its requests with it.
 */
function rejectWhenHidden<T>(request: Promise<T>, signal?: AbortSignal): Promise<T> {
  if (typeof document === 'undefined') return request
  return new Promise((resolve, reject) => {
    const giveUp = () => reject(offlineError('还没有保存到服务器'))
    const leave = () => document.hidden && giveUp()
    const timer = setTimeout(giveUp, RESPONSE_TIMEOUT_MS)
    document.addEventListener('visibilitychange', leave)
    signal?.addEventListener('abort', giveUp)
    void request.then(resolve, reject).then(() => {
      clearTimeout(timer)
      document.removeEventListener('visibilitychange', leave)
    })
  })
}

/** Ignores a failure to store the local copy. Otherwise a write that the server has accepted would be sent again. */
export async function keepCopy(store: () => Promise<unknown>, warning = '[Sync] 更新本地副本失败（服务器已保存）') {
  try {
    await store()
  } catch (failure) {
    appLogger.warn(warning, { error: String(failure) })
  }
}

interface UserWrite<Answer, Copy> {
  send: () => Promise<Answer>
  /** `askedAt` is the time of the request: a late answer must not bring back a record that was deleted meanwhile. */
  store: (answer: Answer, userId: string, askedAt: number) => Promise<unknown>
  writeLocal: (userId: string) => Promise<Copy>
  /** The error message if no user is signed in. */
  refusal: string
}

/** Writes a record of the current user. After a sign-out during the request, nothing is stored on this device. */
export function writeRecord<Answer, Copy>(
  kind: RecordKind,
  { send, store, writeLocal, refusal }: UserWrite<Answer, Copy>,
  options?: WriteOptions,
): Promise<Answer | Copy> {
  const userId = getCurrentUserId()
  const askedAt = Date.now()
  const isStillSignedIn = () => !!userId && getCurrentUserId() === userId
  return write(
    kind,
    {
      send,
      store: async (answer) => isStillSignedIn() && store(answer, userId!, askedAt),
      async writeLocal() {
        if (!isStillSignedIn()) throw offlineError(refusal)
        return writeLocal(userId!)
      },
    },
    options,
  )
}

interface RecordChange<Answer, Copy> extends Omit<UserWrite<Answer, Copy>, 'send'> {
  send: (serverId: string) => Promise<Answer>
}

/** Changes a record that already exists, on this device or on the server. */
export async function changeRecord<Answer, Copy, Row extends SyncFields>(
  repository: SyncedRepository<Row>,
  id: string,
  { send, store, writeLocal, refusal }: RecordChange<Answer, Copy>,
  { serverOnly, isLocal }: WriteOptions = {},
): Promise<Answer | Copy> {
  if (serverOnly) return writeRecord(repository, { send: () => send(id), store, writeLocal, refusal }, { serverOnly })
  const { id: name } = await resolveRecord(repository, id)
  // Changes of one record run one after the other. Otherwise an earlier change that gets no response would be queued,
  // sent again after a later change, and undo it.
  return runExclusive(`${repository.entityType}:${name}`, async () => {
    const ref = await resolveRecord(repository, id)
    // If an earlier change of the record is still queued, this one is queued too. Sent directly, it would later be
    // undone by the earlier one.
    const hasQueuedChange = await withDatabaseTimeout(repository.hasQueuedWrite(id))
    return writeRecord(
      repository,
      { send: () => send(ref.id), store, writeLocal, refusal },
      { isLocal: isLocal || ref.isLocal || hasQueuedChange },
    )
  })
}

export interface Done {
  message: string
}

/** A 404 for a record that this device still has counts as success: another device has already deleted it. */
async function sendDeletion<Row extends SyncFields>(
  repository: SyncedRepository<Row>,
  id: string,
  send: () => Promise<Done>,
): Promise<Done> {
  try {
    return await send()
  } catch (failure) {
    if (isNotFound(failure) && (await repository.locate(id))) return { message: 'ok' }
    throw failure
  }
}

export async function deleteRecord<Row extends SyncFields>(
  repository: SyncedRepository<Row>,
  id: string,
  send: (serverId: string) => Promise<Done>,
  { serverOnly }: CallOptions = {},
): Promise<Done> {
  pathSegment(id) // Throws for an invalid id, before anything is queued for it.
  const ref = serverOnly ? { id, isLocal: false } : await resolveRecord(repository, id)
  const deleting = write(
    repository,
    {
      send: () => sendDeletion(repository, id, () => send(ref.id)),
      store: () => repository.forget(id),
      async writeLocal() {
        await repository.delete(id)
        return { message: 'ok' }
      },
    },
    // The id of a record that this device has already deleted may still be a local one. The server doesn't know local
    // ids, so no request is sent.
    { serverOnly, isLocal: ref.isLocal || isLocalId(ref.id) },
  )
  return serverOnly ? deleting : refreshAfterDelete(deleting, repository.namespace, ref.id)
}
