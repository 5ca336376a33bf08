import { useState } from 'react'
import { toast } from 'sonner'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { changesToSend } from '@/services/changedFields'
import { createFormSaver } from '@/services/createFormSaver'
import { HabitsApi, type Habit, type HabitInput } from '@/services/HabitsApi'
import { Button } from '@/ui/form/Button'
import { useBusy } from '@/ui/form/useBusy'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { DeleteConfirmDialog } from '@/ui/overlays/DeleteConfirmDialog'
import { habitBody, habitForm, type HabitForm } from './habitForm'
import { HabitFormFields } from './HabitFormFields'

interface HabitEditorSheetProps {
  /** The habit to edit. Undefined for a new one. */
  habit?: Habit
  onClose: () => void
}

export function HabitEditorSheet({ habit, onClose }: HabitEditorSheetProps) {
  const [create] = useState(() => createFormSaver<HabitInput, Habit>(HabitsApi))
  const [form, setForm] = useState(() => habitForm(habit))
  const saving = useFormDraft('habit', habit?.id, form, setForm)
  const [isDeleteOpen, setDeleteOpen] = useState(false)
  const deleting = useBusy()
  const isFixed = habit?.isRewardLocked === true
  const [changesOf] = useState(() => changesToSend<Partial<HabitInput>>(habitBody(form, isFixed)))

  const save = async () => {
    const body = habitBody(form, isFixed)
    const write = () => (habit ? HabitsApi.update(habit.id, changesOf(body)) : create(body as HabitInput))
    if (!(await saving.run(write, '保存失败'))) return
    toast.success(habit ? '习惯已更新' : '习惯已创建')
    onClose()
  }
  const remove = async () => {
    if (!habit || !(await deleting.run(() => HabitsApi.remove(habit.id), '删除失败'))) return
    toast.success('习惯已删除')
    onClose()
  }
  return (
    <BottomSheet
      open
      onClose={onClose}
      isBusy={saving.isBusy || deleting.isBusy}
      title={habit ? '编辑习惯' : '新建习惯'}
      className="max-desktop:max-h-[85dvh]"
      contentClassName="grid content-start gap-4"
      footer={
        <>
          {habit && (
            <Button variant="destructive" disabled={saving.isBusy} onClick={() => setDeleteOpen(true)}>
              删除习惯
            </Button>
          )}
          <Button className="grow" busy={saving.isBusy} disabled={!form.name.trim()} onClick={() => void save()}>
            {saving.isBusy ? '保存中...' : habit ? '保存修改' : '创建习惯'}
          </Button>
        </>
      }
    >
      {isFixed && (
        <p className="rounded-control bg-fill px-3 py-2 text-xs text-pretty text-muted-foreground">
          签到送积分活动由系统统一配置，名称、描述和活动周期不可修改；积分资格由后端校验。
        </p>
      )}
      <HabitFormFields
        form={form}
        onChange={(changes: Partial<HabitForm>) => setForm((now) => ({ ...now, ...changes }))}
        isFixed={isFixed}
      />
      <DeleteConfirmDialog
        open={isDeleteOpen}
        onOpenChange={(open) => deleting.isBusy || setDeleteOpen(open)}
        onConfirm={() => void remove()}
        isDeleting={deleting.isBusy}
        title="删除习惯"
        description="删除后该习惯将不再出现在打卡列表，历史打卡记录保留。"
        confirm="确认删除"
      />
    </BottomSheet>
  )
}
