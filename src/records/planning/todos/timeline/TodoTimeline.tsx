import { useEffect, useRef, useState, type MouseEvent, type PointerEvent } from 'react'
import { createPortal } from 'react-dom'
import { useToday } from '@/core/activity/useToday'
import { formatClockTime } from '@/core/text/dateTexts'
import type { Todo } from '@/services/TodosApi'
import type { TimeSlot } from '../data/todoActions'
import { keepDragTouches } from '../drag/touchDrags'
import { trackDrag } from '../drag/trackDrag'
import { TodoDragMirror } from '../list/TodoDragMirror'
import type { TodoHandlers, TodoSelection } from '../list/TodoList'
import { arrangeDay } from './arrangeDay'
import { TimelineDraftBlock } from './TimelineDraftBlock'
import { NOW_LINE, useTimelineDragStore } from './timelineDrags'
import {
  blockStyle,
  HOUR_HEIGHT,
  minuteAt,
  minutesToPx,
  minutesToTime,
  slotOf,
  spanBetween,
  spanFrom,
  spanOf,
  timeToMinutes,
  type Span,
} from './timelineLayout'
import { TimelineRangeBar } from './TimelineRangeBar'
import { TimelineTodoBlock } from './TimelineTodoBlock'
import { UntimedTodoPanel } from './UntimedTodoPanel'
import { useDisplayRange } from './useDisplayRange'

interface TodoTimelineProps {
  /** The visible day. Use it as React's `key` too: otherwise a slot that was marked on another day would stay. */
  date: string
  /** The todos of that day. */
  todos: readonly Todo[]
  handlers: TodoHandlers
  selection?: TodoSelection
  /** Called when the user wants to put an existing todo into the marked slot. */
  onAssignSlot: (slot: TimeSlot) => void
  /** Called when the user wants to create a todo in the marked slot. */
  onCreateInSlot: (slot: TimeSlot) => void
  /** The slot for which the user is choosing a todo. It stays marked. */
  pendingSlot?: TimeSlot
}

/** A day's todos on a timeline. Changes made by dragging are saved here. */
export function TodoTimeline(props: TodoTimelineProps) {
  const { date, todos, handlers, selection, onAssignSlot, onCreateInSlot, pendingSlot } = props
  const today = useToday()
  const { range, show, settle } = useDisplayRange()
  const [draft, setDraft] = useState<Span>()
  const [drawn, setDrawn] = useState<Span>()
  const axis = useRef<HTMLDivElement>(null)
  const { timed, untimed, ...shown } = arrangeDay(todos, range)
  const offset = shown.startHour * HOUR_HEIGHT
  const minuteAtPointer = (y: number) => minuteAt(y - axis.current!.getBoundingClientRect().top + offset)

  const mark = ({ clientY }: MouseEvent) => !selection && setDraft(spanFrom(minuteAtPointer(clientY)))
  const draw = (event: PointerEvent<HTMLElement>) => {
    if (selection || event.pointerType !== 'mouse' || event.button !== 0) return
    const anchor = minuteAtPointer(event.clientY)
    trackDrag(event.nativeEvent, event.currentTarget, {
      ground: event.currentTarget,
      onMove: ({ y }) => {
        setDrawn(spanBetween(anchor, minuteAtPointer(y)))
        return true
      },
      onDrop: ({ y }) => {
        setDraft(spanBetween(anchor, minuteAtPointer(y)))
        return true
      },
      onEnd: () => setDrawn(undefined),
    })
  }

  return (
    <div ref={keepDragTouches}>
      {todos.length ? (
        <UntimedTodoPanel
          todos={untimed}
          handlers={handlers}
          selection={selection}
          axis={axis}
          minuteAtPointer={minuteAtPointer}
        />
      ) : (
        <p className="py-3 text-sm text-balance wrap-anywhere break-keep text-muted-foreground">
          这一天还没有待办，点击时间轴空白处添加待办并安排时间
        </p>
      )}
      <TimelineRangeBar shown={shown} chosen={range} onChange={show} onSettled={settle} />
      <div
        ref={axis}
        className="relative overflow-hidden"
        style={{ height: (shown.endHour - shown.startHour) * HOUR_HEIGHT + 1 }}
      >
        <div className="absolute inset-x-0 h-[1057px]" style={{ top: -offset }}>
          <Hours {...shown} />
          {date === today && <NowLine />}
          <div className="absolute inset-y-0 right-0 left-12" onClick={mark} onPointerDown={draw}>
            {drawn && <Marked span={drawn} />}
            {pendingSlot && <Marked span={spanOf(pendingSlot)} />}
            <Landing />
            {draft && !selection && (
              <TimelineDraftBlock
                span={draft}
                onChange={setDraft}
                axis={axis}
                onAssign={onAssignSlot}
                onCreate={onCreateInSlot}
              />
            )}
            {timed.map((todo) => (
              <TimelineTodoBlock key={todo.id} todo={todo} axis={axis} handlers={handlers} selection={selection} />
            ))}
          </div>
        </div>
      </div>
      <FloatingTodo />
    </div>
  )
}

const HOURS = Array.from({ length: 25 }, (_, hour) => hour)

const Hours = ({ startHour, endHour }: { startHour: number; endHour: number }) =>
  HOURS.map((hour) => (
    <div key={hour} aria-hidden className="absolute inset-x-0" style={{ top: hour * HOUR_HEIGHT }}>
      <span className="absolute right-0 left-12 h-px bg-border" />
      <span
        className="absolute w-10 text-right text-2xs text-muted-foreground tabular-nums"
        style={{ top: hour === startHour ? 0 : hour === endHour ? '-1rem' : '-.5rem' }}
      >
        {minutesToTime(hour * 60)}
      </span>
    </div>
  ))

const Marked = ({ span, title }: { span: Span; title?: string }) => {
  const { time, endTime } = slotOf(span)
  return (
    <div
      style={blockStyle(span)}
      className="pointer-events-none absolute right-0 left-0.5 truncate rounded-inner border-[1.5px] border-dashed border-primary-line bg-primary-soft px-2.5 text-xs leading-5 tabular-nums"
    >
      {title && `${title} · `}
      {time} - {endTime}
    </div>
  )
}

function Landing() {
  const landing = useTimelineDragStore((drag) => drag.landing)
  return landing && <Marked span={landing.span} title={landing.todo.title} />
}

function NowLine() {
  const [time, setTime] = useState(() => formatClockTime(Date.now()))
  useEffect(() => {
    const timer = setInterval(() => setTime(formatClockTime(Date.now())), 15_000)
    return () => clearInterval(timer)
  }, [])
  return (
    <div
      {...NOW_LINE}
      className="pointer-events-none absolute right-0 left-10.5 h-0.5 bg-primary"
      style={{ top: minutesToPx(timeToMinutes(time)) }}
    >
      <span className="absolute -top-2 right-full rounded-sm bg-primary px-1 text-2xs leading-4.5 font-semibold text-primary-foreground tabular-nums">
        {time}
      </span>
    </div>
  )
}

/**
 * The copy of the dragged todo that follows the pointer outside the timeline. It is rendered in the body: inside a pane
 * that slides in or out, it would move along with the pane.
 */
function FloatingTodo() {
  const floating = useTimelineDragStore((drag) => drag.floating)
  if (!floating) return null
  const { todo, ...place } = floating
  return createPortal(
    <div className="pointer-events-none fixed z-drag" style={place}>
      <TodoDragMirror todo={todo} />
    </div>,
    document.body,
  )
}
