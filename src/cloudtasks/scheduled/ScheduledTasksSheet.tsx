import { useState } from 'react'
import { toast } from 'sonner'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { SuggestionsCard } from '@/home/day/proactive/SuggestionsCard'
import type { AssistantSettings } from '@/services/AssistantSettings'
import type { ScheduleTask } from '@/services/ScheduleTasksApi'
import { SystemScheduleTasksSection } from '@/settings/assistant/care/SystemScheduleTasksSection'
import { useAssistantSettings } from '@/settings/assistant/data/useAssistantSettings'
import { KnownSettings } from '@/settings/assistant/form/KnownSettings'
import { Button } from '@/ui/form/Button'
import { VelmorineRoutine } from '@/ui/icons/brandIcons'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { CachedContentNotice } from '@/ui/overlays/offlineNotices'
import { ContentUnavailable } from '@/ui/page/ContentUnavailable'
import { EmptyState } from '@/ui/page/EmptyState'
import { ScheduledTaskCard } from './ScheduledTaskCard'
import { ScheduledTaskEditorSheet } from './ScheduledTaskEditorSheet'
import { ScheduledTaskRunsSheet, type ChosenRuns } from './ScheduledTaskRunsSheet'
import { ScheduledTaskTemplates } from './ScheduledTaskTemplates'
import type { SchedulePreset } from './scheduleTables'
import { useScheduledTasks } from './useScheduledTasks'
import { useScheduleFocus } from './useScheduleFocus'
import { useTaskSwitch } from './useTaskSwitch'

/** Everything that the assistant does on a schedule: its own jobs, suggestions, templates and the user's tasks. */
export const ScheduledTasksSheet = ({ onClose }: { onClose: () => void }) => (
  <BottomSheet open onClose={onClose} title="定时安排">
    <ScheduledTasksPanel />
  </BottomSheet>
)

function ScheduledTasksPanel() {
  const query = useScheduledTasks()
  const { tasks, remainingSlots, suggestions, refresh, error, isStale } = query
  const isOnline = useOnlineStatus()
  const assistant = useAssistantSettings()
  const { isSwitching, switchTask } = useTaskSwitch('操作失败')
  const [edited, setEdited] = useState<{ task?: ScheduleTask; preset?: SchedulePreset }>()
  const [runsOf, setRunsOf] = useState<ChosenRuns>()
  const focusedId = useScheduleFocus({
    tasks,
    isSettled: !!query.data && (!isStale || !!error || !isOnline),
    onOpenRuns: setRunsOf,
  })
  if (query.isInitialLoading)
    return (
      <p role="status" className="py-10 text-center text-sm text-muted-foreground">
        定时任务加载中…
      </p>
    )

  const create = (preset?: SchedulePreset) => {
    if (remainingSlots <= 0) toast.error('定时任务已达上限，先删掉一个再试')
    else setEdited({ preset })
  }
  const running = tasks.filter(({ enabled }) => enabled)
  const paused = tasks.filter(({ enabled }) => !enabled)
  const draw = (task: ScheduleTask) => (
    <ScheduledTaskCard
      key={task.id}
      task={task}
      isSwitching={isSwitching}
      isFocused={task.id === focusedId}
      onToggle={() => switchTask(task)}
      onOpenRuns={() => setRunsOf(task)}
      onOpenEdit={() => setEdited({ task })}
    />
  )
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-section">
      <p className="text-xs text-muted-foreground tabular-nums">
        {[
          query.data && `${running.length} 个自建任务`,
          assistant.isKnown && `${countSystemTasks(assistant.settings)} 个系统任务在跑`,
        ]
          .filter(Boolean)
          .join(' · ')}
      </p>
      {!isOnline && <CachedContentNotice />}
      <KnownSettings {...assistant}>
        <SystemScheduleTasksSection {...assistant} />
      </KnownSettings>
      <SuggestionsCard suggestions={suggestions} onChanged={() => void refresh({ force: true })} />
      <ScheduledTaskTemplates onPick={create} />
      {!query.data && (
        <ContentUnavailable failed="定时任务加载失败" failure={error} onRetry={() => void refresh({ force: true })} />
      )}
      <section aria-label="运行中" hidden={!query.data} className="grid gap-stack">
        <h2 className="flex justify-between px-1 text-xs text-muted-foreground tabular-nums">
          运行中<span>还可创建 {remainingSlots} 个</span>
        </h2>
        {running.map(draw)}
        {tasks.length === 0 ? (
          <EmptyState
            icon={VelmorineRoutine}
            title="还没有定时任务"
            hint="从上面的模板挑一个，或者自己写一句"
            action={<Button onClick={() => create()}>新建定时任务</Button>}
          />
        ) : (
          !running.length && (
            <p className="rounded-card border border-dashed border-border py-6 text-center text-sm text-muted-foreground">
              没有运行中的任务
            </p>
          )
        )}
      </section>
      {paused.length > 0 && (
        <section aria-label="已暂停" className="grid gap-stack">
          <h2 className="px-1 text-xs text-muted-foreground">已暂停</h2>
          {paused.map(draw)}
        </section>
      )}
      <ScheduledTaskEditorSheet open={!!edited} {...edited} onClose={() => setEdited(undefined)} />
      <ScheduledTaskRunsSheet task={runsOf} onClose={() => setRunsOf(undefined)} />
    </div>
  )
}

/** Settings that the user has never changed are undefined, and count as on. */
function countSystemTasks(settings: AssistantSettings): number {
  const isProactive = settings.enableProactivePush !== false
  const { enableMorningGreeting, enableEveningReview, enableAutoDiary, enableStarInsight } = settings
  return [
    isProactive && enableMorningGreeting !== false,
    isProactive && enableEveningReview !== false,
    enableAutoDiary !== false,
    enableStarInsight !== false,
  ].filter(Boolean).length
}
