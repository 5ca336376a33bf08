import { toast } from 'sonner'
import { ScheduleTasksApi, type ScheduleTask } from '@/services/ScheduleTasksApi'
import { useBusy } from '@/ui/form/useBusy'

/** Switches scheduled tasks on and off, one at a time: the second of two quick taps is ignored. */
export function useTaskSwitch(failed: string) {
  const { isBusy, run } = useBusy()
  const switchTask = async ({ id, enabled }: ScheduleTask) => {
    const hasWorked = await run(() => ScheduleTasksApi.update(id, { enabled: !enabled }), failed)
    if (hasWorked) toast.success(enabled ? '已停用' : '已启用')
  }
  return { isSwitching: isBusy, switchTask: (task: ScheduleTask) => void switchTask(task) }
}
