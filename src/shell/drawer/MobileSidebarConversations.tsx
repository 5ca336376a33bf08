/*
 * Renders the conversation part of the drawer as three sections. `useSidebarConversations`
 * supplies the lists, the counts and the functions that reload or poll, and the sections turn the
 * lists into rows. A press on a row or a section's action leaves through `onNavigate`. While a
 * task poll is due, a component without output is mounted to do the polling.
 */
import { usePolling } from '@/core/activity/usePolling'
import { markNotificationRead } from '@/services/notices/unreadNotifications'
import { useAssistantNotificationCount } from '../navigation/assistantCount'
import { GroupRow, PushRow, TaskRow } from './conversationRows'
import type { SidebarPushItem } from './pushItems'
import { SidebarSection } from './SidebarSection'
import { useSidebarConversations } from './useSidebarConversations'

const TASK_POLL_MS = 5_000

interface MobileSidebarConversationsProps {
  enabled: boolean
  userId?: string
  onNavigate: (path: string) => void
}

/** The three most relevant tasks, groups and messages from the assistant. */
export function MobileSidebarConversations({ enabled, userId, onNavigate }: MobileSidebarConversationsProps) {
  const { unviewedJobs } = useAssistantNotificationCount()
  // An undefined `tasks` or `groups` is passed on as `hasFailed`, an empty array is not, so a
  // section can tell a failure from an empty list. `pushes` is always an array here, so
  // `arePushesKnown` has to carry that difference.
  const { tasks, groups, pushes, arePushesKnown, unreadPushCount, pendingInviteCount, ...feed } =
    useSidebarConversations({ enabled, userId })
  // The three sections share this one reload for their retry.
  const { loading, isTaskPollDue, pollTasks, reload: onRetry } = feed

  // Marking the message as read isn't awaited, so it doesn't hold up the navigation. It is skipped
  // for a message without `unreadKey` and while no user is known.
  const openPush = ({ unreadKey, path }: SidebarPushItem) => {
    if (unreadKey && userId) void markNotificationRead(userId, unreadKey)
    onNavigate(path)
  }
  return (
    <>
      {isTaskPollDue && <TaskPoll onPoll={pollTasks} />}
      <SidebarSection
        title="任务"
        badge={unviewedJobs}
        badgeLabel={`待查看任务，${unviewedJobs} 个`}
        onBadgeClick={() => onNavigate('/tasks?tab=unviewed')}
        action="全部"
        onAction={() => onNavigate('/goals?seg=tasks&taskview=all')}
        loading={loading}
        empty="还没有任务会话"
        hasFailed={!tasks}
        onRetry={onRetry}
      >
        {(tasks ?? []).map((task) => (
          <TaskRow key={task.id} task={task} onOpen={() => onNavigate(task.path)} />
        ))}
      </SidebarSection>
      <SidebarSection
        title="群组"
        badge={pendingInviteCount}
        action="全部"
        onAction={() => onNavigate('/groups')}
        loading={loading}
        empty="还没有群组"
        hasFailed={!groups}
        onRetry={onRetry}
      >
        {(groups ?? []).map((group) => (
          <GroupRow key={group.id} group={group} onOpen={() => onNavigate(group.path)} />
        ))}
      </SidebarSection>
      <SidebarSection
        title="管家推送"
        badge={unreadPushCount}
        action="聊天"
        onAction={() => onNavigate('/')}
        loading={loading}
        empty="今天还没有管家推送"
        hasFailed={!arePushesKnown}
        onRetry={onRetry}
      >
        {pushes.map((push) => (
          <PushRow key={push.id} push={push} onOpen={() => openPush(push)} />
        ))}
      </SidebarSection>
    </>
  )
}

/**
 * Only mounted while polling is needed. If `enabled` was switched on and off instead, `usePolling` would send a request
 * each time the drawer opens, although the drawer loads the tasks then anyway.
 */
function TaskPoll({ onPoll }: { onPoll: () => Promise<void> }) {
  // The first poll comes only after the interval, because the tasks have just been loaded when
  // this is mounted.
  usePolling({ enabled: true, intervalMs: TASK_POLL_MS, pollImmediately: false, onPoll })
  return null
}
