import { useState } from 'react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { ScheduleTasksApi, type ScheduleTask } from '@/services/ScheduleTasksApi'
import { ScheduledTaskEditorSheet } from './ScheduledTaskEditorSheet'
import { ScheduledTaskRunsSheet, type ChosenRuns } from './ScheduledTaskRunsSheet'
import { ScheduleRuleSheet } from './ScheduleRuleSheet'

/** The sheets of timed tasks for a pane that shows them among other things. */
export function useScheduleOverlays(isActive: boolean) {
  const [runsOf, openRuns] = useState<ChosenRuns>()
  const [rule, openRule] = useState<ScheduleTask>()
  const [edited, setEdited] = useState<{ task?: ScheduleTask }>()
  return {
    openRuns,
    openRule,
    create: () => setEdited({}),
    /** Reads it first: a row among the tasks knows only its name. */
    async edit(id: string) {
      try {
        setEdited({ task: await ScheduleTasksApi.get(id) })
      } catch (failure) {
        appLogger.error('[ScheduledTasks] load failed', { error: failureText(failure) })
        toast.error('定时任务加载失败，请稍后重试')
      }
    },
    overlays: (
      <>
        <ScheduledTaskRunsSheet task={isActive ? runsOf : undefined} onClose={() => openRuns(undefined)} />
        <ScheduleRuleSheet
          task={isActive ? rule : undefined}
          onClose={() => openRule(undefined)}
          onViewRuns={openRuns}
          onEdit={(task) => setEdited({ task })}
        />
        <ScheduledTaskEditorSheet open={isActive && !!edited} {...edited} onClose={() => setEdited(undefined)} />
      </>
    ),
  }
}
