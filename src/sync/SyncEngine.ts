import { classifyError } from '@/core/http/classifyError'
import { getStoredToken } from '@/core/http/httpCore'
import { networkService } from '@/core/link/networkService'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { runExclusive } from '@/core/storage/runExclusive'
import { getCurrentUserId } from '@/localdata/currentUser'
import { db, type SyncQueueItem } from '@/localdata/db'
import { diaryRepository } from '@/localdata/repositories/diaryRepository'
import { goalRepository } from '@/localdata/repositories/goalRepository'
import { noteMessageRepository } from '@/localdata/repositories/noteMessageRepository'
import { todoRepository } from '@/localdata/repositories/todoRepository'
import { useSyncStatusStore } from '@/localdata/syncStatusStore'
import { pullFromServer } from './pullFromServer'
import { pushDiary } from './push/pushDiary'
import { pushGoal } from './push/pushGoal'
import { pushNote } from './push/pushNote'
import { PushPostponed } from './push/PushPostponed'
import { isGone } from './push/pushRecord'
import { pushTag, tagRepository } from './push/pushTag'
import { pushTodo } from './push/pushTodo'

interface RecordKind {
  push: (item: SyncQueueItem) => Promise<void>
  repository: { forget: (id: string) => Promise<void> }
}

const KINDS: Partial<Record<string, RecordKind>> = {
  diary: { push: pushDiary, repository: diaryRepository },
  goal: { push: pushGoal, repository: goalRepository },
  tag: { push: pushTag, repository: tagRepository },
  todo: { push: pushTodo, repository: todoRepository },
  noteMessage: { push: pushNote, repository: noteMessageRepository },
}

/** Within one priority: what others name goes first. */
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

/** While something waits, the queue is looked through again. */
const NEXT_PASS_MS = 60_000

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

const inPushOrder = (one: SyncQueueItem, other: SyncQueueItem): number =>
  other.priority - one.priority || entityRank(one) - entityRank(other) || one.timestamp - other.timestamp

const isDead = ({ dead }: SyncQueueItem): boolean => dead === true
const isLive = (item: SyncQueueItem): boolean => !isDead(item)

/** Brings what was written on this device to the server, and the server's records here. */
export class SyncEngineService {
  private initialized = false
  private pass: Promise<void> | undefined
  private nextPass: ReturnType<typeof setTimeout> | undefined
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
    // Also what is queued while the link holds, such as a diary with new photos: it may hold for days.
    useSyncStatusStore.subscribe(({ pendingCount }) => {
      if (pendingCount) this.scheduleNextPass()
    })
    void this.sync()
  }

  /** One pass over the queue. Whoever asks while one runs gets that one. */
  sync = (): Promise<void> => {
    if (!networkService.getStatus()) return Promise.resolve()
    // Over all tabs there is one pass at a time; a tab that waits takes over when the other one dies.
    this.pass ??= runExclusive('sync', () => this.runPass()).finally(() => {
      this.pass = undefined
    })
    return this.pass
  }

  /** Only the owner of the lock sends: what still counts as being sent was interrupted. */
  recoverInterruptedItems = async (): Promise<number> => {
    // Every write may be sent again: a new record carries a client id, and the others name what they change.
    const count = await db.syncQueue
      .filter((item) => isLive(item) && item.sendingAt !== undefined)
      .modify({ sendingAt: undefined, lastError: '上次同步中断' })
    if (count) appLogger.warn('[Sync] 恢复中断的同步项', { count })
    return count
  }

  /** What the current user has waiting; another one's changes wait for their owner. */
  getSortedQueue = async (): Promise<SyncQueueItem[]> => {
    const userId = getCurrentUserId()
    const items = await db.syncQueue.filter(isLive).toArray()
    const owners = await Promise.all(items.map(ownerOf))
    return items.filter((_, at) => !owners[at] || owners[at] === userId).sort(inPushOrder)
  }

  private async runPass(): Promise<void> {
    const status = useSyncStatusStore.getState()
    status.setSyncState('syncing')
    try {
      await this.recoverInterruptedItems()
      const userId = getCurrentUserId()
      let waiting = await this.getSortedQueue()
      while (waiting.length) {
        const postponed = await this.pushAll(waiting, userId)
        // What waited for others is worth another try once some of them have gone.
        if (!postponed || postponed.length === waiting.length) {
          for (const { item, failure } of postponed ?? []) await this.fileFailure(item, failure)
          break
        }
        waiting = postponed.map(({ item }) => item)
      }
      status.setPendingCount(await db.syncQueue.filter(isLive).count())
      status.setLastSyncTime(Date.now())
      status.setSyncState('idle')
    } catch (failure) {
      status.setError((failure as Error).message || 'Sync failed')
    } finally {
      status.setSyncProgress(null)
    }
  }

  private scheduleNextPass(): void {
    if (this.nextPass) return
    this.nextPass = setTimeout(() => {
      this.nextPass = undefined
      // While the server is down, each look would cost every record one of its five tries.
      if (networkStatusMonitor.get().state === 'degraded') this.scheduleNextPass()
      else void this.sync()
    }, this.nextPassMs)
  }

  /** Gives back what had to wait for others; nothing when the pass has to end here. */
  private async pushAll(items: readonly SyncQueueItem[], userId: string | null) {
    const { setSyncProgress } = useSyncStatusStore.getState()
    const postponed: { item: SyncQueueItem; failure: Error }[] = []
    for (const [at, { id, entityType, action }] of items.entries()) {
      // A pass with failures lasts long enough for somebody else to sign in.
      if (!networkService.getStatus() || getCurrentUserId() !== userId) return undefined
      setSyncProgress({ current: at + 1, total: items.length, currentItem: `${entityType}:${action}` })
      const item = await this.claim(id)
      if (!item) continue
      try {
        await this.syncItem(item)
        await db.syncQueue.delete(item.id)
      } catch (failure) {
        if (failure instanceof PushPostponed) {
          await db.syncQueue.update(item.id, { sendingAt: undefined })
          postponed.push({ item, failure })
        } else if (isNobodysFault(failure)) {
          // The link, or the session: the record is as good as before.
          await db.syncQueue.update(item.id, { sendingAt: undefined, lastError: (failure as Error).message })
          return undefined
        } else await this.fileFailure(item, failure)
      }
    }
    return postponed
  }

  private claim = (id: number): Promise<SyncQueueItem | undefined> =>
    db.transaction('rw', db.syncQueue, async () => {
      const item = await db.syncQueue.get(id)
      if (!item || item.dead) return undefined
      await db.syncQueue.update(id, { sendingAt: Date.now() })
      return item
    })

  syncItem = async (item: SyncQueueItem): Promise<void> => {
    const kind = KINDS[item.entityType]
    if (kind)
      try {
        await kind.push(item)
      } catch (failure) {
        // Deleted on another device: there is nothing left to change.
        if (item.action !== 'update' || !isGone(failure)) throw failure
        await kind.repository.forget(item.entityId)
      }
    else appLogger.warn('[Sync] Unknown entity type', { entityType: item.entityType })
  }

  private async fileFailure({ id, retryCount }: SyncQueueItem, failure: unknown): Promise<void> {
    const lastError = (failure as Error | undefined)?.message || 'Unknown error'
    const delay = SYNC_RETRY_DELAYS_MS[retryCount]
    const isGivenUp = delay === undefined
    await db.syncQueue.update(id, {
      retryCount: retryCount + 1,
      sendingAt: undefined,
      lastError,
      ...(isGivenUp && { dead: true }),
    })
    if (isGivenUp) useSyncStatusStore.getState().setError(lastError)
    else await this.wait(delay)
  }

  pullFromServer = async (userId: string): Promise<void> => {
    if (!networkService.getStatus()) return
    const status = useSyncStatusStore.getState()
    status.setSyncState('syncing')
    try {
      await pullFromServer(userId)
      status.setLastSyncTime(Date.now())
      status.setSyncState('idle')
    } catch (failure) {
      status.setError((failure as Error).message || 'Pull failed')
    }
  }

  // What waits, and what was given up

  getQueueSummary = async (): Promise<QueueSummary> => {
    const items = await db.syncQueue.toArray()
    const live = items.filter(isLive)
    const byType = Object.fromEntries(LISTED_TYPES.map((type) => [type, 0]))
    for (const { entityType } of live) byType[entityType] = (byType[entityType] ?? 0) + 1
    return { total: live.length, dead: items.length - live.length, byType }
  }

  listDeadItems = (): Promise<SyncQueueItem[]> => db.syncQueue.filter(isDead).sortBy('timestamp')

  clearDeadItems = (): Promise<number> => db.syncQueue.filter(isDead).delete()
}

/** A change names its user itself, or through the record that it changes. */
async function ownerOf({ entityType, entityId, payload }: SyncQueueItem): Promise<string | undefined> {
  if (typeof payload.userId === 'string') return payload.userId
  const tables = { diary: db.diaries, goal: db.goals, tag: db.tags, todo: db.todos, noteMessage: db.noteMessages }
  const row = await tables[entityType as keyof typeof tables]?.get(entityId)
  return row?.userId
}

/** Neither a lost connection nor a session that ran out says anything against the record. */
const isNobodysFault = (failure: unknown): boolean =>
  ['transport', 'expired', 'revoked', 'transient-auth', 'forbidden'].includes(classifyError(failure, getStoredToken()))

export const SyncEngine = new SyncEngineService()
