import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { createTodo } from '../data/todoActions'
import { TodoCreateForm } from '../form/TodoCreateForm'
import type { TodoFormValues } from '../form/todoDraft'
import { endTimeForEstimate } from '../timeline/timelineLayout'

interface CreateTodoBottomSheetProps {
  open: boolean
  onClose: () => void
  goals: readonly { id: string; title: string }[]
  /** The day of the new todo. */
  selectedDate: string
  defaultGoalId?: string
  initialTime?: string | null
  initialTitle?: string
  onCreated?: () => void
}

export function CreateTodoBottomSheet({ open, onClose, selectedDate, onCreated, ...form }: CreateTodoBottomSheetProps) {
  return (
    <BottomSheet open={open} onClose={onClose} title="添加待办" className="max-h-[90dvh]">
      <TodoCreateForm
        {...form}
        showHeader={false}
        onSubmit={async (values) => {
          await createTodoOn(selectedDate, values)
          onCreated?.()
        }}
        onClose={onClose}
      />
    </BottomSheet>
  )
}

export function createTodoOn(date: string, { goalId, ...values }: TodoFormValues) {
  const { time, estimatedSeconds } = values
  return createTodo(goalId || null, {
    ...values,
    date,
    ...(time && { endTime: endTimeForEstimate(time, estimatedSeconds) }),
  })
}
