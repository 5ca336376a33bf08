import { useEffect } from 'react'
import { create } from 'zustand'
import { usePolling } from '@/core/activity/usePolling'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { TrackingApi, type AssistantNotifications } from '../TrackingApi'

export interface UnreadNotificationItem {
  /** Identifies the item when it is marked as read. */
  key: string
  kind: string
  id: string
  noticeType?: string
  content?: string
  createdAt?: string
}

type Snapshot = AssistantNotifications<UnreadNotificationItem>

interface Cache {
  userId: string
  data: Snapshot
  fetchedAt: number
}

const FRESH_MS = 5_000
const POLL_MS = 60_000
const DIARY_PREFIX = 'diary:'

export const diaryNotificationKey = (id: string): string => DIARY_PREFIX + id
export const noticeNotificationKey = (id: string): string => `notice:${id}`
export const suggestionNotificationKey = (id: string): string => `suggestion:${id}`

/** Shared by all components that show notifications. */
const useUnreadCache = create<{ cache: Cache | null }>()(() => ({ cache: null }))

let loading: { userId: string; request: Promise<void> } | undefined

/** Running requests that mark notifications as read. */
const marking = new Set<Promise<unknown>>()
/** Counts the calls of `markNotificationsRead`, so that `loadAfterMarks` recognises a response from before a call. */
let marks = 0

/**
 * Waits until no request is marking notifications as read, and then loads the unread ones. An earlier response would
 * still contain the marked ones and increase the badge again.
 */
async function loadAfterMarks(isWanted: () => boolean): Promise<Snapshot> {
  while (marking.size) await Promise.all(marking)
  const marksBefore = marks
  const data = await TrackingApi.getUnreadNotifications<UnreadNotificationItem>()
  return marks === marksBefore || !isWanted() ? data : loadAfterMarks(isWanted)
}

function loadUnreadNotifications(userId: string, force: boolean): Promise<void> {
  if (loading?.userId === userId) return loading.request
  const { cache } = useUnreadCache.getState()
  if (!force && cache?.userId === userId && Date.now() - cache.fetchedAt < FRESH_MS) return Promise.resolve()
  // A late response for the previous user must not replace the notifications of the current one.
  const isWanted = () => loading?.request === request
  const request: Promise<void> = Promise.resolve()
    .then(() => loadAfterMarks(isWanted))
    .then((data) => {
      if (isWanted()) useUnreadCache.setState({ cache: { userId, data, fetchedAt: Date.now() } })
    })
    .catch((failure: unknown) => appLogger.warnUnlessTransient('[UnreadNotifications] 未读通知加载失败', failure))
    .finally(() => {
      if (isWanted()) loading = undefined
    })
  loading = { userId, request }
  return request
}

interface UnreadOptions {
  enabled: boolean
  poll?: boolean
  userId?: string | null
}

/** What the assistant did without being asked and the user has not seen yet. */
export function useUnreadNotifications({ enabled, poll = false, userId }: UnreadOptions) {
  const cache = useUnreadCache((store) => store.cache)
  useEffect(() => {
    if (enabled && userId) void loadUnreadNotifications(userId, false)
  }, [enabled, userId])
  usePolling({
    enabled: enabled && poll && !!userId,
    intervalMs: POLL_MS,
    pollImmediately: false,
    scopeKey: userId ?? undefined,
    onPoll: () => loadUnreadNotifications(userId!, true),
  })
  const data = userId && cache?.userId === userId ? cache.data : undefined
  return {
    unreadCount: data?.unreadCount ?? 0,
    items: data?.items ?? [],
    seenAt: data?.seenAt ?? null,
    asOf: data?.asOf ?? null,
    refresh: () => {
      if (userId) void loadUnreadNotifications(userId, true)
    },
  }
}

export const markNotificationRead = (userId: string, key: string): Promise<string[]> =>
  markNotificationsRead(userId, [key])

/** Decreases the unread count at once. Returns the keys that could not be marked on the server. */
export async function markNotificationsRead(userId: string, wanted: readonly string[]): Promise<string[]> {
  const keys = [...new Set(wanted.filter(Boolean))]
  if (!keys.length) return []
  const counted = keys.filter((key) => !key.startsWith(DIARY_PREFIX)).length
  const removed = removeFromCache(userId, keys)
  const sending = Promise.all(keys.map(sendMark))
  marks += 1
  marking.add(sending)
  const answers = await sending
  marking.delete(sending)
  const failed = answers.flatMap((answer) => answer ?? [])
  if (failed.length)
    appLogger.warn('[UnreadNotifications] 单条已读同步失败', {
      keys: failed.map(({ key }) => key),
      error: failureText(failed[0]!.reason),
    })
  // The badge is wrong if marking has failed, or if a marked notification wasn't loaded on this device. So load the
  // count again.
  if (failed.length ? counted > 0 : removed < counted) void loadUnreadNotifications(userId, true)
  return failed.map(({ key }) => key)
}

const sendMark = (key: string) =>
  TrackingApi.markNotificationSeen(key).then(
    () => undefined,
    (reason: unknown) => ({ key, reason }),
  )

function removeFromCache(userId: string, keys: readonly string[]): number {
  const { cache } = useUnreadCache.getState()
  if (cache?.userId !== userId) return 0
  const items = cache.data.items.filter(({ key }) => !keys.includes(key))
  const removed = cache.data.items.length - items.length
  if (removed) {
    const unreadCount = Math.max(0, cache.data.unreadCount - removed)
    useUnreadCache.setState({ cache: { userId, data: { ...cache.data, items, unreadCount }, fetchedAt: Date.now() } })
  }
  return removed
}
