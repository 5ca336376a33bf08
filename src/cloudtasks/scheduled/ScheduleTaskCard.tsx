import { Clock } from 'lucide-react'
import { CARD_STACK, CardHead, CardStep } from '@/chat/cards/CardParts'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { IconTile } from '@/chat/cards/content/IconTile'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { useToday } from '@/core/activity/useToday'
import { appRouter } from '@/core/navigation/appRouter'
import { formatTodayOrDateTime } from '@/core/text/dateTexts'
import type { ScheduleTask } from '@/services/ScheduleTasksApi'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { scheduledTaskHref } from './scheduledTaskHref'

function scheduleLine({ triggerType, enabled, scheduleText, nextRunAt }: ScheduleTask, today: string): string {
  if (triggerType === 'event' || !enabled) return scheduleText
  return `${scheduleText} · 下次 ${nextRunAt ? formatTodayOrDateTime(nextRunAt, today) || nextRunAt : '事件触发'}`
}

/** A scheduled task that the assistant has set up. */
export function ScheduleTaskCard({ card: task, inChat }: ChatCardProps<ScheduleTask & { remainingSlots?: number }>) {
  const today = useToday()
  const { id, remainingSlots } = task
  return (
    <MessageCardShell inChat={inChat} className={CARD_STACK}>
      <CardHead
        icon={<IconTile icon={Clock} />}
        title={task.title}
        mark={task.enabled ? <StatusBadge tone="good">已开启</StatusBadge> : <StatusBadge>已停用</StatusBadge>}
        line={scheduleLine(task, today)}
      />
      {typeof remainingSlots === 'number' && (
        <p className="text-xs text-muted-foreground tabular-nums">还可创建 {remainingSlots} 个定时任务</p>
      )}
      <CardStep onClick={() => appRouter.push(scheduledTaskHref(id))}>管理定时任务</CardStep>
    </MessageCardShell>
  )
}
