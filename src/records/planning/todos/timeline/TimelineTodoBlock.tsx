import { useState, type PointerEvent, type RefObject } from 'react'
import { useCountdown } from '@/records/planning/focus/CountdownStore'
import type { Todo } from '@/services/TodosApi'
import { cn } from '@/ui/cn'
import { Checkbox } from '@/ui/form/Checkbox'
import { timeTextOf } from '../data/timeText'
import { changeTodoTime, moveTodoToDate, unscheduleTodo } from '../data/todoActions'
import { keyOf } from '../data/todoLists'
import { useCalendarHoverStore } from '../drag/calendarHover'
import { trackDrag } from '../drag/trackDrag'
import type { TodoHandlers, TodoSelection } from '../list/TodoList'
import { TodoMeta } from '../list/TodoMeta'
import { useTodoPress } from '../list/useTodoPress'
import { editOnRightClick } from './editOnRightClick'
import { dropTargetAt, endTimelineDrag, useTimelineDragStore, type DropTarget } from './timelineDrags'
import { blockStyle, dragSpan, slotOf, spanOf, type DragMode, type Span } from './timelineLayout'

interface TimelineTodoBlockProps {
  todo: Todo
  /** The element that contains the visible hours. */
  axis: RefObject<HTMLElement | null>
  handlers: TodoHandlers
  selection?: TodoSelection
}

/** If the pointer moves less than this up or down, the todo keeps its time, because it was probably a shaky tap. */
const TAP_TOLERANCE_PX = 8

const isSame = (one: Span, other: Span): boolean => one.start === other.start && one.end === other.end

/**
 * A todo on the timeline. It can be dragged to another time or day, resized, or dragged to the panel of todos without a
 * time.
 */
export function TimelineTodoBlock({ todo, axis, handlers, selection }: TimelineTodoBlockProps) {
  const [dragged, setDragged] = useState<Span | 'away'>()
  const isCounting = useCountdown(({ active, phase, todoId }) => active && phase !== 'completed' && todoId === todo.id)
  const press = useTodoPress(todo, handlers, selection)
  const own = spanOf(todo)
  const span = typeof dragged === 'object' ? dragged : own
  const { top, height } = blockStyle(span)
  const isLow = height < 40
  /** Whether the block has no room for three lines of text. */
  const isShort = height < 60
  const isSelected = !!selection?.keys.has(keyOf(todo))
  const timeText = typeof dragged === 'object' ? timeTextOf(slotOf(dragged)) : timeTextOf(todo)

  const drag = (event: PointerEvent<HTMLElement>, mode: DragMode) => {
    event.stopPropagation()
    if (event.button !== 0 || selection) return
    const block = event.currentTarget.closest<HTMLElement>('[data-timeline-todo]')!
    const { left, top: y, width } = block.getBoundingClientRect()
    const grip = { x: event.clientX - left, y: event.clientY - y }
    const place = (travel: number) => dragSpan(own, mode, Math.abs(travel) < TAP_TOLERANCE_PX ? 0 : travel)
    trackDrag(event.nativeEvent, block, {
      ground: axis.current!,
      onMove: (point) => {
        const target: DropTarget = mode === 'move' ? dropTargetAt(point, axis.current!) : { isAxis: true }
        useCalendarHoverStore.getState().setHoverDate(target.date ?? null)
        const floating = target.isAxis ? undefined : { todo, left: point.x - grip.x, top: point.y - grip.y, width }
        useTimelineDragStore.setState({ floating })
        const next = floating ? 'away' : place(point.travel)
        setDragged((now) => (typeof now === 'object' && next !== 'away' && isSame(now, next) ? now : next))
        return !floating
      },
      onDrop: (point) => {
        const target: DropTarget = mode === 'move' ? dropTargetAt(point, axis.current!) : { isAxis: true }
        if (target.isUntimedPanel) void unscheduleTodo(todo).catch(() => undefined)
        else if (target.date) {
          if (target.date !== todo.date) void moveTodoToDate(todo, target.date).catch(() => undefined)
        } else if (target.isAxis && !target.isHidden) {
          const next = place(point.travel)
          if (isSame(next, own)) return false
          void changeTodoTime(todo, slotOf(next)).catch(() => undefined)
        }
        return true
      },
      onEnd: () => {
        setDragged(undefined)
        endTimelineDrag()
      },
    })
  }

  return (
    <div
      data-timeline-todo={todo.id}
      onPointerDown={(event) => drag(event, 'move')}
      onContextMenu={selection ? undefined : editOnRightClick(todo, handlers)}
      onClick={(event) => {
        event.stopPropagation()
        press()
      }}
      style={{ top, height }}
      className={cn(
        'absolute right-0 left-0.5 flex cursor-grab touch-pan-y gap-2 overflow-hidden rounded-inner border border-background bg-muted px-2.5 text-sm select-none [-webkit-touch-callout:none]',
        // With this line height, two lines fit into a block of one hour, also at the largest font size.
        isLow ? 'items-center text-xs leading-5' : 'items-start py-1 leading-[1.2]',
        isShort && 'max-tablet:items-center max-tablet:py-px',
        todo.completed && 'bg-card text-muted-foreground',
        isCounting && 'border-primary-line bg-popover bg-linear-[var(--primary-soft)_0_0]',
        isSelected && 'bg-linear-[var(--primary-soft)_0_0] shadow-[inset_0_0_0_2px_var(--primary)]',
        dragged && 'z-sticky cursor-grabbing shadow-raised',
        dragged === 'away' && 'opacity-0',
      )}
    >
      <Checkbox checked={todo.completed} inert className="size-4" />
      <span className={cn('flex min-w-0 grow items-center justify-between gap-x-2', !isLow && 'flex-wrap')}>
        <button
          type="button"
          aria-pressed={selection && isSelected}
          aria-label={`${todo.title}，${timeText}${todo.completed ? '，已完成' : ''}`}
          className={cn(
            'cursor-[inherit] truncate text-left',
            isLow ? 'max-w-[calc(100%-9rem)] shrink-0' : 'flex-[1_1_8rem]',
            todo.completed && 'line-through decoration-input',
          )}
        >
          {todo.title}
        </button>
        {/* A short block shows only the first line of the details. The estimate is hidden if it doesn't fit there. */}
        <TodoMeta
          todo={todo}
          timeText={timeText}
          className={cn(
            isShort && 'overflow-hidden',
            isLow ? 'h-5 justify-end leading-5' : cn('leading-[1.2]', isShort && 'max-h-[1.2em]'),
          )}
        />
      </span>
      {!selection && (
        <span
          title="拖动调整结束时间"
          onPointerDown={(event) => drag(event, 'end')}
          className={cn('absolute inset-x-0 bottom-0 h-2 cursor-ns-resize', !isLow && 'pointer-coarse:h-4')}
        />
      )}
    </div>
  )
}
