import { toast } from 'sonner'
import { createStore } from 'zustand/vanilla'
import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { isNotFound } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { failureText, isTransientNetworkError } from '@/core/log/networkFailures'
import { withDatabaseTimeout } from '@/localdata/withDatabaseTimeout'
import { followPrivateFiles } from '@/media/private/vaultFiles'
import { GroupsApi, type GroupMessage, type GroupMessageInput, type GroupMessagePage } from '@/services/GroupsApi'
import { GroupStreams, type GroupStreamEvent } from '@/services/groupStreams'
import { notifyGroupsBadgeRefresh } from '@/services/notices/groupsBadge'
import {
  filesMadePrivate,
  isFarFrom,
  mergeGroupMessages,
  mergeMessagesAround,
  mergeNewestPage,
  upsertGroupMessage,
  withoutMessage,
  withoutPrivateFiles,
  type LoadedMessages,
} from '../data/groupMessages'
import { deleteGroupSnapshot, KEPT_MESSAGES, readGroupSnapshot, writeGroupSnapshot } from '../data/groupSnapshots'
import { openRooms } from '../data/openRooms'
import { GroupAnswer, NO_GROUP_ANSWER, type GroupAnswerState } from './GroupAnswer'

export interface GroupRoomState extends LoadedMessages, GroupAnswerState {
  isLoading: boolean
  hasFailed: boolean
  /** The server can't be reached, so the copy on the device is shown. */
  isOffline: boolean
  isLoadingMore: boolean
}

interface GroupRoomOptions {
  groupId: string
  userId: string
  /** The message that the user has opened from the search or a notification. */
  focusId?: string
}

const SNAPSHOT_DELAY_MS = 1_500
/** Number of messages that are loaded at once after a longer absence. */
const MISSED = 200

const NOTHING: GroupRoomState = {
  messages: [],
  cursor: null,
  hasMore: false,
  isLoading: true,
  hasFailed: false,
  isOffline: false,
  isLoadingMore: false,
  ...NO_GROUP_ANSWER,
}

type Change = (messages: LoadedMessages['messages']) => LoadedMessages['messages']
type Fields = Partial<Record<string, string>>

/** An open room. It loads the messages and receives new ones from the event stream. */
export class GroupRoom {
  readonly store = createStore<GroupRoomState>()(() => NOTHING)
  readonly answer: GroupAnswer
  private onGroupUpdated: () => void = () => undefined
  private isVisible = false
  private isClosed = false
  private closeStream: (() => void) | undefined
  private hasOpenedStream = false
  /**
   * For each running request, the changes to the messages since it was sent, such as a deletion. The response may not
   * contain them yet, so they are applied to it as well.
   */
  private readonly changesDuringRequests = new Set<Change[]>()
  private snapshotTimer: ReturnType<typeof setTimeout> | undefined
  private reading: 'due' | 'running' | undefined

  constructor(private readonly options: GroupRoomOptions) {
    this.answer = new GroupAnswer(options.groupId, {
      get: () => this.store.getState(),
      set: (changes) => this.set(changes),
    })
    this.store.subscribe((state, before) => {
      if (state.messages !== before.messages || state.cursor !== before.cursor) this.saveSnapshotSoon()
      if (state.messages !== before.messages) followPrivateFiles(filesMadePrivate(before.messages, state.messages))
    })
  }

  /** `onGroupUpdated` is called when the group has changed, or may no longer exist for this user. */
  open(onGroupUpdated: () => void): void {
    this.onGroupUpdated = onGroupUpdated
    this.isClosed = false
    openRooms.set(this.options.groupId, this)
    void this.load()
  }

  close(): void {
    this.isClosed = true
    const { groupId } = this.options
    if (openRooms.get(groupId) === this) openRooms.delete(groupId)
    this.show(false)
    // Stores the messages at once, so that a room that was open only briefly can also be read offline.
    if (this.snapshotTimer) this.saveSnapshot()
    this.answer.leave()
  }

  /**
   * Browsers allow only six connections to a server. So a hidden room closes its event stream, and loads what it has
   * missed when it becomes visible again.
   */
  show(isVisible: boolean): void {
    this.isVisible = isVisible
    if (!isVisible) {
      this.closeStream?.()
      this.closeStream = undefined
      return
    }
    this.closeStream ??= GroupStreams.subscribe(this.options.groupId, {
      onEvent: (event) => this.handleEvent(event),
      onOpen: () => this.catchUp(),
      onError: (failure) => this.reportStream(failure),
    })
    void this.markRead()
  }

  load = async (): Promise<void> => {
    const { groupId, userId, focusId } = this.options
    this.set({ isLoading: true, hasFailed: false, isOffline: false })
    const kept = await withDatabaseTimeout(readGroupSnapshot(groupId, userId))
    if (this.isClosed) return
    // If the room opens at a certain message, the cached newest ones aren't shown first. Otherwise the list would jump.
    if (kept && !focusId) this.set({ ...kept, isLoading: false })
    try {
      await this.loadFirst()
      void this.markRead()
    } catch (failure) {
      appLogger.error('[Groups] 加载群消息失败', { error: failureText(failure) })
      if (isNotFound(failure)) this.onGroupUpdated()
      this.set(kept ? { ...kept, isOffline: true } : { hasFailed: true })
    }
    this.set({ isLoading: false })
  }

  private async loadFirst(): Promise<void> {
    const { groupId, focusId } = this.options
    try {
      if (focusId)
        return await this.take(GroupsApi.getMessagesAround(groupId, focusId), (_, page) => this.startOf(page))
    } catch (failure) {
      // If the message was deleted, the room opens with the newest messages.
      if (!isNotFound(failure)) throw failure
    }
    // Requests as many messages as the device stores. They replace the cached ones, whose picture URLs may have
    // expired.
    await this.take(GroupsApi.getMessages(groupId, undefined, KEPT_MESSAGES), (_, page) => this.startOf(page))
  }

  private startOf({ messages, hasMore }: GroupMessagePage): LoadedMessages {
    return { messages, hasMore, cursor: (hasMore && messages[0]?.id) || null }
  }

  loadMore = async (): Promise<void> => {
    const { cursor, isLoadingMore } = this.store.getState()
    if (!cursor || isLoadingMore) return
    this.set({ isLoadingMore: true })
    try {
      await this.take(GroupsApi.getMessages(this.options.groupId, cursor), ({ messages }, page) => ({
        messages: mergeGroupMessages(messages, page.messages),
        cursor: page.nextCursor ?? null,
        hasMore: page.hasMore,
      }))
    } catch (failure) {
      appLogger.error('[Groups] 加载更多群消息失败', { error: failureText(failure) })
      toast.error('更早的消息没有取到，请稍后重试')
    }
    this.set({ isLoadingMore: false })
  }

  /** Loads an old message into the list. Returns false if it no longer exists or could not be loaded. */
  find = async (messageId: string): Promise<boolean> => {
    try {
      const around = GroupsApi.getMessagesAround(this.options.groupId, messageId)
      await this.take(around, this.joinAround)
    } catch (failure) {
      appLogger.warn('[Groups] 跳转引用原消息失败', { error: failureText(failure), messageId })
    }
    return this.store.getState().messages.some(({ id }) => id === messageId)
  }

  private joinAround = (held: LoadedMessages, page: GroupMessagePage): LoadedMessages =>
    mergeMessagesAround(held, this.startOf(page))

  refreshLatestGroupMessages = async (): Promise<void> => {
    try {
      const { groupId, focusId } = this.options
      // If the user is reading around an old message, the newest ones would replace what they are reading. So the
      // messages around `lastRead`, the last loaded message, are added instead.
      let lastRead: GroupMessage | undefined
      await this.take(this.requestMissed(), (held, page) => {
        if (focusId && isFarFrom(held, page)) lastRead = held.messages.at(-1)
        return lastRead ? held : mergeNewestPage(held, page)
      })
      if (lastRead) await this.take(GroupsApi.getMessagesAround(groupId, lastRead.id), this.joinAround)
      this.set({ isOffline: false, hasFailed: false })
      void this.markRead()
    } catch (failure) {
      appLogger.warn('[Groups] 重连后补齐消息失败', { error: failureText(failure) })
    }
  }

  /** Requests the newest messages. If there is a gap between them and the loaded ones, it requests more of them. */
  private async requestMissed(): Promise<GroupMessagePage> {
    const { groupId } = this.options
    const page = await GroupsApi.getMessages(groupId, undefined, KEPT_MESSAGES)
    const { messages, isLoading } = this.store.getState()
    const known = new Set(messages.map(({ id }) => id))
    const isJoined = !page.hasMore || isLoading || page.messages.some(({ id }) => known.has(id))
    return isJoined || !known.size ? page : GroupsApi.getMessages(groupId, undefined, MISSED)
  }

  sendMessage = async (input: GroupMessageInput): Promise<GroupMessage> => {
    const sent = await GroupsApi.sendMessage(this.options.groupId, input, this.store.getState().messages)
    // The event stream may already have delivered the message, with newer read receipts. That version must stay.
    this.change((messages) =>
      messages.some(({ id }) => id === sent.id) ? messages : upsertGroupMessage(messages, sent),
    )
    return sent
  }

  recallMessage = async (messageId: string): Promise<void> => {
    const recalled = await GroupsApi.recallMessage(this.options.groupId, messageId)
    this.change((messages) => upsertGroupMessage(messages, recalled))
  }

  /**
   * Called when files were moved into or out of the private space, or deleted. Files that became private are removed
   * from the list at once. Otherwise the newest messages are loaded again, because only the server knows their content.
   */
  followPrivacy = (change: PrivacyChange): void => {
    if (!change.fileIds.length) return
    if (change.privacy && !change.isDeleted) this.change((messages) => withoutPrivateFiles(messages, change))
    else void this.refreshLatestGroupMessages()
  }

  private handleEvent({ type, data }: GroupStreamEvent): void {
    const fields = (data ?? {}) as Fields
    const message = data as GroupMessage | undefined
    switch (type) {
      case 'message_created':
        if (!message?.id) return
        this.receive(message)
        if (message.role === 'assistant') this.answer.end()
        else if (message.author?.id !== this.options.userId) void this.markRead()
        return
      case 'message_recalled':
        if (message?.id) this.receive(message)
        return
      case 'message_deleted':
        return this.change((messages) => withoutMessage(messages, fields.messageId ?? ''))
      case 'group_updated':
        return this.onGroupUpdated()
      case 'ai_started':
        return this.answer.begin(fields)
      case 'ai_delta':
        return this.answer.addWords(fields.delta)
      case 'ai_completed':
        if (message?.id) this.receive(message)
        this.answer.end()
        // The user has read the answer while it was being written.
        void this.markRead()
        return
      case 'ai_stopped':
        appLogger.info('[Groups] 小汐回复已被停止', { requestedBy: fields.requestedBy })
        toast.info('小汐已停止回复', { id: 'group-answer-stopped' })
        // Only the user's own request ends here. If another member's answer was stopped, the user's question may still
        // be waiting.
        if (!fields.requestedBy || fields.requestedBy === this.options.userId) this.answer.leave()
        return this.answer.end()
      case 'ai_failed':
        return this.answer.fail(fields.message)
    }
  }

  /**
   * Adds or updates a message. A new one that is older than all loaded messages is ignored, because there would be a
   * gap between them.
   */
  private receive(message: GroupMessage): void {
    this.change((messages) => {
      const isKnown = messages.some(({ id }) => id === message.id)
      const isBefore = this.store.getState().hasMore && message.createdAt < (messages[0]?.createdAt ?? '')
      return isBefore && !isKnown ? messages : upsertGroupMessage(messages, message)
    })
  }

  /**
   * Loads the messages that arrived between the first response and the opening of the stream, or while the stream was
   * interrupted. In that time the group's name or members may have changed, too.
   */
  private catchUp(): void {
    const isFirst = !this.hasOpenedStream
    this.hasOpenedStream = true
    if (isFirst && this.options.focusId) return
    if (!isFirst) {
      this.answer.handleReconnect()
      this.onGroupUpdated()
    }
    void this.refreshLatestGroupMessages()
  }

  private reportStream(failure: Error): void {
    const error = failureText(failure)
    if (isTransientNetworkError(failure)) appLogger.debug('[Groups] 群事件流断开（自动重连）', { error })
    else appLogger.warn('[Groups] 群事件流异常', { error })
    // The user was removed, or the group was dissolved, so the group is loaded again to find out.
    if (/Stream error: 40[34]/.test(error)) this.onGroupUpdated()
  }

  /** Marks the messages as read. If more arrive during the request, one further request is enough for all of them. */
  private async markRead(): Promise<void> {
    const isRunning = this.reading !== undefined
    this.reading = 'due'
    if (isRunning) return
    while (this.reading === 'due' && this.isVisible) {
      this.reading = 'running'
      try {
        await GroupsApi.markRead(this.options.groupId)
        notifyGroupsBadgeRefresh()
      } catch {
        // Not repeated: the next message, or the user's return to the room, marks these messages as read too.
      }
    }
    this.reading = undefined
  }

  private async take<Page>(
    request: Promise<Page>,
    merge: (held: LoadedMessages, page: Page) => LoadedMessages,
  ): Promise<void> {
    const changes: Change[] = []
    this.changesDuringRequests.add(changes)
    try {
      const page = await request
      if (this.isClosed) return
      const taken = merge(this.store.getState(), page)
      this.set({ ...taken, messages: changes.reduce((messages, change) => change(messages), taken.messages) })
    } finally {
      this.changesDuringRequests.delete(changes)
    }
  }

  private change(change: Change): void {
    this.changesDuringRequests.forEach((changes) => changes.push(change))
    this.set({ messages: change(this.store.getState().messages) })
  }

  private set(changes: Partial<GroupRoomState>): void {
    if (!this.isClosed) this.store.setState(changes)
  }

  private saveSnapshotSoon(): void {
    clearTimeout(this.snapshotTimer)
    this.snapshotTimer = setTimeout(() => this.saveSnapshot(), SNAPSHOT_DELAY_MS)
  }

  private saveSnapshot(): void {
    clearTimeout(this.snapshotTimer)
    this.snapshotTimer = undefined
    const { groupId, userId, focusId } = this.options
    const state = this.store.getState()
    const isUpToDate = !state.isLoading && !state.isOffline && !state.hasFailed
    if (!userId || focusId || state.isOffline) return
    if (state.messages.length) void writeGroupSnapshot(groupId, userId, state)
    // All messages were deleted, so they must not reappear offline.
    else if (isUpToDate) void deleteGroupSnapshot(groupId).catch(() => undefined)
  }
}
