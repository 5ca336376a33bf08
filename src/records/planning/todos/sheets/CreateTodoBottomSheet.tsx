import { createTodo } from '../data/todoActions'
import type { TodoFormValues } from '../form/todoDraft'
import { endTimeForEstimate } from '../timeline/timelineLayout'
import { TodoFormSheet } from './TodoFormSheet'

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

export const CreateTodoBottomSheet = ({ selectedDate, onCreated, ...form }: CreateTodoBottomSheetProps) => (
  <TodoFormSheet
    {...form}
    title="添加待办"
    onSubmit={async (values) => {
      await createTodoOn(selectedDate, values)
      onCreated?.()
    }}
  />
)

export function createTodoOn(date: string, { goalId, ...values }: TodoFormValues) {
  const { time, estimatedSeconds } = values
  return createTodo(goalId || null, {
    ...values,
    date,
    ...(time && { endTime: endTimeForEstimate(time, estimatedSeconds) }),
  })
}
