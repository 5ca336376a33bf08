import { GripVertical } from 'lucide-react'
import type { PointerEvent, RefObject } from 'react'
import type { Todo } from '@/services/TodosApi'
import { cn } from '@/ui/cn'
import { Surface } from '@/ui/overlays/Surface'
import { changeTodoTime, moveTodoToDate } from '../data/todoActions'
import { keyOf } from '../data/todoLists'
import { useCalendarHoverStore } from '../drag/calendarHover'
import { trackDrag } from '../drag/trackDrag'
import { TodoItemContent } from '../list/TodoItemContent'
import type { TodoHandlers, TodoSelection } from '../list/TodoList'
import { useTodoPress } from '../list/useTodoPress'
import { editOnRightClick } from './editOnRightClick'
import { dropTargetAt, endTimelineDrag, UNTIMED_PANEL, useTimelineDragStore } from './timelineDrags'
import { slotOf, spanFrom } from './timelineLayout'

interface UntimedTodoPanelProps {
  todos: readonly Todo[]
  handlers: TodoHandlers
  selection?: TodoSelection
  axis: RefObject<HTMLElement | null>
  /** Converts a y position on the screen to a minute of the day. */
  minuteAtPointer: (y: number) => number
}

/**
 * The panel of todos without a time. It stays visible while the user scrolls, so that a todo can also be dragged to an
 * hour further down.
 */
export function UntimedTodoPanel({ todos, ...card }: UntimedTodoPanelProps) {
  return (
    <Surface
      {...UNTIMED_PANEL}
      className="sticky top-(--untimed-top,0px) z-sticky mb-5 max-h-[30dvh] overflow-y-auto rounded-card px-3.5 pt-2.5 pb-1.5"
    >
      <h3 className="text-xs text-muted-foreground">未安排时间（{todos.length}）</h3>
      {todos.length ? (
        <div className="grid grid-cols-1 gap-x-4 tablet:grid-cols-2">
          {todos.map((todo) => (
            <UntimedTodoCard key={todo.id} todo={todo} {...card} />
          ))}
        </div>
      ) : (
        <p className="py-2 text-sm text-muted-foreground">拖拽时间轴待办到这里可取消时间安排</p>
      )}
    </Surface>
  )
}

function UntimedTodoCard(props: Omit<UntimedTodoPanelProps, 'todos'> & { todo: Todo }) {
  const { todo, handlers, selection, axis, minuteAtPointer } = props
  const isAway = useTimelineDragStore(({ floating }) => floating?.todo.id === todo.id)
  const press = useTodoPress(todo, handlers, selection)
  const isSelected = !!selection?.keys.has(keyOf(todo))

  const drag = (event: PointerEvent<HTMLElement>) => {
    if (event.button !== 0 || selection) return
    const card = event.currentTarget
    const { left, top, width } = card.getBoundingClientRect()
    const grip = { x: event.clientX - left, y: event.clientY - top }
    trackDrag(event.nativeEvent, card, {
      ground: axis.current!,
      onMove: (point) => {
        const target = dropTargetAt(point, axis.current!)
        useCalendarHoverStore.getState().setHoverDate(target.date ?? null)
        useTimelineDragStore.setState({
          floating: { todo, left: point.x - grip.x, top: point.y - grip.y, width },
          landing:
            target.isAxis && !target.isBelowAxis ? { todo, span: spanFrom(minuteAtPointer(point.y)) } : undefined,
        })
        return !!target.isAxis
      },
      onDrop: (point) => {
        const { date, isAxis, isHidden, isBelowAxis } = dropTargetAt(point, axis.current!)
        if (isAxis && !isHidden && !isBelowAxis)
          void changeTodoTime(todo, slotOf(spanFrom(minuteAtPointer(point.y)))).catch(() => undefined)
        else if (date && date !== todo.date) void moveTodoToDate(todo, date).catch(() => undefined)
        return true
      },
      onEnd: endTimelineDrag,
    })
  }
  return (
    <div
      onPointerDown={drag}
      onContextMenu={selection ? undefined : editOnRightClick(todo, handlers)}
      onClick={press}
      className={cn(
        'flex min-h-touch min-w-0 cursor-grab touch-pan-y items-center gap-2.5 rounded-inner text-sm select-none [-webkit-touch-callout:none] pointer-fine:min-h-9.5',
        isSelected && 'bg-primary-soft',
        isAway && 'opacity-0',
      )}
    >
      {!selection && <GripVertical size={16} aria-hidden className="shrink-0 text-muted-foreground" />}
      <TodoItemContent
        todo={todo}
        onToggleComplete={() => handlers.onToggleComplete(todo)}
        selection={selection && { isSelected, onToggle: () => selection.onToggle(keyOf(todo)) }}
        isPressable
      />
    </div>
  )
}
