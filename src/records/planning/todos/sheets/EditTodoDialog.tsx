import { useId, useState } from 'react'
import { useFormDraft } from '@/chat/engine/drafts/useFormDraft'
import { isInvalidNumber } from '@/core/text/readNumber'
import type { Todo, TodoPatch } from '@/services/TodosApi'
import { Button } from '@/ui/form/Button'
import { Label } from '@/ui/form/Label'
import { Textarea } from '@/ui/form/Textarea'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { keyOf } from '../data/todoLists'
import { EstimateField } from '../form/EstimateField'
import { GoalPicker } from '../form/GoalPicker'
import { estimateSeconds, readEstimate } from '../form/todoDraft'
import { TwoTapDeleteButton } from './TwoTapDeleteButton'

interface EditTodoDialogProps {
  /** The dialog is closed while this is undefined. */
  todo: Todo | undefined
  onClose: () => void
  /** The goals that the user can choose for the todo. Undefined where the goal can't be changed. */
  goals?: readonly { id: string; title: string }[]
  onConfirm: (todo: Todo, changes: TodoPatch) => Promise<Todo>
  onDelete: (todo: Todo) => Promise<unknown>
}

/** A small editor for a todo, where there is no room for `TodoCreateForm`. */
export const EditTodoDialog = ({ todo, ...dialog }: EditTodoDialogProps) =>
  todo && <OpenDialog key={todo.id} todo={todo} {...dialog} />

function OpenDialog({ todo, onClose, goals, onConfirm, onDelete }: EditTodoDialogProps & { todo: Todo }) {
  const id = useId()
  const [form, setForm] = useState(() => ({
    title: todo.title,
    goalId: todo.goalId ?? '',
    ...readEstimate(todo.estimatedSeconds),
  }))
  const { title, goalId, estimate, unit } = form
  const { isBusy, run } = useFormDraft('todo-dialog', keyOf(todo), form, setForm)
  const canSave = !!title.trim() && !isInvalidNumber(estimate)
  const save = async () => {
    if (!canSave) return
    const changes = {
      title: title.trim(),
      estimatedSeconds: estimateSeconds(estimate, unit) ?? null,
      ...(goals && { goalId: goalId || null }),
    }
    if (await run(() => onConfirm(todo, changes))) onClose()
  }
  return (
    <BottomSheet open onClose={onClose} isBusy={isBusy} title="编辑待办" contentClassName="grid content-start gap-4">
      <div className="grid gap-2">
        <Label htmlFor={`${id}title`}>标题</Label>
        <Textarea
          id={`${id}title`}
          autoFocus
          rows={2}
          value={title}
          placeholder="待办标题"
          onChange={({ target }) => setForm({ ...form, title: target.value })}
          onKeyDown={(event) => {
            if (event.key !== 'Enter' || event.shiftKey) return
            event.preventDefault()
            void save()
          }}
        />
      </div>
      {!!goals?.length && (
        <div className="grid justify-items-start gap-2">
          <span className="text-sm leading-none font-medium">所属目标</span>
          <GoalPicker goals={goals} value={goalId} onChange={(chosen) => setForm({ ...form, goalId: chosen })} />
        </div>
      )}
      <div className="grid gap-2">
        <Label htmlFor={`${id}estimate`}>预估专注时长（留空清除）</Label>
        <EstimateField
          id={`${id}estimate`}
          estimate={estimate}
          unit={unit}
          placeholder={unit === '分' ? '例如 25' : '例如 1500'}
          onChange={(change) => setForm({ ...form, ...change })}
          onEnter={() => void save()}
        />
      </div>
      <Button size="lg" busy={isBusy} disabled={!canSave} onClick={() => void save()}>
        保存
      </Button>
      <div className="grid border-t pt-3">
        <TwoTapDeleteButton label="删除此待办" onDelete={() => onDelete(todo)} onDeleted={onClose} />
      </div>
    </BottomSheet>
  )
}
