import type { GroupSummary } from '@/services/GroupsApi'
import { timeOf } from './timeOf'
import { toPlainPreview } from './toPlainPreview'

export interface SidebarGroupItem {
  id: string
  name: string
  avatar?: string | null
  memberCount: number
  unreadCount: number
  preview: string
  activeAt: string
  path: string
}

const SHOWN = 3

const activityTime = ({ lastMessageAt, createdAt }: GroupSummary): string => lastMessageAt || createdAt || ''

/** The groups with the most unread messages, then those with the latest activity. */
export const toGroupItems = (groups: readonly GroupSummary[]): SidebarGroupItem[] =>
  [...groups]
    .sort(
      (a, b) =>
        (b.unreadCount ?? 0) - (a.unreadCount ?? 0) ||
        (a.unreadCount ? 0 : timeOf(activityTime(b)) - timeOf(activityTime(a))),
    )
    .slice(0, SHOWN)
    .map((group) => {
      const { id, name, avatar, memberCount = 0, unreadCount = 0, lastMessagePreview } = group
      return {
        id,
        name,
        avatar,
        memberCount,
        unreadCount,
        preview: toPlainPreview(lastMessagePreview) || `${memberCount} 位成员，打个招呼吧`,
        activeAt: activityTime(group),
        path: `/group-chat?groupId=${encodeURIComponent(id)}`,
      }
    })
