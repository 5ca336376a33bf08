import { useState, type PointerEvent, type RefObject } from 'react'
import { useCountdown } from '@/records/planning/focus/CountdownStore'
import type { Todo } from '@/services/TodosApi'
import { cn } from '@/ui/cn'
import { changeTodoTime, moveTodoToDate, unscheduleTodo } from '../data/todoActions'
import { useCalendarHoverStore } from '../drag/calendarHover'
import { followPress } from '../drag/followPress'
import { TodoContextMenu } from '../list/TodoContextMenu'
import type { TodoHandlers, TodoSelection } from '../list/TodoList'
import { timeTextOf } from '../list/TodoMeta'
import { useTodoPress } from '../list/useTodoPress'
import { dropTargetAt, endTimelineDrag, useTimelineDragStore, type DropTarget } from './timelineDrags'
import { blockStyle, dragSpan, slotOf, spanOf, type DragMode, type Span } from './timelineLayout'

interface TimelineTodoBlockProps {
  todo: Todo
  /** The hours, as high as they are shown. */
  axis: RefObject<HTMLElement | null>
  handlers: TodoHandlers
  selection?: TodoSelection
}

const isSame = (one: Span, other: Span): boolean => one.start === other.start && one.end === other.end

/** A todo at its time. It can be moved, made longer, put on another day, or freed of its time. */
export function TimelineTodoBlock({ todo, axis, handlers, selection }: TimelineTodoBlockProps) {
  const [dragged, setDragged] = useState<Span | 'away'>()
  const isCounting = useCountdown(({ active, phase, todoId }) => active && phase !== 'completed' && todoId === todo.id)
  const press = useTodoPress(todo, handlers, selection)
  const own = spanOf(todo)
  const span = typeof dragged === 'object' ? dragged : own
  const { top, height } = blockStyle(span)
  const isSelected = !!selection?.ids.has(todo.id)
  const timeText = typeof dragged === 'object' ? timeTextOf(slotOf(dragged)) : timeTextOf(todo)

  const drag = (event: PointerEvent<HTMLElement>, mode: DragMode) => {
    event.stopPropagation()
    if (event.button !== 0 || selection) return
    const block = event.currentTarget.closest<HTMLElement>('[data-timeline-todo]')!
    const { left, top: y, width } = block.getBoundingClientRect()
    const grip = { x: event.clientX - left, y: event.clientY - y }
    const place = (travel: number) => dragSpan(own, mode, travel)
    followPress(event.nativeEvent, block, {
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
        } else if (target.isAxis) {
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
    <TodoContextMenu todo={todo} handlers={handlers} enabled={!selection}>
      <div
        data-timeline-todo={todo.id}
        onPointerDown={(event) => drag(event, 'move')}
        onClick={(event) => {
          event.stopPropagation()
          press()
        }}
        style={{ top, height }}
        className={cn(
          'absolute right-0 left-0.5 flex cursor-grab touch-pan-y gap-2 overflow-hidden rounded-inner border border-background bg-muted px-2.5 text-sm leading-5 select-none [-webkit-touch-callout:none]',
          height < 40 ? 'items-center text-xs' : 'items-start py-1.5',
          todo.completed && 'bg-card text-muted-foreground',
          isCounting && 'border-primary-line bg-popover bg-linear-[var(--primary-soft)_0_0]',
          isSelected && 'bg-linear-[var(--primary-soft)_0_0] shadow-[inset_0_0_0_2px_var(--primary)]',
          dragged && 'z-sticky cursor-grabbing shadow-raised',
          dragged === 'away' && 'opacity-0',
        )}
      >
        <button
          type="button"
          aria-pressed={selection && isSelected}
          className="min-w-0 truncate text-left"
          aria-label={`${todo.title}，${timeText}`}
        >
          <span className={cn(todo.completed && 'line-through decoration-input')}>{todo.title}</span>
          {isCounting && <span className="block text-xs text-primary">计时中</span>}
        </button>
        <span className="ml-auto shrink-0 text-xs leading-[inherit] text-muted-foreground tabular-nums">
          {timeText}
        </span>
        {!selection && (
          <span
            title="拖动调整结束时间"
            onPointerDown={(event) => drag(event, 'end')}
            className={cn('absolute inset-x-0 bottom-0 h-2 cursor-ns-resize', height >= 40 && 'pointer-coarse:h-4')}
          />
        )}
      </div>
    </TodoContextMenu>
  )
}
