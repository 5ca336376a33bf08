import { toast } from 'sonner'
import type { ScheduleTask } from '@/services/ScheduleTasksApi'
import { useSheetState } from '../rows/useSheetState'
import { ScheduledTaskEditorSheet } from './ScheduledTaskEditorSheet'
import { ScheduledTaskRunsSheet, type ChosenRuns } from './ScheduledTaskRunsSheet'
import { ScheduleRuleSheet } from './ScheduleRuleSheet'

/** The sheets for scheduled tasks, for a pane that lists them among other tasks. */
export function useScheduleOverlays(isActive: boolean) {
  const [runsOf, openRuns] = useSheetState<ChosenRuns>(isActive)
  const [rule, openRule] = useSheetState<ScheduleTask>(isActive)
  const [edited, setEdited] = useSheetState<{ task?: ScheduleTask }>(isActive)
  const edit = (task: ScheduleTask | undefined) => {
    if (task) setEdited({ task })
    else toast.error('定时任务加载失败，请稍后重试')
  }
  return {
    openRuns,
    openRule,
    create: () => setEdited({}),
    edit,
    overlays: (
      <>
        <ScheduledTaskRunsSheet task={runsOf} onClose={() => openRuns(undefined)} />
        <ScheduleRuleSheet task={rule} onClose={() => openRule(undefined)} onViewRuns={openRuns} onEdit={edit} />
        <ScheduledTaskEditorSheet open={!!edited} {...edited} onClose={() => setEdited(undefined)} />
      </>
    ),
  }
}
