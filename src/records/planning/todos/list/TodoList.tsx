import { SortableContext, useSortable, verticalListSortingStrategy } from '@dnd-kit/sortable'
import { CSS } from '@dnd-kit/utilities'
import { GripVertical } from 'lucide-react'
import { Fragment, memo, type ReactNode } from 'react'
import type { Todo } from '@/services/TodosApi'
import { cn } from '@/ui/cn'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { keyOf } from '../data/todoLists'
import { TodoContextMenu } from './TodoContextMenu'
import { TodoItemContent } from './TodoItemContent'
import { useTodoPress } from './useTodoPress'

/** What happens when the user acts on a todo. Keep the object the same between renders, or all rows render again. */
export interface TodoHandlers {
  onToggleComplete: (todo: Todo) => void
  onOpen: (todo: Todo) => void
  /** Called for a tap with a finger, which first shows the possible actions. */
  onOpenActions: (todo: Todo) => void
  onEdit: (todo: Todo) => void
  /** Asks the user for confirmation before it deletes the todo. */
  onDelete: (todo: Todo) => void
}

/** The todos that the user has selected for a common action, such as deleting them. */
export interface TodoSelection {
  /** Created with `keyOf`, so that a todo created offline stays selected when it gets its id from the server. */
  keys: ReadonlySet<string>
  onToggle: (key: string) => void
}

/** An editor that is shown below a todo's row. */
export interface InlineEdit {
  todo: Todo
  content: ReactNode
}

interface TodoListProps {
  todos: readonly Todo[]
  /** How many of the todos are rendered so far. */
  drawnCount?: number
  handlers: TodoHandlers
  /** If given, a press on a row selects it, and nothing can be dragged. */
  selection?: TodoSelection
  showDragHandles?: boolean
  inlineEdit?: InlineEdit
  /** The todo to which the user has moved with the arrow keys. */
  activeTodoId?: string | null
}

/** A list of todos. Inside a `TodoDragArea` they can be dragged. */
export function TodoList(props: TodoListProps) {
  const { todos, drawnCount, handlers, selection, showDragHandles = false, inlineEdit, activeTodoId } = props
  return (
    <SortableContext items={todos.map(({ id }) => id)} strategy={verticalListSortingStrategy} disabled={!!selection}>
      <div role="list">
        {todos.slice(0, drawnCount).map((todo) => (
          <Fragment key={keyOf(todo)}>
            <SortableTodoRow
              todo={todo}
              handlers={handlers}
              isSelected={selection?.keys.has(keyOf(todo))}
              onSelect={selection?.onToggle}
              hasHandle={showDragHandles && !selection}
              isActive={todo.id === activeTodoId}
            />
            {inlineEdit && keyOf(inlineEdit.todo) === keyOf(todo) && (
              <div role="listitem" className="py-2 pl-8">
                {inlineEdit.content}
              </div>
            )}
          </Fragment>
        ))}
      </div>
    </SortableContext>
  )
}

interface TodoRowProps {
  todo: Todo
  handlers: TodoHandlers
  isSelected?: boolean
  onSelect?: (id: string) => void
  hasHandle: boolean
  isActive: boolean
}

const SortableTodoRow = memo((props: TodoRowProps) => {
  const { todo, handlers, onSelect, hasHandle, isActive, isSelected = false } = props
  const { hasFinePointer } = useLayoutMode()
  const canDrag = !onSelect && (hasFinePointer || hasHandle)
  const { setNodeRef, setActivatorNodeRef, listeners, attributes, isDragging, isOver, activeIndex, ...place } =
    useSortable({ id: todo.id, disabled: !canDrag })
  // A todo from another list is held over this one and would be inserted before it. The rows don't make room for it, so
  // a line marks the place.
  const isBeforeThis = isOver && activeIndex < 0
  const press = useTodoPress(todo, handlers, onSelect && { onToggle: onSelect })
  return (
    <TodoContextMenu todo={todo} handlers={handlers} enabled={!onSelect}>
      {/* The row itself gets no keyboard focus, but its title and its checkbox do. */}
      <div
        ref={setNodeRef}
        role="listitem"
        data-list-row-id={todo.id}
        data-list-active={isActive || undefined}
        {...(canDrag && listeners)}
        onClick={press}
        style={{ transform: CSS.Translate.toString(place.transform), transition: place.transition }}
        className={cn(
          // Lets the browser skip layout and painting for rows that are out of view.
          '[contain-intrinsic-height:auto_2.75rem] [content-visibility:auto]',
          'flex min-h-touch items-center gap-3 rounded-inner select-none tablet:text-sm [-webkit-touch-callout:none] pointer-fine:min-h-9.5',
          'pointer-fine:hover:bg-fill',
          canDrag ? 'cursor-grab' : 'cursor-pointer',
          // `content-visibility` cuts off the part of the handle's touch area that is outside the row. So the row
          // extends to the edge of a phone's screen.
          hasHandle ? '-mx-gutter px-gutter tablet:-mx-2 tablet:px-2' : '-mx-2 px-2',
          isActive && 'ring-2 ring-ring ring-inset',
          isSelected && 'bg-primary-soft',
          isBeforeThis && 'shadow-[inset_0_2px_var(--primary)]',
          // `TodoDragMirror` is shown instead.
          isDragging && 'opacity-0',
        )}
      >
        {hasHandle && (
          <button
            type="button"
            ref={setActivatorNodeRef}
            aria-label={`拖拽排序：${todo.title}`}
            aria-describedby={attributes['aria-describedby']}
            onClick={(event) => event.stopPropagation()}
            className="relative z-1 -mr-1 cursor-grab text-muted-foreground after:absolute after:-inset-y-3.5 after:-right-0.5 after:-left-4"
          >
            <GripVertical size={16} aria-hidden />
          </button>
        )}
        <TodoItemContent
          todo={todo}
          onToggleComplete={() => handlers.onToggleComplete(todo)}
          selection={onSelect && { isSelected, onToggle: () => onSelect(keyOf(todo)) }}
          isPressable
        />
      </div>
    </TodoContextMenu>
  )
})
