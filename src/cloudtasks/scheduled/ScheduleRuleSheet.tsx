import { History, Pencil } from 'lucide-react'
import type { ScheduleTask } from '@/services/ScheduleTasksApi'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { ActionSheetOption } from '../rows/ActionSheetOption'

interface ScheduleRuleSheetProps {
  task?: ScheduleTask
  onClose: () => void
  onViewRuns: (task: ScheduleTask) => void
  onEdit: (task: ScheduleTask) => void
}

/** The request and schedule of a scheduled task, with actions for it. */
export function ScheduleRuleSheet({ task, onClose, onViewRuns, onEdit }: ScheduleRuleSheetProps) {
  const closeAnd = (next: (task: ScheduleTask) => void) => () => {
    onClose()
    next(task!)
  }
  return (
    <BottomSheet open={!!task} onClose={onClose} title={task?.title} subtitle={task?.scheduleText}>
      {task?.requirement && <p className="pb-3 text-sm wrap-anywhere whitespace-pre-line">{task.requirement}</p>}
      <div className="-mx-2 grid">
        <ActionSheetOption icon={History} label="查看执行记录" onClick={closeAnd(onViewRuns)} />
        <ActionSheetOption icon={Pencil} label="编辑定时任务" onClick={closeAnd(onEdit)} />
      </div>
    </BottomSheet>
  )
}
