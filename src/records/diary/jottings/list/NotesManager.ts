import { createStore } from 'zustand/vanilla'
import { sinceCursor } from '@/chat/engine/history/newestPage'
import { messageFileIds } from '@/chat/engine/history/privacyScrub'
import { isClientOnlyMessageId } from '@/chat/engine/messages/messageIds'
import { isFromDevice } from '@/core/http/localFallback'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { isLocalId } from '@/core/storage/localIds'
import { getCurrentUserId } from '@/localdata/currentUser'
import { putRows } from '@/localdata/queryCache/longList'
import { noteMessageRepository, toLocalNoteMessage } from '@/localdata/repositories/noteMessageRepository'
import { withDatabaseTimeout } from '@/localdata/withDatabaseTimeout'
import { followPrivateFiles } from '@/media/private/vaultFiles'
import { JottingsApi, type NoteMessage, type RecentNotes } from '@/services/JottingsApi'
import { MessageApi } from '@/services/MessageApi'
import { keepCopy } from '@/services/recordCalls'
import { JOTTING_SOURCE, jottingTime, toJottings, type Jotting } from './jotting'
import { isSameJotting, mergeJottings, updateShownJotting } from './mergeJottings'

const PAGE_SIZE = 50
const NEWS_SIZE = 200
/**
 * After the newest page was loaded, the next sync asks for all changes since ten seconds before that page was
 * requested. Otherwise some changes would be missed if the clock of this device is a little fast.
 */
const OVERLAP_MS = 10_000
/**
 * Until the next page is loaded, `shown` hides the jottings of the oldest minute. But if that minute has at least this
 * many jottings, they were probably imported together. Without them, the list could be almost empty, so they are shown.
 */
const MAX_IN_A_MINUTE = 10

export interface NotesState {
  /** Oldest first. */
  messages: Jotting[]
  /** True until there are jottings to show, or the first request has ended. */
  isFetching: boolean
  /** The last request for the newest page failed. */
  hasFailed: boolean
  isLoadingMore: boolean
  hasMore: boolean
  /**
   * Older jottings could not be loaded: the request failed, or the app is offline and this device has no more copies.
   */
  hasMissedOlder: boolean
  totalCount: number
}

const overlapStart = (): string => new Date(Date.now() - OVERLAP_MS).toISOString()

/** A list of one user's jottings: all of them, or those of a goal. */
export class NotesManager {
  readonly store = createStore<NotesState>(() => ({
    messages: [],
    isFetching: true,
    hasFailed: false,
    isLoadingMore: false,
    hasMore: true,
    hasMissedOlder: false,
    totalCount: 0,
  }))
  private readonly userId = getCurrentUserId()
  private since: string | undefined
  private isSyncing = false
  /**
   * How many messages of the server's list have been read, including cards, which are not jottings. It is the next
   * page's offset.
   */
  private readCount = 0
  /**
   * Ids of old jottings that were loaded without their page, for example because the user has opened a link to one. They
   * are at the beginning of the list. The jottings between them and the loaded pages are still missing.
   */
  private readonly detachedIds = new Set<string>()
  /** Deleted jottings. They are removed from responses, which may have been requested before the deletion. */
  private readonly deleted: Jotting[] = []

  constructor(private readonly goalId?: string) {}

  // Reading

  /** Called whenever the list comes into view. */
  open = (): Promise<void> => (this.since ? this.refreshNotes() : this.fetchInitialNotes())

  /** Shows this device's copies at once, and then the newest page of the server. */
  private fetchInitialNotes = async (): Promise<void> => {
    this.since = overlapStart()
    const copies = await JottingsApi.getCachedRecent(PAGE_SIZE, 0, this.goalId).catch((failure: unknown) => {
      appLogger.warn('[Notes] Read cached notes failed, fallback to server', { error: failureText(failure) })
      return null
    })
    if (copies && this.isSameUser()) {
      const listed = toJottings(copies.messages).reverse()
      // While the app was closed, another device may have edited jottings that are too old for the newest page. So
      // `syncNotes` asks for all changes since the time of the newest jotting on this device.
      this.since = sinceCursor(listed)
      this.merge(listed)
      this.store.setState({ totalCount: copies.total, hasMore: copies.total > copies.messages.length })
    }
    const isShown = this.store.getState().messages.length > 0
    if (isShown) this.store.setState({ isFetching: false })
    await this.refreshNotes()
    if (!this.isSameUser()) return
    // Until now, `since` was a time of this device. If its clock is fast, later syncs would find nothing.
    if (!isShown) this.since = sinceCursor(this.store.getState().messages)
    this.store.setState({ isFetching: false })
  }

  /** Loads the newest page, and again all older ones that are shown, because another device may have changed them. */
  private refreshNotes = async (): Promise<void> => {
    try {
      const { messages } = this.store.getState()
      const size = Math.max(PAGE_SIZE, this.readCount)
      const page = await JottingsApi.getRecent(size, 0, this.goalId)
      await this.followNewIds()
      if (!this.isSameUser()) return
      this.store.setState({ hasFailed: false })
      const latest = this.read(page.messages)
      const oldestFirst = [...latest].reverse()
      // If the server can't be reached, the page comes from this device. Then only the jottings are merged. The counts
      // stay the same, because this device doesn't know how many jottings the server has.
      if (this.readCount && isFromDevice(page)) return this.merge(oldestFirst)
      this.readCount = countOnServer(page)
      const known = messages.filter((jotting) => isOnServer(jotting) && !this.detachedIds.has(jotting.id))
      const shown = { items: known.sort(latestFirst), hasMore: this.store.getState().hasMore }
      const loaded = { items: latest.filter(isOnServer), hasMore: this.hasMoreAfter(page, size) }
      const { items, hasMore } = putRows(shown, 0, loaded, idOf)!
      this.readCount += items.length - loaded.items.length
      const left = new Set(items.map(idOf))
      const removedIds = known.map(idOf).filter((id) => !left.has(id))
      // After deletions, the page may contain jottings that are older than the list. With `-Infinity`, `merge` adds
      // them too.
      this.merge(oldestFirst, removedIds, -Infinity)
      this.store.setState({ totalCount: page.total ?? 0, hasMore })
    } catch (failure) {
      this.store.setState({ hasFailed: true })
      appLogger.warnUnlessTransient('[Notes] Failed to merge notes from server', failure)
    }
  }

  loadMoreMessages = async (): Promise<void> => {
    const { isLoadingMore, hasMore } = this.store.getState()
    if (isLoadingMore || !hasMore) return
    this.store.setState({ isLoadingMore: true })
    try {
      // The offset of the older pages is unknown until the newest page has been read.
      if (!this.readCount) await this.refreshNotes()
      const { page, size } = await this.readOlder()
      if (!this.isSameUser()) return
      const older = this.read(page.messages).reverse()
      const hasMore = this.hasMoreAfter(page, size)
      // This device keeps only the newest jottings. Where its copies end, the server may have more.
      const hasMissedOlder = !hasMore && isFromDevice(page)
      this.store.setState(({ messages }) => ({
        messages: this.putBefore(messages, older),
        hasMore: hasMore || hasMissedOlder,
        hasMissedOlder,
      }))
    } catch (failure) {
      this.store.setState({ hasMissedOlder: true })
      appLogger.warnUnlessTransient('[Notes] Failed to load more notes', failure)
    } finally {
      this.store.setState({ isLoadingMore: false })
    }
  }

  /**
   * Requests the next older page, together with the oldest jotting of the list. If that jotting isn't in the response,
   * jottings were deleted on other devices, and the page begins too far back: some jottings would be skipped. Then the
   * list is loaded again before the request is repeated. This happens only once, because the oldest entry may also be a
   * card, which the list doesn't contain.
   */
  private async readOlder(isFresh = false): Promise<{ page: RecentNotes; size: number }> {
    const size = PAGE_SIZE + 1
    const offset = Math.max(0, this.readCount - 1)
    const page = await JottingsApi.getRecent(size, offset, this.goalId)
    const isJoined = page.messages.some(({ id }) => !this.detachedIds.has(id) && this.find(id))
    if (offset && !isJoined && !isFresh && !isFromDevice(page)) {
      await this.refreshNotes()
      return this.readOlder(true)
    }
    this.readCount = Math.max(this.readCount, offset + countOnServer(page))
    return { page, size }
  }

  /** Asks the server for what other devices have written, changed or deleted since the last sync. */
  syncNotes = async (): Promise<void> => {
    if (!this.since || this.isSyncing) return
    // If the newest page could not be loaded, it is requested again, because a sync leaves out jottings that have not
    // changed recently.
    if (this.store.getState().hasFailed) return this.refreshNotes()
    this.isSyncing = true
    try {
      const request = { since: this.since, source: JOTTING_SOURCE, goalId: this.goalId, limit: NEWS_SIZE }
      const askedAt = Date.now()
      const { messages, deletedIds = [], truncated, nextSince } = await MessageApi.getSince(request)
      if (truncated) {
        appLogger.warn('[Notes] 增量同步批次已达上限，改为整页刷新')
        const start = overlapStart()
        await this.refreshNotes()
        this.since = start
        return
      }
      this.since = nextSince
      if (this.isSameUser()) await this.dropDeleted(deletedIds)
      if (!messages.length) return
      const current = await JottingsApi.withUnsentEdits(messages)
      await this.followNewIds()
      if (!this.isSameUser()) return
      this.merge(this.read(current))
      // Updates this device's copies. Otherwise the next offline visit would show the old state of jottings that were
      // edited or hidden.
      const rows = messages.map((message) => toLocalNoteMessage(message, this.userId!))
      await withDatabaseTimeout(keepCopy(() => noteMessageRepository.importFromServer(rows, askedAt)))
    } catch (failure) {
      appLogger.warnUnlessTransient('[Notes] 增量同步失败（忽略）', failure)
    } finally {
      this.isSyncing = false
    }
  }

  /**
   * The jottings to show. The list shows a time above the first jotting of each minute. If the next page may add
   * jottings to the oldest minute, that minute is hidden. Otherwise the content would move when they arrive.
   */
  shown = ({ messages, hasMore, hasMissedOlder }: NotesState): Jotting[] => {
    const isPublic = ({ privacyLocked }: Jotting) => !privacyLocked
    const listed = messages.every(isPublic) ? messages : messages.filter(isPublic)
    if (!hasMore || hasMissedOlder || this.detachedIds.size) return listed
    const minuteOf = (jotting: Jotting) => Math.floor(jottingTime(jotting) / 60_000)
    const start = listed.findIndex((jotting) => minuteOf(jotting) !== minuteOf(listed[0]!))
    return start > 0 && start < MAX_IN_A_MINUTE ? listed.slice(start) : listed
  }

  /**
   * Converts the server's messages. If another device has moved files of a message into the private space, this device
   * deletes its copies of these files.
   */
  private read(messages: readonly NoteMessage[]): Jotting[] {
    const jottings = toJottings(messages)
    followPrivateFiles(jottings.flatMap((jotting) => (jotting.privacyLocked ? messageFileIds(jotting) : [])))
    return jottings
  }

  // Changing the list

  find = (id: string): Jotting | undefined => this.store.getState().messages.find((jotting) => jotting.id === id)

  /** Adds a jotting, or replaces the one that was shown while it was being sent. */
  showMessage = (jotting: Jotting, replacedId?: string): void =>
    this.store.setState(({ messages, totalCount }) => {
      const same = messages.filter((shown) => shown.id === replacedId || isSameJotting(shown, jotting))
      const place = same.find(({ id }) => id === jotting.id) ?? same[0]
      if (!place) return { messages: [...messages, jotting], totalCount: totalCount + 1 }
      const others = messages.filter((shown) => shown === place || !same.includes(shown))
      return { messages: others.map((shown) => (shown === place ? updateShownJotting(shown, jotting) : shown)) }
    })

  /**
   * Adds a jotting that a link points to, or whose files still have to be uploaded. If it is older than the loaded part
   * of the list, the jottings in between are added with the next pages.
   */
  showFound = (jotting: Jotting): void =>
    this.store.setState(({ messages }) => {
      // The list may already have the server's copy of this jotting.
      if (messages.some((shown) => isSameJotting(shown, jotting))) return { messages }
      if (jottingTime(jotting) < this.startOf(messages)) this.detachedIds.add(jotting.id)
      return { messages: mergeJottings(messages, [jotting]) }
    })

  updateMessage = (id: string, patch: Partial<Jotting>): void =>
    this.changeMessages((messages) =>
      messages.map((jotting) => (jotting.id === id ? { ...jotting, ...patch } : jotting)),
    )

  removeMessage = (id: string): void =>
    this.store.setState(({ messages, totalCount }) => {
      const kept = messages.filter((jotting) => jotting.id !== id)
      return { messages: kept, totalCount: Math.max(0, totalCount - (messages.length - kept.length)) }
    })

  changeMessages = (change: (messages: Jotting[]) => Jotting[]): void =>
    this.store.setState(({ messages }) => ({ messages: change(messages) }))

  // Changing a jotting

  handleDeleteMessage = async (id: string): Promise<void> => {
    const jotting = this.find(id)
    if (!isClientOnlyMessageId(id)) {
      await JottingsApi.delete(id)
      this.readCount = Math.max(0, this.readCount - 1)
    }
    if (jotting) this.deleted.push(jotting)
    this.removeMessage(id)
  }

  /** Removes jottings that another device has deleted. */
  private async dropDeleted(ids: readonly string[]): Promise<void> {
    for (const id of ids.filter(this.find)) {
      this.readCount = Math.max(0, this.readCount - 1)
      this.removeMessage(id)
      await keepCopy(() => noteMessageRepository.forget(id))
    }
  }

  private merge(incoming: readonly Jotting[], removedIds: readonly string[] = [], start?: number): void {
    const news = this.withoutDeleted(incoming)
    this.changeMessages((messages) =>
      mergeJottings(messages, news, { removedIds, start: start ?? this.startOf(messages) }),
    )
  }

  private withoutDeleted = (jottings: readonly Jotting[]): readonly Jotting[] =>
    jottings.filter((jotting) => !this.deleted.some((gone) => isSameJotting(gone, jotting)))

  private putBefore(messages: Jotting[], further: readonly Jotting[]): Jotting[] {
    const page = this.withoutDeleted(further)
    const listed = new Set(messages.map(({ id }) => id))
    const start = messages.findIndex(({ id }) => !this.detachedIds.has(id))
    const before = start < 0 ? messages : messages.slice(0, start)
    const older = [...before, ...page.filter(({ id }) => !listed.has(id))]
    // A jotting whose page is loaded is no longer detached.
    page.forEach(({ id }) => this.detachedIds.delete(id))
    return [...older.sort((one, other) => jottingTime(one) - jottingTime(other)), ...messages.slice(before.length)]
  }

  private startOf(messages: readonly Jotting[]): number {
    const first = messages.find(({ id }) => !this.detachedIds.has(id))
    return first && this.store.getState().hasMore ? jottingTime(first) : -Infinity
  }

  private hasMoreAfter = (page: RecentNotes, size = PAGE_SIZE): boolean => {
    const { length } = page.messages
    // `total` also counts unsent jottings, which only this device has. They are subtracted, because the server's pages
    // don't contain them.
    const waiting = length - countOnServer(page)
    return length > 0 && (length >= size || this.readCount < page.total - waiting)
  }

  /** A jotting written offline gets a new id when it is sent. Its row keeps its key, so that it isn't rendered anew. */
  private async followNewIds(): Promise<void> {
    for (const { id } of this.store.getState().messages.filter((jotting) => isLocalId(jotting.id))) {
      const newId = await noteMessageRepository.getServerId(id).catch(() => undefined)
      if (newId && newId !== id) this.updateMessage(id, { id: newId, rowId: this.find(id)?.rowId ?? id })
    }
  }

  /** False if another user has signed in while a request was running. */
  private isSameUser = (): boolean => getCurrentUserId() === this.userId
}

const idOf = ({ id }: Jotting): string => id
const isOnServer = ({ id }: Jotting): boolean => !isClientOnlyMessageId(id) && !isLocalId(id)

/** The order of the server's list. `timestamp` is the time when the server received a jotting. */
const latestFirst = (one: Jotting, other: Jotting): number =>
  Date.parse(other.timestamp ?? '') - Date.parse(one.timestamp ?? '')

/** Counts the jottings of a page without the unsent ones, which only this device has. */
const countOnServer = ({ messages }: RecentNotes): number => messages.filter(({ id }) => !isLocalId(id)).length
