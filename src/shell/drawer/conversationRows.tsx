import { Check, ChevronRight, HeartHandshake, Moon, Sun, Sunrise } from 'lucide-react'
import type { ReactNode } from 'react'
import { useToday } from '@/core/activity/useToday'
import { formatRelativeDayShort } from '@/core/text/dateTexts'
import {
  VelmorineCloudPc,
  VelmorineHabit,
  VelmorineInsight,
  VelmorineMemory,
  VelmorineNotification,
  VelmorineTask,
  VelmorineTodo,
} from '@/ui/icons/brandIcons'
import { CountBadge } from '@/ui/page/CountBadge'
import type { SidebarGroupItem } from './groupItems'
import type { SidebarPushItem } from './pushItems'
import { SidebarRow } from './SidebarRow'
import type { SidebarTaskItem } from './taskItems'

export function TaskRow({ task, onOpen }: { task: SidebarTaskItem; onOpen: () => void }) {
  const { id, title, preview, activeAt, status, statusLabel, needsAction, unviewed } = task
  return (
    <SidebarRow
      data-task-id={id}
      tone={unviewed ? 'warning' : 'primary'}
      mark={
        <>
          {unviewed ? <Check size={18} aria-hidden /> : <VelmorineTask size={20} tone="mono" aria-hidden />}
          {status === 'running' && (
            <span className="absolute inset-0 animate-spin rounded-full border-2 border-primary-line border-t-primary motion-reduce:animate-none" />
          )}
        </>
      }
      title={title}
      preview={preview}
      time={formatRelativeDayShort(activeAt, useToday())}
      state={
        unviewed ? (
          <StateChip>
            <span className="size-1.5 rounded-full bg-badge" />
            待查看
          </StateChip>
        ) : (
          needsAction && <StateChip>{statusLabel}</StateChip>
        )
      }
      onClick={onOpen}
    />
  )
}

const StateChip = ({ children }: { children: ReactNode }) => (
  <span className="flex h-4.5 items-center gap-1 rounded-full bg-fill px-1.5 text-2xs">{children}</span>
)

export function GroupRow({ group, onOpen }: { group: SidebarGroupItem; onOpen: () => void }) {
  const { name, avatar, preview, activeAt, unreadCount } = group
  return (
    <SidebarRow
      mark={
        avatar ? (
          <img src={avatar} alt="" loading="lazy" className="size-full rounded-full object-cover" />
        ) : (
          <span aria-hidden className="text-sm font-semibold">
            {Array.from(name)[0] ?? '群'}
          </span>
        )
      }
      title={name}
      preview={preview}
      time={formatRelativeDayShort(activeAt, useToday())}
      state={unreadCount > 0 ? <CountBadge count={unreadCount} /> : <ChevronRight size={14} aria-hidden />}
      onClick={onOpen}
    />
  )
}

export function PushRow({ push, onOpen }: { push: SidebarPushItem; onOpen: () => void }) {
  const { title, preview, time, unreadKey } = push
  return (
    <SidebarRow
      data-unread={!!unreadKey}
      tone={unreadKey ? 'news' : 'primary'}
      mark={
        <>
          {pushIcon(push)}
          {unreadKey && <span className="absolute top-0 right-0 size-2 rounded-full bg-badge ring-2 ring-card" />}
        </>
      }
      title={
        <>
          {title}
          {unreadKey && <span className="sr-only">（未读）</span>}
        </>
      }
      preview={preview}
      time={time}
      onClick={onOpen}
    />
  )
}

const LINE = { size: 18, 'aria-hidden': true } as const
const BRAND = { size: 20, tone: 'mono', 'aria-hidden': true } as const

const NOTICE_ICONS: Partial<Record<string, ReactNode>> = {
  morning_greeting: <Sunrise {...LINE} />,
  evening_review: <Moon {...LINE} />,
  daily_digest: <VelmorineMemory {...BRAND} />,
  schedule_task: <VelmorineTask {...BRAND} />,
  system_schedule_paused: <VelmorineTask {...BRAND} />,
  async_task: <VelmorineTask {...BRAND} />,
  mood_support: <HeartHandshake {...LINE} />,
  reactivation_notice: <HeartHandshake {...LINE} />,
  cloud_pc_disk_expiry: <VelmorineCloudPc {...BRAND} />,
  todo_reminder: <VelmorineTodo {...BRAND} />,
  habit_reminder: <VelmorineHabit {...BRAND} />,
}

function pushIcon({ source, kind, noticeType = '' }: SidebarPushItem): ReactNode {
  if (source === 'suggestion') return <VelmorineInsight {...BRAND} />
  if (source === 'notice') return NOTICE_ICONS[noticeType] ?? <VelmorineNotification {...BRAND} />
  if (kind === 'digest') return <VelmorineMemory {...BRAND} />
  return kind === 'morning' ? <Sun {...LINE} /> : <Moon {...LINE} />
}
