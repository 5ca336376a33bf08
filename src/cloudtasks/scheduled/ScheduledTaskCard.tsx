import { Monitor } from 'lucide-react'
import { useToday } from '@/core/activity/useToday'
import { formatMonthDayTime, formatTodayOrDateTime } from '@/core/text/dateTexts'
import type { ScheduleTask } from '@/services/ScheduleTasksApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Switch } from '@/ui/form/Switch'
import { Surface } from '@/ui/overlays/Surface'
import { runStatusLook } from './scheduleTables'

interface ScheduledTaskCardProps {
  task: ScheduleTask
  /** A switch is being saved, on this card or another one. */
  isSwitching: boolean
  isFocused: boolean
  onToggle: () => void
  onOpenRuns: () => void
  onOpenEdit: () => void
}

export function ScheduledTaskCard(props: ScheduledTaskCardProps) {
  const { task, isSwitching, isFocused, onToggle, onOpenRuns, onOpenEdit } = props
  const { id, title, scheduleText, requirement, enabled, targetType, runCount = 0 } = task
  const today = useToday()
  return (
    <Surface
      as="article"
      aria-label={title}
      data-schedule-task-id={id}
      className={cn('rounded-card p-card transition-shadow', isFocused && 'ring-2 ring-primary')}
    >
      <div className="flex items-start gap-3">
        <div className="min-w-0 grow">
          <h3 className="truncate font-semibold">{title}</h3>
          <p className="text-xs text-muted-foreground tabular-nums">{scheduleText}</p>
        </div>
        <Switch
          aria-label={enabled ? '停用任务' : '启用任务'}
          checked={enabled}
          disabled={isSwitching}
          onCheckedChange={onToggle}
        />
      </div>
      {requirement && <p className="mt-2 line-clamp-2 text-sm wrap-anywhere">{requirement}</p>}
      <div className="mt-2 flex flex-wrap items-center gap-x-1 gap-y-1">
        <p className="grow text-xs text-muted-foreground tabular-nums">
          {targetType === 'project_conversation' && (
            <>
              <Monitor size={13} aria-hidden className="mr-1 inline" />
              项目会话 ·{' '}
            </>
          )}
          {[nextRunText(task, today), lastRunText(task), `共 ${runCount} 次`].join(' · ')}
        </p>
        <span className="-mr-2 ml-auto flex">
          <Button variant="link" size="sm" onClick={onOpenRuns}>
            执行记录
          </Button>
          <Button variant="link" size="sm" onClick={onOpenEdit}>
            编辑
          </Button>
        </span>
      </div>
    </Surface>
  )
}

function nextRunText({ triggerType, enabled, nextRunAt }: ScheduleTask, today: string): string {
  if (triggerType === 'event') return '事件触发'
  if (!enabled) return '已暂停'
  return `下次 ${(nextRunAt && formatTodayOrDateTime(nextRunAt, today)) || '-'}`
}

function lastRunText({ lastRunAt, lastRunStatus }: ScheduleTask): string {
  const time = lastRunAt && formatMonthDayTime(lastRunAt)
  return time ? `${time} · ${lastRunStatus ? runStatusLook(lastRunStatus).label : ''}` : '尚未执行'
}
