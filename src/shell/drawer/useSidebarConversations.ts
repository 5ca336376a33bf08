import { useEffect, useState, useSyncExternalStore } from 'react'
import { useToday } from '@/core/activity/useToday'
import { subscribeJobSeen } from '@/services/jobSeen'
import { useUnreadNotifications } from '@/services/notices/unreadNotifications'
import { buildPushItems } from './pushItems'
import { SidebarFeed } from './SidebarFeed'

/**
 * The drawer's tasks, groups and messages. They are loaded again whenever the drawer opens (`enabled`), and the earlier
 * ones are shown until the response arrives.
 */
export function useSidebarConversations({ enabled, userId }: { enabled: boolean; userId?: string }) {
  const [feed] = useState(() => new SidebarFeed())
  const { tasks, groups, briefings, digest, pendingInviteCount, isLoading } = useSyncExternalStore(
    feed.subscribe,
    feed.getState,
  )
  const { items, unreadCount } = useUnreadNotifications({ enabled, userId })
  const today = useToday()
  useEffect(() => {
    if (enabled) void feed.load()
  }, [feed, enabled])
  useEffect(() => subscribeJobSeen(feed.reviewSeen), [feed])

  return {
    tasks,
    groups,
    pushes: buildPushItems({ notifications: items, briefings: briefings ?? [], digest, today }),
    arePushesKnown: briefings !== undefined,
    unreadPushCount: unreadCount,
    pendingInviteCount,
    loading: isLoading,
    /** A task in the list is running, or has a result that the user hasn't viewed yet. */
    isTaskPollDue: enabled && !!tasks?.some(({ needsAction, unviewed }) => needsAction || unviewed),
    pollTasks: () => feed.pollTasks(),
    reload: () => void feed.load(),
  }
}
