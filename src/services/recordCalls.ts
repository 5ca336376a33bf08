/** How records are read and written: the server first, and the copies on this device when it is away. */
import { ApiError, isNotFound } from '@/core/http/ApiError'
import {
  asIncomplete,
  madeOf,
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
import { inTime } from '@/localdata/inTime'
import { askAgainHere, changing } from '@/localdata/queryCache/recordsChanged'
import { removing } from '@/localdata/queryCache/takeOutOfCopies'
import type { ServerRow } from '@/localdata/repositories/mergeServerRow'
import { writeUnconfirmed } from '@/localdata/repositories/RecordQueue'
import type { SyncedRepository } from '@/localdata/repositories/SyncedRepository'

export interface CallOptions {
  /** For pushing: nothing is written here in the server's place, and every failure reaches the caller. */
  serverOnly?: boolean
}

export const offlineError = (text: string): ApiError => new ApiError(text, 0, 'Offline')

/** Gives the row of a local write, or says that there was none to write to. */
export function mustExist<T>(row: T | undefined, text: string): T {
  if (!row) throw offlineError(text)
  return row
}

/** The fields of a request that were given: one left out keeps its value. */
export function pickGiven<T extends object, Field extends keyof T>(body: T, fields: readonly Field[]): Pick<T, Field> {
  return Object.fromEntries(
    fields.filter((field) => body[field] !== undefined).map((field) => [field, body[field]]),
  ) as Pick<T, Field>
}

/** A row without what only this device's bookkeeping needs. */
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
  /** Whether one that the server did not list has to be added. */
  isMissing?: (row: Row) => boolean
}

/** A list of the server, with what still waits here as the user has written it. */
export async function showWaiting<T extends { id: string }, Row extends SyncFields>(
  repository: SyncedRepository<Row>,
  records: T[],
  { show, isListed = () => true, isMissing = isListed }: ListView<T, Row>,
): Promise<T[]> {
  const reading = repository.readWaiting().catch((failure: unknown) => {
    appLogger.warn('[Sync] 读取待同步改动失败（忽略）', { error: String(failure) })
    return []
  })
  const changes = await inTime(reading, { isNeeded: true })
  if (!changes) {
    // An older copy may stand in for this answer, also when nothing waits here.
    void reading.then(() => askAgainHere(repository.namespace))
    return asIncomplete(records)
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

/** Reads the current user's copies. None at all is no answer: the device may just not have seen any. */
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
 * The assistant or another device may have written a record since the last pull. Without a copy it could be seen here,
 * but not be changed once the link is gone.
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
  await inTime(keepCopy(copy, '[Sync] 保存本地副本失败（忽略）'))
  return records
}

interface RecordView<T, Row extends SyncFields> {
  request: (serverId: string) => Promise<T>
  toRow: (record: T, userId: string) => ServerRow<Row>
  show: (row: Row) => T
  refusal: ApiError
}

/** Reads one record by whichever of its ids. An editor that opened an older text would save it over what waits here. */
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
  return withLocalFallback(async () => {
    const records = await readAndCopy(repository, toRow, async () => [await request(ref.id)])
    const shown = await showWaiting(repository, records, { show, isMissing: () => false })
    return madeOf(shown, shown[0] ?? records[0]!)
  }, readCopy)
}

// Writing

/** A record by the id that the server knows or, before its first push, by the one that it has here. */
export async function resolveRecord<Row extends SyncFields>(
  repository: SyncedRepository<Row>,
  id: string,
): Promise<{ id: string; isLocal: boolean }> {
  const ref = await resolveEntityRef({ getById: (each: string) => repository.locate(each) }, id)
  return ref.source === 'local' ? { id: ref.entity.id, isLocal: true } : { id: ref.id, isLocal: false }
}

export interface WriteOptions extends CallOptions {
  /** It is written here, and sent later: the server cannot take it yet, or the page is about to go. */
  isLocal?: boolean
  /** An earlier request may have reached the server without an answer. */
  mayHaveArrived?: boolean
  /** Once it is aborted, the device keeps the write, and no answer is waited for. */
  signal?: AbortSignal
}

type RecordKind = Pick<SyncedRepository<SyncFields>, 'namespace'>

interface Write<Answer, Copy> {
  send: () => Promise<Answer>
  /** Takes over here what the server has done. */
  store: (answer: Answer) => Promise<unknown>
  writeLocal: () => Promise<Copy>
}

/** Writes to the server or, when it is away, to this device. A push tells by itself what it has changed, for all at once. */
export function write<Answer, Copy>(
  { namespace }: RecordKind,
  parts: Write<Answer, Copy>,
  options: WriteOptions = {},
): Promise<Answer | Copy> {
  const writing = writeSomewhere(parts, options)
  return options.serverOnly ? writing : changing(writing, namespace)
}

async function writeSomewhere<Answer, Copy>(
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
    return whileShown(send(), signal)
  }
  const localWrite = () => (wasSent ? writeUnconfirmed(writeLocal) : writeLocal())
  if (isLocal || signal?.aborted) return localWrite()
  const onServerSuccess = (answer: Answer) => inTime(keepCopy(() => store(answer)))
  return writeWithLocalFallback(sendOnce, { localWrite, onServerSuccess })
}

/** So long the server may say nothing; then the device keeps the write, and sends it again later. */
const PATIENCE_MS = 15_000

/** A phone may end a page that it no longer shows, and the request with it: the device then keeps the write at once. */
function whileShown<T>(request: Promise<T>, signal?: AbortSignal): Promise<T> {
  if (typeof document === 'undefined') return request
  return new Promise((resolve, reject) => {
    const giveUp = () => reject(offlineError('还没有保存到服务器'))
    const leave = () => document.hidden && giveUp()
    const timer = setTimeout(giveUp, PATIENCE_MS)
    document.addEventListener('visibilitychange', leave)
    signal?.addEventListener('abort', giveUp)
    void request.then(resolve, reject).then(() => {
      clearTimeout(timer)
      document.removeEventListener('visibilitychange', leave)
    })
  })
}

/** The server has the record: a copy that fails must not make the write look failed, or it would be sent again. */
export async function keepCopy(store: () => Promise<unknown>, warning = '[Sync] 更新本地副本失败（服务器已保存）') {
  try {
    await store()
  } catch (failure) {
    appLogger.warn(warning, { error: String(failure) })
  }
}

interface UserWrite<Answer, Copy> {
  send: () => Promise<Answer>
  /** `askedAt`: a record that was deleted here since must not come back with a late answer. */
  store: (answer: Answer, userId: string, askedAt: number) => Promise<unknown>
  writeLocal: (userId: string) => Promise<Copy>
  /** What is said without a signed-in user. */
  refusal: string
}

/** Writes a record of the user who is signed in now; once that has changed, nothing of it belongs on this device. */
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

/** Writes to a record that exists already, here or at the server. */
export async function changeRecord<Answer, Copy, Row extends SyncFields>(
  repository: SyncedRepository<Row>,
  id: string,
  { send, store, writeLocal, refusal }: RecordChange<Answer, Copy>,
  { serverOnly, isLocal }: WriteOptions = {},
): Promise<Answer | Copy> {
  if (serverOnly) return writeRecord(repository, { send: () => send(id), store, writeLocal, refusal }, { serverOnly })
  const { id: name } = await resolveRecord(repository, id)
  // One after the other: an earlier write that fails late would else undo a later one on this device.
  return runExclusive(`${repository.entityType}:${name}`, async () => {
    const ref = await resolveRecord(repository, id)
    // What waits takes this change in: sent past it, the older one would come later and undo it.
    const isBehindOthers = await inTime(repository.hasQueuedWrite(id))
    return writeRecord(
      repository,
      { send: () => send(ref.id), store, writeLocal, refusal },
      { isLocal: isLocal || ref.isLocal || isBehindOthers },
    )
  })
}

export interface Done {
  message: string
}

/** What another device has deleted before is deleted: the copy here goes too, and it counts as a success. */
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
  pathSegment(id) // Refuses an impossible id before anything is queued under it.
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
    // A local id without a record is one that was deleted before.
    { serverOnly, isLocal: ref.isLocal || isLocalId(ref.id) },
  )
  return serverOnly ? deleting : removing(deleting, repository.namespace, ref.id)
}
