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
import { dragAnnouncements, endsAsTap } from '@/ui/lists/SortableList'
import { dayUnderPointer, useCalendarHoverStore } from '../drag/calendarHover'
import { keepDragTouches, setDragging } from '../drag/touchDrags'
import { TodoDragMirror } from './TodoDragMirror'

interface TodoDragAreaProps {
  todos: readonly Todo[]
  /** Called when a todo is dropped on another todo or on a drop zone, whose id is `overId`. */
  onDrop: (todo: Todo, overId: string) => void
  /** Called when a todo is dropped on a calendar day. */
  onMoveToDate?: (todo: Todo, date: string) => void
  children: ReactNode
}

const underPointerOrNearest: CollisionDetection = (drag) => {
  const within = pointerWithin(drag)
  return within.length ? within : closestCenter(drag)
}

/** Ignores the middle button, which scrolls, and Ctrl with a click, which opens the context menu on a Mac. */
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

/**
 * Makes the todos of the lists inside it draggable: to another place, into another list, or onto a day of the calendar
 * above.
 */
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
    // `over` is the nearest row, even while the pointer is over the calendar. So the calendar is checked first.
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
      accessibility={dragAnnouncements(nameOf)}
      onDragStart={({ active }) => setDragged(todos.find(({ id }) => id === active.id))}
      onDragEnd={end}
      onDragCancel={() => setDragged(undefined)}
    >
      <div ref={keepDragTouches}>{children}</div>
      {/* The copy of the dragged todo is rendered in the body. Inside a pane, it would move along when the pane slides
          in or out. */}
      {createPortal(
        <DragOverlay dropAnimation={DROP} style={{ zIndex: 'var(--z-drag)', pointerEvents: 'none' }}>
          {dragged && <TodoDragMirror todo={dragged} />}
        </DragOverlay>,
        document.body,
      )}
    </DndContext>
  )
}

/** Tracks the pointer while a todo is dragged, and highlights the calendar day below it. */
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
