import type { Todo } from '@/services/TodosApi'
import { cn } from '@/ui/cn'
import { Checkbox } from '@/ui/form/Checkbox'
import { TodoMeta } from './TodoMeta'

interface TodoItemContentProps {
  todo: Todo
  /** Without this handler, the checkbox only shows whether the todo is completed. */
  onToggleComplete?: () => void
  /** While the user selects todos, the checkbox shows whether this one is selected. */
  selection?: { isSelected: boolean; onToggle: () => void }
  /** Whether the row can be pressed. Its title is then a button, for keyboard users. */
  isPressable?: boolean
}

/** The content of a todo's row: the checkbox, the title and, to the right or below, the details. */
export function TodoItemContent({ todo, onToggleComplete, selection, isPressable = false }: TodoItemContentProps) {
  return (
    <>
      {selection ? (
        <Checkbox
          checked={selection.isSelected}
          aria-label={`${selection.isSelected ? '取消选择' : '选择待办'}：${todo.title}`}
          className="rounded-full"
          {...pressed(selection.onToggle)}
        />
      ) : (
        <Checkbox
          checked={todo.completed}
          aria-label={`${todo.completed ? '取消完成' : '标记完成'}：${todo.title}`}
          inert={!onToggleComplete}
          {...pressed(onToggleComplete)}
        />
      )}
      <span className="flex min-w-0 grow flex-wrap items-center justify-between gap-x-3 py-1.5">
        <TodoTitle todo={todo} isPressable={isPressable} />
        <TodoMeta todo={todo} />
      </span>
    </>
  )
}

/** Handlers for a checkbox in a row. Without `stopPropagation`, the press would also open or drag the todo. */
const pressed = (press?: () => void) => ({
  onClick: (event: { stopPropagation: () => void }) => {
    event.stopPropagation()
    press?.()
  },
  onPointerDown: (event: { stopPropagation: () => void }) => event.stopPropagation(),
})

function TodoTitle({ todo, isPressable }: { todo: Todo; isPressable: boolean }) {
  const className = cn(
    'min-w-0 flex-[1_1_8rem] cursor-[inherit] text-left wrap-anywhere',
    todo.completed && 'text-muted-foreground line-through decoration-input',
  )
  if (!isPressable) return <span className={className}>{todo.title}</span>
  return (
    <button type="button" className={className}>
      {todo.title}
    </button>
  )
}
