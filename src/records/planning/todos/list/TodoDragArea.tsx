import {
  closestCenter,
  DndContext,
  DragOverlay,
  MouseSensor,
  pointerWithin,
  TouchSensor,
  useSensor,
  useSensors,
  type CollisionDetection,
  type DragEndEvent,
} from '@dnd-kit/core'
import { sortableKeyboardCoordinates } from '@dnd-kit/sortable'
import { useEffect, useRef, useState, type ReactNode } from 'react'
import { createPortal } from 'react-dom'
import type { Todo } from '@/services/TodosApi'
import { PromptKeyboardSensor } from '@/ui/lists/PromptKeyboardSensor'
import { dragWords, endsAsTap } from '@/ui/lists/SortableList'
import { dayUnderPointer, useCalendarHoverStore } from '../drag/calendarHover'
import { keepDragTouches, setDragging } from '../drag/touchDrags'
import { TodoDragMirror } from './TodoDragMirror'

interface TodoDragAreaProps {
  todos: readonly Todo[]
  /** Dropped on another todo's place, or on whatever else can take it. */
  onDrop: (todo: Todo, overId: string) => void
  /** Dropped on a day of a calendar. */
  onMoveToDate?: (todo: Todo, date: string) => void
  children: ReactNode
}

const underPointerOrNearest: CollisionDetection = (drag) => {
  const within = pointerWithin(drag)
  return within.length ? within : closestCenter(drag)
}

/** The middle button scrolls, and with Ctrl a Mac opens the menu: neither picks up a todo. */
class PlainMouseSensor extends MouseSensor {
  static activators: typeof MouseSensor.activators = [
    {
      eventName: 'onMouseDown',
      handler: (event, options) => {
        const { button, ctrlKey } = event.nativeEvent
        return button !== 1 && !ctrlKey && MouseSensor.activators[0]!.handler(event, options)
      },
    },
  ]
}

const DROP = { duration: 200, easing: 'cubic-bezier(0.18, 0.67, 0.6, 1.22)' }

/** Lists whose todos can be dragged: to another place, into another list, onto a day of the calendar above. */
export function TodoDragArea({ todos, onDrop, onMoveToDate, children }: TodoDragAreaProps) {
  const [dragged, setDragged] = useState<Todo>()
  const sensors = useSensors(
    useSensor(PlainMouseSensor, { activationConstraint: { distance: 8 } }),
    useSensor(TouchSensor, { activationConstraint: { delay: 150, tolerance: 10 } }),
    useSensor(PromptKeyboardSensor, { coordinateGetter: sortableKeyboardCoordinates }),
  )
  const pointer = usePointerDuringDrag(!!dragged)
  const nameOf = (id: string) => `「${todos.find((todo) => todo.id === id)?.title ?? '待办'}」`

  const end = (drag: DragEndEvent) => {
    const { active, over } = drag
    const todo = todos.find(({ id }) => id === active.id)
    // The calendar wins over any row: the nearest row is always somewhere.
    const date = onMoveToDate && pointer.current && dayUnderPointer(pointer.current)
    setDragged(undefined)
    if (endsAsTap(drag) || !todo) return
    if (date) {
      if (date !== todo.date) onMoveToDate?.(todo, date)
    } else if (over && over.id !== active.id) onDrop(todo, String(over.id))
  }
  return (
    <DndContext
      sensors={sensors}
      collisionDetection={underPointerOrNearest}
      accessibility={dragWords(nameOf)}
      onDragStart={({ active }) => setDragged(todos.find(({ id }) => id === active.id))}
      onDragEnd={end}
      onDragCancel={() => setDragged(undefined)}
    >
      <div ref={keepDragTouches}>{children}</div>
      {/* Panes that slide would carry it away with them. */}
      {createPortal(
        <DragOverlay dropAnimation={DROP} style={{ zIndex: 'var(--z-drag)', pointerEvents: 'none' }}>
          {dragged && <TodoDragMirror todo={dragged} />}
        </DragOverlay>,
        document.body,
      )}
    </DndContext>
  )
}

/** Where the pointer is while a todo is dragged. The day below it lights up. */
function usePointerDuringDrag(isDragging: boolean) {
  const pointer = useRef<{ x: number; y: number }>(undefined)
  useEffect(() => {
    if (!isDragging) return undefined
    setDragging(true)
    const { setHoverDate } = useCalendarHoverStore.getState()
    const follow = ({ clientX, clientY }: PointerEvent) => {
      pointer.current = { x: clientX, y: clientY }
      setHoverDate(dayUnderPointer(pointer.current))
    }
    window.addEventListener('pointermove', follow)
    return () => {
      window.removeEventListener('pointermove', follow)
      pointer.current = undefined
      setHoverDate(null)
      setDragging(false)
    }
  }, [isDragging])
  return pointer
}
