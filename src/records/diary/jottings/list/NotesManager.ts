import { createStore } from 'zustand/vanilla'
import { sinceCursor } from '@/chat/engine/history/newestPage'
import { messageFileIds } from '@/chat/engine/history/privacyScrub'
import { isClientOnlyMessageId } from '@/chat/engine/messages/messageIds'
import { isFromDevice } from '@/core/http/localFallback'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { isLocalId } from '@/core/storage/localIds'
import { getCurrentUserId } from '@/localdata/currentUser'
import { inTime } from '@/localdata/inTime'
import { noteMessageRepository, toLocalNoteMessage } from '@/localdata/repositories/noteMessageRepository'
import { followPrivateFiles } from '@/media/private/vaultFiles'
import { JottingsApi, type NoteMessage, type RecentNotes } from '@/services/JottingsApi'
import { MessageApi } from '@/services/MessageApi'
import { keepCopy } from '@/services/recordCalls'
import { JOTTING_SOURCE, jottingTime, toJottings, type Jotting } from './jotting'
import { isSameJotting, mergeJottings, takeOver } from './mergeJottings'

const PAGE_SIZE = 50
const NEWS_SIZE = 200
/** News are asked for from a little earlier: clocks differ, and two devices may write at once. */
const OVERLAP_MS = 10_000
/** More than that were not written but brought in; held back, they could hide a whole page. */
const MOST_IN_A_MINUTE = 10

export interface NotesState {
  /** Oldest first. */
  messages: Jotting[]
  /** Nothing is known yet, not even from this device. */
  isFetching: boolean
  /** The server was asked for the newest, and has not told them yet. */
  hasFailed: boolean
  isLoadingMore: boolean
  hasMore: boolean
  /** The older ones that were asked for did not come. */
  hasMissedOlder: boolean
  totalCount: number
}

const overlapStart = (): string => new Date(Date.now() - OVERLAP_MS).toISOString()

/** One stream of jottings of one user: all of them, or those of a goal. */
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
  /** How far the server's list has been read, with the cards in it that are no jottings. */
  private readCount = 0
  /** Found by a link, far before the pages that were read. They stand at the beginning of the list. */
  private readonly apart = new Set<string>()
  /** An answer that was on its way while they were deleted may still bring them. */
  private readonly deleted: Jotting[] = []

  constructor(private readonly goalId?: string) {}

  // Reading

  /** Called whenever the list comes into view. */
  open = (): Promise<void> => (this.since ? this.refreshNotes() : this.fetchInitialNotes())

  /** Shows this device's copies at once, and what the server knows as soon as that is there. */
  private fetchInitialNotes = async (): Promise<void> => {
    this.since = overlapStart()
    const copies = await JottingsApi.getCachedRecent(PAGE_SIZE, 0, this.goalId).catch((failure: unknown) => {
      appLogger.warn('[Notes] Read cached notes failed, fallback to server', { error: failureText(failure) })
      return null
    })
    if (copies && this.isStillMine()) {
      const listed = toJottings(copies.messages).reverse()
      // What was hidden or corrected while the app was closed may lie far before the newest page.
      this.since = sinceCursor(listed)
      this.merge(listed)
      this.store.setState({ totalCount: copies.total, hasMore: copies.total > copies.messages.length })
    }
    const isShown = this.store.getState().messages.length > 0
    if (isShown) this.store.setState({ isFetching: false })
    await this.refreshNotes()
    if (this.isStillMine()) this.store.setState({ isFetching: false })
  }

  /** Brings the newest page into the list. */
  private refreshNotes = async (): Promise<void> => {
    try {
      const page = await JottingsApi.getRecent(PAGE_SIZE, 0, this.goalId)
      await this.followNewIds()
      if (!this.isStillMine()) return
      this.store.setState({ hasFailed: false })
      const newest = this.read(page.messages).reverse()
      // The device may keep fewer jottings than were read: its counts tell nothing about the server's list.
      if (this.readCount && isFromDevice(page)) return this.merge(newest)
      if (this.hasMoreAfter(page)) this.closeGap(newest)
      const isFirst = this.readCount <= PAGE_SIZE
      // It joins the list, and reaches further back than that by as many as were deleted elsewhere.
      this.merge(newest, page.removedIds, -Infinity)
      this.readCount = Math.max(this.readCount - page.removedIds.length, countOnServer(page))
      // Once older pages were read, they tell whether there is more.
      this.store.setState({ totalCount: page.total ?? 0, ...(isFirst && { hasMore: this.hasMoreAfter(page) }) })
    } catch (failure) {
      this.store.setState({ hasFailed: true })
      appLogger.warnUnlessTransient('[Notes] Failed to merge notes from server', failure)
    }
  }

  /**
   * So much may have been written elsewhere that the newest page does not reach what is listed. What lies before it goes
   * then, and comes back with the pages between: else they would be missing in the middle.
   */
  private closeGap([first, ...others]: Jotting[]): void {
    const { messages } = this.store.getState()
    const newIds = new Set([first, ...others].map((jotting) => jotting?.id))
    if (!first || messages.some(({ id }) => newIds.has(id))) return
    const isOnlyHere = ({ id }: Jotting) => isClientOnlyMessageId(id) || isLocalId(id)
    const start = jottingTime(first)
    const kept = messages.filter((jotting) => isOnlyHere(jotting) || jottingTime(jotting) >= start)
    if (kept.length === messages.length) return
    this.readCount = 0
    this.apart.clear()
    this.store.setState({ messages: kept })
  }

  loadMoreMessages = async (): Promise<void> => {
    const { isLoadingMore, hasMore } = this.store.getState()
    if (isLoadingMore || !hasMore) return
    this.store.setState({ isLoadingMore: true })
    try {
      // Until the newest page has come, nothing says where the older ones begin.
      if (!this.readCount) await this.refreshNotes()
      const { page, size } = await this.readOlder()
      if (!this.isStillMine()) return
      const older = this.read(page.messages).reverse()
      const hasMore = this.hasMoreAfter(page, size)
      // This device keeps the newest ones: where its copies end, the server's list may go on.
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
   * The next page begins with one that is listed. Else jottings were deleted elsewhere, the others have moved up, and
   * those between would be missing.
   */
  private async readOlder(overlap = 1): Promise<{ page: RecentNotes; size: number }> {
    const size = PAGE_SIZE + overlap
    const offset = Math.max(0, this.readCount - overlap)
    const page = await JottingsApi.getRecent(size, offset, this.goalId)
    const isJoined = page.messages.some(({ id }) => !this.apart.has(id) && this.find(id))
    if (offset && !isJoined && !isFromDevice(page)) {
      // It names those that are gone.
      await this.refreshNotes()
      return this.readOlder(overlap + PAGE_SIZE)
    }
    this.readCount = Math.max(this.readCount, offset + countOnServer(page))
    return { page, size }
  }

  /** Asks for what other devices have written or changed since. */
  syncNotes = async (): Promise<void> => {
    if (!this.since || this.isSyncing) return
    // Else only what is written from now on would ever come.
    if (this.store.getState().hasFailed) return this.refreshNotes()
    this.isSyncing = true
    try {
      const request = { since: this.since, source: JOTTING_SOURCE, goalId: this.goalId, limit: NEWS_SIZE }
      const askedAt = Date.now()
      const { messages, truncated, nextSince } = await MessageApi.getSince(request)
      if (truncated) {
        appLogger.warn('[Notes] 增量同步批次已达上限，改为整页刷新')
        const start = overlapStart()
        await this.refreshNotes()
        this.since = start
        return
      }
      this.since = nextSince
      if (!messages.length) return
      await this.followNewIds()
      if (!this.isStillMine()) return
      this.merge(this.read(messages))
      // Without a link the next visit would show what was corrected or hidden since.
      const rows = messages.map((message) => toLocalNoteMessage(message, this.userId!))
      await inTime(keepCopy(() => noteMessageRepository.importFromServer(rows, askedAt)))
    } catch (failure) {
      appLogger.warnUnlessTransient('[Notes] 增量同步失败（忽略）', failure)
    } finally {
      this.isSyncing = false
    }
  }

  /**
   * What can be shown. The oldest minute may go on in the next page, and the time stands over its first jotting: shown
   * in part, it would move what is read when the rest comes.
   */
  shown = ({ messages, hasMore, hasMissedOlder }: NotesState): Jotting[] => {
    const isPublic = ({ privacyLocked }: Jotting) => !privacyLocked
    const listed = messages.every(isPublic) ? messages : messages.filter(isPublic)
    if (!hasMore || hasMissedOlder || this.apart.size) return listed
    const minuteOf = (jotting: Jotting) => Math.floor(jottingTime(jotting) / 60_000)
    const start = listed.findIndex((jotting) => minuteOf(jotting) !== minuteOf(listed[0]!))
    return start > 0 && start < MOST_IN_A_MINUTE ? listed.slice(start) : listed
  }

  /** Another device may have moved their files into the private space: what this one keeps of them goes too. */
  private read(messages: readonly NoteMessage[]): Jotting[] {
    const jottings = toJottings(messages)
    followPrivateFiles(jottings.flatMap((jotting) => (jotting.privacyLocked ? messageFileIds(jotting) : [])))
    return jottings
  }

  // Changing the list

  find = (id: string): Jotting | undefined => this.store.getState().messages.find((jotting) => jotting.id === id)

  /** Adds a jotting, or puts it in the place of whatever stood for it while it was on its way. */
  showMessage = (jotting: Jotting, replacedId?: string): void =>
    this.store.setState(({ messages, totalCount }) => {
      const same = messages.filter((shown) => shown.id === replacedId || isSameJotting(shown, jotting))
      const place = same.find(({ id }) => id === jotting.id) ?? same[0]
      if (!place) return { messages: [...messages, jotting], totalCount: totalCount + 1 }
      const others = messages.filter((shown) => shown === place || !same.includes(shown))
      return { messages: others.map((shown) => (shown === place ? takeOver(shown, jotting) : shown)) }
    })

  /** One that a link leads to. What lies between it and the list comes with the next pages. */
  showFound = (jotting: Jotting): void =>
    this.store.setState(({ messages }) => {
      // What waits here may stand there already as the server has it.
      if (messages.some((shown) => isSameJotting(shown, jotting))) return { messages }
      if (jottingTime(jotting) < this.startOf(messages)) this.apart.add(jotting.id)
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

  handleEditMessage = async (id: string, content: string): Promise<void> => {
    await JottingsApi.updateContent(id, content)
    this.updateMessage(id, { content })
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
    const start = messages.findIndex(({ id }) => !this.apart.has(id))
    const before = start < 0 ? messages : messages.slice(0, start)
    const older = [...before, ...page.filter(({ id }) => !listed.has(id))]
    // The page may have reached what stood apart.
    page.forEach(({ id }) => this.apart.delete(id))
    return [...older.sort((one, other) => jottingTime(one) - jottingTime(other)), ...messages.slice(before.length)]
  }

  private startOf(messages: readonly Jotting[]): number {
    const first = messages.find(({ id }) => !this.apart.has(id))
    return first && this.store.getState().hasMore ? jottingTime(first) : -Infinity
  }

  private hasMoreAfter = (page: RecentNotes, size = PAGE_SIZE): boolean => {
    const { length } = page.messages
    // The total has what waits on this device, which is never read as a page of the server's.
    const waiting = length - countOnServer(page)
    return length > 0 && (length >= size || this.readCount < page.total - waiting)
  }

  /** A jotting written without a link has a new id since it was sent; its row stays. */
  private async followNewIds(): Promise<void> {
    for (const { id } of this.store.getState().messages.filter((jotting) => isLocalId(jotting.id))) {
      const newId = await noteMessageRepository.getServerId(id).catch(() => undefined)
      if (newId && newId !== id) this.updateMessage(id, { id: newId, rowId: this.find(id)?.rowId ?? id })
    }
  }

  /** An answer may come when another user has signed in. */
  private isStillMine = (): boolean => getCurrentUserId() === this.userId
}

/** What waits on this device stands in the newest page too, and the server does not count it. */
const countOnServer = ({ messages }: RecentNotes): number => messages.filter(({ id }) => !isLocalId(id)).length
