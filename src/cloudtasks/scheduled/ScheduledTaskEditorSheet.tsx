import { useState } from 'react'
import { toast } from 'sonner'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { createFormSaver } from '@/services/createFormSaver'
import { ScheduleTasksApi, type ScheduleTask, type ScheduleTaskRequest } from '@/services/ScheduleTasksApi'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { ScheduledTaskForm } from './ScheduledTaskForm'
import { isComplete, scheduleChanges, scheduleFormOf, scheduleRequestOf } from './scheduleForm'
import type { SchedulePreset } from './scheduleTables'

interface ScheduledTaskEditorSheetProps {
  open: boolean
  onClose: () => void
  /** The task to edit. Without one, a new task is created. */
  task?: ScheduleTask
  /** Initial values of a new task. */
  preset?: SchedulePreset
}

/** Creates, edits and deletes a scheduled task. */
export const ScheduledTaskEditorSheet = ({ open, ...props }: ScheduledTaskEditorSheetProps) =>
  open && <OpenEditor key={props.task?.id} {...props} />

function OpenEditor({ onClose, task, preset }: Omit<ScheduledTaskEditorSheetProps, 'open'>) {
  const [before] = useState(() => scheduleFormOf(task ?? (preset && { ...preset, triggerType: 'time' })))
  const [form, setForm] = useState(before)
  const saving = useFormDraft('scheduled-task', task?.id ?? preset?.title, form, setForm)
  const [changesOf] = useState(() => scheduleChanges(before))
  const [create] = useState(() => createFormSaver<ScheduleTaskRequest, ScheduleTask>(ScheduleTasksApi))
  const deleting = useBusy()
  const [isAsking, setIsAsking] = useState(false)
  const save = async () => {
    const write = () => (task ? ScheduleTasksApi.update(task.id, changesOf(form)) : create(scheduleRequestOf(form)))
    if (!(await saving.run(write, '保存失败'))) return
    toast.success(task ? '定时任务已更新' : '定时任务已创建')
    onClose()
  }
  const remove = async () => {
    if (!(await deleting.run(() => ScheduleTasksApi.remove(task!.id), '删除失败'))) return
    toast.success('定时任务已删除')
    onClose()
  }
  const [doing, action] = task ? ['保存中...', '保存修改'] : ['创建中...', '创建任务']
  return (
    <BottomSheet
      open
      isBusy={saving.isBusy || deleting.isBusy}
      onClose={onClose}
      title={task ? '编辑定时任务' : '新建定时任务'}
      footer={
        <div className="grid w-full gap-1">
          <Button size="lg" busy={saving.isBusy} disabled={!isComplete(form)} onClick={() => void save()}>
            {saving.isBusy ? doing : action}
          </Button>
          {task && (
            <Button
              variant="ghost"
              className="text-destructive"
              disabled={saving.isBusy}
              onClick={() => setIsAsking(true)}
            >
              删除任务
            </Button>
          )}
        </div>
      }
    >
      <ScheduledTaskForm form={form} onChange={(changes) => setForm((now) => ({ ...now, ...changes }))} />
      <DeleteConfirmDialog
        open={isAsking}
        onOpenChange={(isOpen) => {
          if (!deleting.isBusy) setIsAsking(isOpen)
        }}
        onConfirm={() => void remove()}
        isDeleting={deleting.isBusy}
        title={`永久删除「${task?.title}」？`}
        description="删除后任务将停用，历史执行记录也会永久删除。"
      />
    </BottomSheet>
  )
}
