import type { Todo } from '@/services/TodosApi'
import { cn } from '@/ui/cn'
import { Checkbox } from '@/ui/form/Checkbox'
import { TodoMeta } from './TodoMeta'

interface TodoItemContentProps {
  todo: Todo
  /** Without it the box only shows how the todo stands. */
  onToggleComplete?: () => void
  /** While todos are being chosen, the box tells whether this one is. */
  selection?: { isSelected: boolean; onToggle: () => void }
  /** The row can be pressed: its title is the button for those who move by keys. */
  isPressable?: boolean
}

/** A todo in a row: its box, its title, and at the right or below them what else there is to say. */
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

/** The row around the box opens the todo and can be dragged: neither is meant by a press on the box. */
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
