import { AlarmClock, ChevronRight } from 'lucide-react'
import { useToday } from '@/core/activity/useToday'
import { formatTodayOrDateTime } from '@/core/text/dateTexts'
import type { ScheduleTask } from '@/services/ScheduleTasksApi'
import { Button } from '@/ui/form/Button'
import { Switch } from '@/ui/form/Switch'
import { InboxSection } from '../rows/InboxSection'
import { InboxStatus } from '../rows/InboxStatus'
import type { useScheduleRuns } from './useScheduleRuns'
import { useTaskSwitch } from './useTaskSwitch'

interface ScheduleSectionProps {
  schedule: ReturnType<typeof useScheduleRuns>
  isOpen: boolean
  onToggle: () => void
  onManage: () => void
  onOpenRule: (rule: ScheduleTask) => void
}

const SHOWN = 2

/** The section for scheduled tasks in the task list: shows the next ones, and leads to all of them. */
export function ScheduleSection({ schedule, isOpen, onToggle, onManage, onOpenRule }: ScheduleSectionProps) {
  const { rules } = schedule
  const { isSwitching, switchTask } = useTaskSwitch('定时任务更新失败')
  const today = useToday()
  const next = findNextRule(rules ?? [])
  const shown = [...(next ? [next] : []), ...(rules ?? []).filter((rule) => rule !== next)].slice(0, SHOWN)
  return (
    <InboxSection
      icon={<AlarmClock size={20} strokeWidth={1.5} aria-hidden />}
      label="定时安排"
      summary={summarize(rules, next, today)}
      isOpen={isOpen}
      onToggle={onToggle}
    >
      <ul aria-label="定时规则" className="divide-y divide-border border-y border-border empty:border-b-0">
        {shown.map((rule) => (
          <li key={rule.id} className="flex items-center gap-3">
            <button
              type="button"
              onClick={() => onOpenRule(rule)}
              className="flex min-h-row min-w-0 grow items-center gap-2 py-2 text-left"
            >
              <span className="min-w-0 grow">
                <span className="block truncate md:text-sm">{rule.title}</span>
                <span className="block truncate text-xs text-muted-foreground tabular-nums">
                  {describeRule(rule, today)}
                </span>
              </span>
              <ChevronRight size={16} aria-hidden className="shrink-0 text-muted-foreground" />
            </button>
            <Switch
              aria-label={`${rule.enabled ? '停用' : '启用'}${rule.title}`}
              checked={rule.enabled}
              disabled={isSwitching}
              onCheckedChange={() => switchTask(rule)}
            />
          </li>
        ))}
      </ul>
      <InboxStatus items={rules} query={schedule} empty="还没有自建定时任务" />
      <div className="-mr-2 flex justify-end pt-2">
        <Button variant="link" size="sm" onClick={onManage}>
          管理定时
        </Button>
      </div>
    </InboxSection>
  )
}

const nextTimeOf = ({ enabled, nextRunAt }: ScheduleTask): number =>
  (enabled && nextRunAt && Date.parse(nextRunAt)) || Infinity

export function findNextRule(rules: readonly ScheduleTask[]): ScheduleTask | undefined {
  const next = [...rules].sort((a, b) => nextTimeOf(a) - nextTimeOf(b) || 0)[0]
  return next && nextTimeOf(next) < Infinity ? next : undefined
}

function summarize(rules: readonly ScheduleTask[] | undefined, next: ScheduleTask | undefined, today: string): string {
  if (next) return `${formatTodayOrDateTime(next.nextRunAt!, today)} · ${next.title}`
  return rules?.length && rules.every(({ enabled }) => !enabled) ? '定时规则均已暂停' : '查看定时规则与执行记录'
}

export function describeRule({ enabled, nextRunAt, scheduleText }: ScheduleTask, today: string): string {
  if (!enabled) return `已暂停 · ${scheduleText}`
  const time = nextRunAt && formatTodayOrDateTime(nextRunAt, today)
  if (!time) return scheduleText
  // The result begins with the time already, so the time at the end of `scheduleText` is removed.
  return [time, scheduleText.replace(/\s\d{1,2}:\d{2}$/, '')].filter(Boolean).join(' · ')
}
