import { useDroppable } from '@dnd-kit/core'
import { ArrowDownUp } from 'lucide-react'
import { useMemo, useState, type ReactNode } from 'react'
import { Link } from 'wouter'
import { isPcLayoutMode } from '@/core/platform/layoutMode'
import type { Todo } from '@/services/TodosApi'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { useIncrementalRowCount } from '@/ui/lists/useIncrementalRowCount'
import { useListKeyboardNavigation } from '@/ui/lists/useListKeyboardNavigation'
import { arrangeTodos } from '../data/todoActions'
import { groupEndId, groupTodos, moveInGroups, type TodoGroup } from './groupTodos'
import { TodoDragArea } from './TodoDragArea'
import { TodoList, type InlineEdit, type TodoHandlers, type TodoSelection } from './TodoList'

type Sorting = ReturnType<typeof useState<string>>

interface TodoGroupedListProps {
  goals: readonly { id: string; title: string }[]
  areGoalsKnown: boolean
  /** The todos of one day. */
  todos: readonly Todo[]
  handlers: TodoHandlers
  selection?: TodoSelection
  inlineEdit?: InlineEdit
  onMoveToDate?: (todo: Todo, date: string) => void
  /** Shows the drag handles without a press on a group's sort button. */
  alwaysShowHandles?: boolean
  /** Which group the user is sorting, and its setter. For a caller that remembers this while the list is unmounted. */
  sorting?: Sorting
  /** Shown if there are no todos. */
  empty: ReactNode
}

/** A day's todos by goal. Each can be dragged to another place, to another goal, or to another day. */
export function TodoGroupedList(props: TodoGroupedListProps) {
  const {
    goals,
    areGoalsKnown,
    todos,
    handlers,
    selection,
    inlineEdit,
    onMoveToDate,
    alwaysShowHandles = false,
  } = props
  const ownSorting = useState<string>()
  const [sortedGroup, setSortedGroup] = props.sorting ?? ownSorting
  const [activeTodoId, setActiveTodoId] = useState<string | null>(null)
  // Memoized, because new lists would make every row render again.
  const groups = useMemo(() => groupTodos(todos, goals, areGoalsKnown), [todos, goals, areGoalsKnown])
  const shown = groups.flatMap((group) => group.todos)
  const drawnCount = useIncrementalRowCount(shown.length)
  const { mode, hasFinePointer } = useLayoutMode()
  const { containerRef } = useListKeyboardNavigation({
    items: shown.map(({ id }) => id),
    activeId: activeTodoId,
    onActiveChange: setActiveTodoId,
    onOpen: (id) => handlers.onOpen(shown.find((todo) => todo.id === id)!),
    enabled: isPcLayoutMode(mode) && hasFinePointer && !selection,
  })
  const drop = (todo: Todo, overId: string) => {
    const move = moveInGroups(groups, todo, overId)
    if (move) void arrangeTodos(todo, move).catch(() => undefined)
  }
  // An empty day has a drag area too. Otherwise the browser would compile the drag code when the user opens a day with
  // todos, which delays that tap.
  if (!shown.length)
    return (
      <TodoDragArea todos={shown} onDrop={drop}>
        {props.empty}
      </TodoDragArea>
    )

  const isSorting = !selection && groups.some((group) => groupEndId(group) === sortedGroup)
  return (
    <TodoDragArea todos={shown} onDrop={drop} onMoveToDate={onMoveToDate}>
      <div ref={containerRef} className="grid grid-cols-1 gap-section">
        {groups.map((group) => {
          const key = groupEndId(group)
          const drawnHere = drawnCount - shown.indexOf(group.todos[0]!)
          if (drawnHere <= 0) return null
          return (
            <section key={key} aria-label={group.title}>
              <div className="flex min-h-8 items-center justify-between gap-3 text-xs text-muted-foreground">
                <GroupTitle group={group} isLink={!selection} />
                {!selection && group.todos.length > 1 && (
                  <button
                    type="button"
                    aria-pressed={sortedGroup === key}
                    onClick={() => setSortedGroup(sortedGroup === key ? undefined : key)}
                    className={cn(
                      TOUCH_AREA,
                      'inline-flex shrink-0 items-center gap-1 hover:text-foreground',
                      sortedGroup === key && 'text-primary',
                    )}
                  >
                    <ArrowDownUp size={14} aria-hidden />
                    排序
                  </button>
                )}
              </div>
              <TodoList
                todos={group.todos}
                drawnCount={drawnHere}
                handlers={handlers}
                selection={selection}
                inlineEdit={inlineEdit}
                activeTodoId={activeTodoId}
                showDragHandles={alwaysShowHandles || isSorting}
              />
              {isSorting && <GroupDropZone id={key} />}
            </section>
          )
        })}
      </div>
    </TodoDragArea>
  )
}

function GroupTitle({ group: { goalId, title }, isLink }: { group: TodoGroup; isLink: boolean }) {
  if (!goalId || !isLink) return <h3 className="truncate">{title}</h3>
  return (
    <h3 className="min-w-0 truncate">
      <Link
        href={`/goal-detail?id=${encodeURIComponent(goalId)}`}
        className="relative -outline-offset-2 after:absolute after:inset-x-0 after:-inset-y-3 hover:text-foreground"
      >
        {title}
      </Link>
    </h3>
  )
}

/** A drop zone that moves a todo to the end of the group. */
function GroupDropZone({ id }: { id: string }) {
  const { setNodeRef, isOver } = useDroppable({ id })
  return (
    <div
      ref={setNodeRef}
      aria-hidden
      className={cn('h-6 rounded-inner border border-dashed border-input', isOver && 'border-primary bg-primary-soft')}
    />
  )
}
