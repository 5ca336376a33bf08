import { Clock } from 'lucide-react'
import { useEffect, useState } from 'react'
import { usePathname } from 'wouter/use-browser-location'
import { CARD_STACK, CardHead, CardStep } from '@/chat/cards/CardParts'
import type { ChatCardProps } from '@/chat/cards/ChatCard'
import { IconTile } from '@/chat/cards/content/IconTile'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { useToday } from '@/core/activity/useToday'
import { isNotFound } from '@/core/http/ApiError'
import { appRouter } from '@/core/navigation/appRouter'
import { formatTodayOrDateTime } from '@/core/text/dateTexts'
import { ScheduleTasksApi, type ScheduleTask } from '@/services/ScheduleTasksApi'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { scheduledTaskHref } from './scheduledTaskHref'

function scheduleLine({ triggerType, enabled, scheduleText, nextRunAt }: ScheduleTask, today: string): string {
  if (triggerType === 'event' || !enabled) return scheduleText
  return `${scheduleText} · 下次 ${nextRunAt ? formatTodayOrDateTime(nextRunAt, today) || nextRunAt : '事件触发'}`
}

/** A scheduled task that the assistant has set up, in its current state. */
export function ScheduleTaskCard({ card: given, inChat }: ChatCardProps<ScheduleTask & { remainingSlots?: number }>) {
  const [fresh, setFresh] = useState<ScheduleTask>()
  const [goneId, setGoneId] = useState<string>()
  const path = usePathname()
  const today = useToday()
  const { id, remainingSlots } = given
  // The user may change the task on another page, and the time of its next run changes from day to day. So the task is
  // loaded again after each navigation and at midnight.
  useEffect(() => {
    let isWanted = true
    ScheduleTasksApi.get(id).then(
      (task) => isWanted && setFresh(task),
      (failure: unknown) => isWanted && isNotFound(failure) && setGoneId(id),
    )
    return () => {
      isWanted = false
    }
  }, [id, path, today])
  const task = fresh?.id === id ? fresh : given
  return (
    <MessageCardShell inChat={inChat} className={CARD_STACK} deleted={goneId === id}>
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
