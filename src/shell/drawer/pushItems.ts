import { chatMessageHref } from '@/core/navigation/chatLinks'
import { formatMonthDay, formatRelativeDayShort } from '@/core/text/dateTexts'
import type { DailyDigestSummary } from '@/services/DailyDigestApi'
import type { UnreadNotificationItem } from '@/services/notices/unreadNotifications'
import type { AssistantBriefing } from '@/services/TrackingApi'
import { timeOf } from './timeOf'
import { toPlainPreview } from './toPlainPreview'

type PushKind = 'morning' | 'digest' | 'evening' | 'notice'

export interface SidebarPushItem {
  id: string
  kind: PushKind
  source: 'suggestion' | 'notice' | 'fixed'
  noticeType?: string
  title: string
  preview: string
  time: string
  path: string
  /** The key of the unread notification that the row shows. */
  unreadKey?: string
}

interface PushSources {
  notifications: readonly UnreadNotificationItem[]
  briefings: readonly AssistantBriefing[]
  digest?: DailyDigestSummary
  today: string
}

const SHOWN = 3

const NOTICE_TYPE_LABELS: Partial<Record<string, string>> = {
  morning_greeting: '晨间简报',
  evening_review: '晚间复盘',
  daily_digest: '每日精选',
  schedule_task: '定时任务',
  system_schedule_paused: '系统任务已暂停',
  async_task: '云任务完成',
  mood_support: '心情关怀',
  reactivation_notice: '管家来信',
  farewell_notice: '管家留言',
  cloud_pc_disk_expiry: '磁盘提醒',
  todo_reminder: '待办提醒',
  habit_reminder: '打卡提醒',
}

const NOTICE_KINDS: Partial<Record<string, PushKind>> = {
  morning_greeting: 'morning',
  daily_digest: 'digest',
  evening_review: 'evening',
}

/** Unread notifications come first. The regular messages of the day fill the remaining rows. */
export function buildPushItems({ notifications, briefings, digest, today }: PushSources): SidebarPushItem[] {
  const unread = notifications.slice(0, SHOWN).map((notice) => toNoticePushItem(notice, today))
  const fixed = [
    toBriefingPushItem(briefings, 'morning_greeting', {
      kind: 'morning',
      title: '早报',
      empty: '今天的早报已送达',
      today,
    }),
    toDigestPushItem(briefings, today, digest),
    toBriefingPushItem(briefings, 'evening_review', {
      kind: 'evening',
      title: '晚间复盘',
      empty: '今天的晚间复盘已送达',
      today,
    }),
  ]
  const isNews = (item?: SidebarPushItem): item is SidebarPushItem =>
    !!item && !unread.some(({ kind }) => kind === item.kind)
  return [...unread, ...fixed.filter(isNews)].slice(0, SHOWN)
}

function toNoticePushItem(notice: UnreadNotificationItem, today: string): SidebarPushItem {
  const { key, kind, id, noticeType = '', content, createdAt = '' } = notice
  const shared = {
    id: key,
    unreadKey: key,
    preview: toPlainPreview(content) || '点开查看详情',
    time: formatRelativeDayShort(createdAt, today),
  }
  if (kind === 'suggestion')
    return { ...shared, kind: 'notice', source: 'suggestion', title: '待确认的建议', path: '/' }
  return {
    ...shared,
    kind: NOTICE_KINDS[noticeType] ?? 'notice',
    source: 'notice',
    noticeType,
    title: NOTICE_TYPE_LABELS[noticeType] ?? '系统通知',
    path: chatMessageHref(id),
  }
}

const latestOf = (briefings: readonly AssistantBriefing[], type: string): AssistantBriefing | undefined =>
  briefings
    .filter((briefing) => briefing.type === type)
    .reduce<AssistantBriefing | undefined>(
      (latest, briefing) => (latest && timeOf(briefing.sentAt) <= timeOf(latest.sentAt) ? latest : briefing),
      undefined,
    )

function toBriefingPushItem(
  briefings: readonly AssistantBriefing[],
  type: string,
  { kind, title, empty, today }: { kind: PushKind; title: string; empty: string; today: string },
): SidebarPushItem | undefined {
  const briefing = latestOf(briefings, type)
  return (
    briefing && {
      id: briefing.id,
      kind,
      source: 'fixed',
      title,
      preview: toPlainPreview(briefing.content) || empty,
      time: formatRelativeDayShort(briefing.sentAt, today),
      path: chatMessageHref(briefing.id),
    }
  )
}

/** The row of the daily digest, which is also shown on days without a new one. */
function toDigestPushItem(
  briefings: readonly AssistantBriefing[],
  today: string,
  digest?: DailyDigestSummary,
): SidebarPushItem {
  const waiting = digest?.status === 'ready' ? '今天的精选已更新，点开看看' : '管家每天为你挑一本书或一个 App'
  const announcements = briefings.filter(
    ({ cardType, cardEntityId }) => digest?.id && cardType === 'daily_digest' && cardEntityId === digest.id,
  )
  const announcement = latestOf(announcements, 'daily_digest') ?? latestOf(announcements, 'morning_greeting')
  return {
    id: digest?.id || 'daily-digest',
    kind: 'digest',
    source: 'fixed',
    title: '每日精选',
    preview: toPlainPreview(digest?.pushContent) || waiting,
    time: digestDay(today, digest?.date),
    path: announcement ? chatMessageHref(announcement.id) : '/daily-digest',
  }
}

function digestDay(today: string, date = ''): string {
  if (!date || date === today) return '今天'
  return formatMonthDay(date.slice(0, 10)) || date
}
