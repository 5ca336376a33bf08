import { toast } from 'sonner'
import { ScheduleTasksApi, type ScheduleTask } from '@/services/ScheduleTasksApi'
import { useBusy } from '@/ui/form/useBusy'

/** Switches timed tasks on and off, one at a time: of two quick taps the second does nothing. */
export function useTaskSwitch(failed: string) {
  const { isBusy, run } = useBusy()
  const switchTask = async ({ id, enabled }: ScheduleTask) => {
    const hasWorked = await run(() => ScheduleTasksApi.update(id, { enabled: !enabled }), failed)
    if (hasWorked) toast.success(enabled ? '已停用' : '已启用')
  }
  return { isSwitching: isBusy, switchTask: (task: ScheduleTask) => void switchTask(task) }
}
