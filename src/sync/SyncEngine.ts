import Dexie from 'dexie'
import { apiClient } from '@/core/http/apiClient'
import { ApiError, isNotFound } from '@/core/http/ApiError'
import { classifyError, type ErrorClass } from '@/core/http/classifyError'
import { getStoredToken } from '@/core/http/httpCore'
import { networkService } from '@/core/link/networkService'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
import { runExclusive } from '@/core/storage/runExclusive'
import { isOfCurrentUser, updatePendingCount } from '@/localdata/countPending'
import { getCurrentUserId } from '@/localdata/currentUser'
import { db, type SyncQueueItem } from '@/localdata/db'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { diaryRepository } from '@/localdata/repositories/diaryRepository'
import { goalRepository } from '@/localdata/repositories/goalRepository'
import { noteMessageRepository } from '@/localdata/repositories/noteMessageRepository'
import { RESET_RETRIES } from '@/localdata/repositories/RecordQueue'
import { todoRepository } from '@/localdata/repositories/todoRepository'
import { useSyncStatusStore } from '@/localdata/syncStatusStore'
import { claimItem } from './claimItem'
import { pullFromServer } from './pull/pullFromServer'
import { pushDiary } from './push/pushDiary'
import { pushGoal } from './push/pushGoal'
import { pushNote } from './push/pushNote'
import { PushPostponed } from './push/PushPostponed'
import { pushTag, tagRepository } from './push/pushTag'
import { pushTodo } from './push/pushTodo'

interface RecordKind {
  push(item: SyncQueueItem): Promise<void>
  repository: { forget: (id: string) => Promise<void>; namespace: string }
}

const KINDS: Partial<Record<string, RecordKind>> = {
  diary: { push: pushDiary, repository: diaryRepository },
  goal: { push: pushGoal, repository: goalRepository },
  tag: { push: pushTag, repository: tagRepository },
  todo: { push: pushTodo, repository: todoRepository },
  noteMessage: { push: pushNote, repository: noteMessageRepository },
}

/** Among changes with the same priority, the records that others refer to are sent first. */
const SYNC_ENTITY_ORDER = [
  'file',
  'diary',
  'goal',
  'tag',
  'dailyNote',
  'dailyDiary',
  'keyResult',
  'todo',
  'noteMessage',
]

export const SYNC_RETRY_DELAYS_MS = [1_000, 3_000, 10_000, 30_000]

/** The longest pause between two passes through the queue while there are unsent changes. */
const NEXT_PASS_MS = 60_000

/**
 * The number of pauses that are shorter than `NEXT_PASS_MS`. The first one takes about four seconds, because most
 * connections are soon back. Each further pause is twice as long.
 */
const SHORTER_PAUSES = 4

/** A pull may transfer megabytes, so the pause before the next try doubles after each failure, up to about an hour. */
const MAX_DOUBLINGS = 6

const LISTED_TYPES = ['diary', 'goal', 'tag', 'dailyNote', 'dailyDiary', 'keyResult', 'todo', 'noteMessage']

interface EngineTimes {
  wait: (ms: number) => Promise<unknown>
  nextPassMs: number
}

const sleep = (ms: number): Promise<unknown> => new Promise((resolve) => setTimeout(resolve, ms))

export interface QueueSummary {
  total: number
  dead: number
  byType: Record<string, number>
}

const entityRank = ({ entityType }: SyncQueueItem): number => SYNC_ENTITY_ORDER.indexOf(entityType) + 1 || 99

/** Items that failed in an earlier pass come after the others, because they may never succeed. */
const inPushOrder = (one: SyncQueueItem, other: SyncQueueItem): number =>
  (one.failedAt ?? 0) - (other.failedAt ?? 0) ||
  other.priority - one.priority ||
  entityRank(one) - entityRank(other) ||
  one.timestamp - other.timestamp

const isDead = ({ dead }: SyncQueueItem): boolean => dead === true
const isLive = (item: SyncQueueItem): boolean => !isDead(item)

/** The queued changes of the current user. Changes of other users wait until those users sign in again. */
const ownItems = (isWanted: (item: SyncQueueItem) => boolean) =>
  db.syncQueue.filter((item) => isWanted(item) && isOfCurrentUser(item))

/** After this many server errors in one pass, the other items wait for the next pass. */
const MAX_SERVER_ERRORS = 3

/** Pushes this device's changes to the server, and pulls the server's records. */
export class SyncEngineService {
  private initialized = false
  private pass: Promise<void> | undefined
  private nextPass: ReturnType<typeof setTimeout> | undefined
  /** Number of scheduled passes since the queue was last empty. */
  private passesPlanned = 0
  private forgetNextPull: () => void = () => undefined
  /**
   * The kinds of records that this pass has sent, such as "todos". Open lists still show the old ids and times of these
   * records, and are refreshed after the pass.
   */
  private readonly sent = new Set<string>()
  private readonly wait: (ms: number) => Promise<unknown>
  private readonly nextPassMs: number

  constructor({ wait = sleep, nextPassMs = NEXT_PASS_MS }: Partial<EngineTimes> = {}) {
    this.wait = wait
    this.nextPassMs = nextPassMs
  }

  initialize = async (): Promise<void> => {
    if (this.initialized) return
    this.initialized = true
    await networkService.initialize()
    const { setOnline } = useSyncStatusStore.getState()
    networkService.addListener(({ connected }) => {
      setOnline(connected)
      if (connected) void this.sync()
    })
    setOnline(networkService.getStatus())
    // Some changes are queued while online, such as a diary with new photos. Without a scheduled pass, they might wait
    // until the next start of the app.
    useSyncStatusStore.subscribe(({ pendingCount }) => {
      if (pendingCount) this.scheduleNextPass()
      else this.passesPlanned = 0
    })
    void this.sync()
  }

  /** Sends the queue in one pass. If a pass is already running, returns that one. */
  sync = (): Promise<void> => {
    if (!networkService.getStatus()) return Promise.resolve()
    // Only one tab at a time runs a pass. If that tab is closed, a waiting one takes over.
    this.pass ??= runExclusive('sync', () => this.runPass()).finally(() => {
      this.pass = undefined
    })
    return this.pass
  }

  /** Resets items that are still marked as being sent, because the app was closed while it sent them. */
  recoverInterruptedItems = async (): Promise<number> => {
    // All requests can be repeated safely: creations have a client id, and updates contain only the changed fields.
    const count = await db.syncQueue
      .filter((item) => isLive(item) && item.sendingAt !== undefined)
      .modify({ sendingAt: undefined, lastError: '上次同步中断' })
    if (count) appLogger.warn('[Sync] 恢复中断的同步项', { count })
    return count
  }

  getSortedQueue = async (): Promise<SyncQueueItem[]> => (await ownItems(isLive).toArray()).sort(inPushOrder)

  private async runPass(): Promise<void> {
    const status = useSyncStatusStore.getState()
    status.setSyncState('syncing')
    try {
      await this.recoverInterruptedItems()
      await this.pushAll()
      await updatePendingCount()
      status.setLastSyncTime(Date.now())
      status.setSyncState('idle')
    } catch (failure) {
      status.setError((failure as Error).message || 'Sync failed')
    } finally {
      status.setSyncProgress(null)
      // Lists are refreshed once for the whole pass: a refresh after each record would delay sending the others.
      this.sent.forEach((namespace) => recordsChanged(namespace))
      this.sent.clear()
    }
  }

  private scheduleNextPass(): void {
    if (this.nextPass) return
    const halvings = Math.max(0, SHORTER_PAUSES - this.passesPlanned++)
    this.nextPass = setTimeout(
      () => {
        this.nextPass = undefined
        if (networkStatusMonitor.get().state === 'degraded') this.scheduleNextPass()
        else void this.sync()
      },
      this.nextPassMs / 2 ** halvings,
    )
  }

  /**
   * Tries to send each item. An item that has to wait for another record is tried again after others have been sent.
   */
  private async pushAll(): Promise<void> {
    const { setSyncProgress } = useSyncStatusStore.getState()
    const userId = getCurrentUserId()
    const tried = new Set<number>()
    let serverErrors = 0
    for (let triedBefore = -1; tried.size > triedBefore;) {
      triedBefore = tried.size
      const waiting = (await this.getSortedQueue()).filter(({ id }) => !tried.has(id))
      for (const [at, { id, entityType, action }] of waiting.entries()) {
        // A pass with failures may take so long that another user signs in meanwhile, perhaps in another tab. The pass
        // then ends.
        if (!networkService.getStatus() || getCurrentUserId() !== userId) return
        apiClient.getToken() // Adopts a new token that another tab may have stored.
        setSyncProgress({ current: at + 1, total: waiting.length, currentItem: `${entityType}:${action}` })
        const outcome = await this.pushOne(id)
        if (outcome !== 'postponed') tried.add(id)
        if (outcome === 'server-error') serverErrors += 1
        if (outcome === 'stop' || serverErrors === MAX_SERVER_ERRORS) return
      }
    }
  }

  private async pushOne(id: number): Promise<Outcome> {
    const item = await claimItem(id)
    // While this item was waiting, it was merged into another one, or discarded.
    if (!item) return 'postponed'
    try {
      await this.syncItem(item)
      await db.syncQueue.delete(id)
      return 'done'
    } catch (failure) {
      const lastError = (failure as Error | undefined)?.message || 'Unknown error'
      const { mayHaveArrived } = item
      if (failure instanceof PushPostponed) {
        await db.syncQueue.update(id, { sendingAt: undefined, mayHaveArrived })
        return 'postponed'
      }
      const kind = classifyError(failure, getStoredToken())
      if (RETRYABLE_ERRORS.includes(kind) || failure instanceof Dexie.DexieError) {
        // The connection, the server, the session or full storage is to blame. So this failure isn't counted in
        // `retryCount`, and the change is never given up because of it.
        await db.syncQueue.update(id, { sendingAt: undefined, failedAt: Date.now(), lastError })
        const mayContinue = CONNECTION_ERRORS.includes(kind) && !isRateLimited(failure)
        return mayContinue && (await networkStatusMonitor.probe({ force: true })) ? 'server-error' : 'stop'
      }
      // An `ApiError` means that the server has refused the change. After any other error, the server may have applied
      // it.
      const isUnclear = !(failure instanceof ApiError) || mayHaveArrived
      await this.saveRefusal({ ...item, mayHaveArrived: isUnclear, lastError })
      return 'done'
    }
  }

  syncItem = async (item: SyncQueueItem): Promise<void> => {
    const kind = KINDS[item.entityType]
    if (!kind) return appLogger.warn('[Sync] Unknown entity type', { entityType: item.entityType })
    try {
      await kind.push(item)
    } catch (failure) {
      // If the server no longer has a record, another device has deleted it. This device then deletes its copy, too.
      if (item.action !== 'update' || !isNotFound(failure)) throw failure
      await kind.repository.forget(item.entityId)
    }
    this.sent.add(kind.repository.namespace)
    if (item.action === 'delete') this.sent.add('trash')
  }

  private async saveRefusal({ id, retryCount, mayHaveArrived, lastError }: SyncQueueItem): Promise<void> {
    const delay = SYNC_RETRY_DELAYS_MS[retryCount]
    const isGivenUp = delay === undefined
    await db.syncQueue.update(id, {
      retryCount: retryCount + 1,
      sendingAt: undefined,
      failedAt: Date.now(),
      mayHaveArrived,
      lastError,
      ...(isGivenUp && { dead: true }),
    })
    if (isGivenUp) useSyncStatusStore.getState().setError(lastError ?? null)
    else await this.wait(delay)
  }

  pullFromServer = async (userId: string, tries = 0): Promise<void> => {
    this.forgetNextPull()
    const tryAgain = () => this.scheduleNextPull(userId, tries)
    if (!networkService.getStatus()) return tryAgain()
    const status = useSyncStatusStore.getState()
    status.setSyncState('syncing')
    try {
      await pullFromServer(userId)
      status.setLastSyncTime(Date.now())
      status.setSyncState('idle')
    } catch (failure) {
      status.setError((failure as Error).message || 'Pull failed')
      if (CONNECTION_ERRORS.includes(classifyError(failure, getStoredToken()))) tryAgain()
    }
  }

  /** Repeats a failed pull: otherwise this device would miss changes of other devices until the next start. */
  private scheduleNextPull(userId: string, tries: number): void {
    // If a pull for the previous user fails late, it must not replace the scheduled pull of the current user.
    if (getCurrentUserId() !== userId) return
    this.forgetNextPull()
    const pull = () => {
      this.forgetNextPull()
      if (getCurrentUserId() === userId) void this.pullFromServer(userId, tries + 1)
    }
    const timer = setTimeout(pull, this.nextPassMs * 2 ** Math.min(tries, MAX_DOUBLINGS))
    const stopListening = whenServerReturns(pull)
    this.forgetNextPull = () => {
      clearTimeout(timer)
      stopListening()
    }
  }

  // The queue, and the changes that were given up ("dead" items)

  getQueueSummary = async (): Promise<QueueSummary> => {
    const items = await ownItems(() => true).toArray()
    const live = items.filter(isLive)
    const byType = Object.fromEntries(LISTED_TYPES.map((type) => [type, 0]))
    for (const { entityType } of live) byType[entityType] = (byType[entityType] ?? 0) + 1
    return { total: live.length, dead: items.length - live.length, byType }
  }

  listDeadItems = (): Promise<SyncQueueItem[]> => ownItems(isDead).sortBy('timestamp')

  async clearDeadItems(): Promise<number> {
    const count = await ownItems(isDead).delete()
    await updatePendingCount()
    return count
  }

  /** Tries again to send the changes that were given up. */
  async requeueDeadItems(): Promise<number> {
    const count = await ownItems(isDead).modify(RESET_RETRIES)
    await updatePendingCount()
    void this.sync()
    return count
  }
}

type Outcome = 'done' | 'postponed' | 'server-error' | 'stop'

/**
 * These errors mean that no valid response has arrived. The cause may be a single record, such as one with a large
 * photo. So the other records are still sent if the server can be reached.
 */
const CONNECTION_ERRORS: ErrorClass[] = ['transport', 'gateway', 'malformed']

/** These errors don't mean that the record is invalid. So the change is never given up, however often they happen. */
const RETRYABLE_ERRORS: ErrorClass[] = [...CONNECTION_ERRORS, 'expired', 'revoked', 'transient-auth', 'forbidden']

const isRateLimited = (failure: unknown): boolean => failure instanceof ApiError && failure.status === 429

export const SyncEngine = new SyncEngineService()
