import { X } from 'lucide-react'
import type { PointerEvent, RefObject } from 'react'
import { Button } from '@/ui/form/Button'
import type { TimeSlot } from '../data/todoActions'
import { trackDrag } from '../drag/trackDrag'
import { blockStyle, dragSpan, slotOf, type DragMode, type Span } from './timelineLayout'

interface TimelineDraftBlockProps {
  span: Span
  onChange: (span: Span | undefined) => void
  axis: RefObject<HTMLElement | null>
  /** Called when the user wants to put an existing todo into the slot. */
  onAssign: (slot: TimeSlot) => void
  onCreate: (slot: TimeSlot) => void
}

const EDGES = [
  { mode: 'start', title: '调整开始时间', place: 'top-0 -translate-y-1/2' },
  { mode: 'end', title: '调整结束时间', place: 'bottom-0 translate-y-1/2' },
] as const

/** A time slot that the user has marked. It can be moved and resized before a todo is put there. */
export function TimelineDraftBlock({ span, onChange, axis, onAssign, onCreate }: TimelineDraftBlockProps) {
  const slot = slotOf(span)
  const use = (put: (slot: TimeSlot) => void) => () => {
    onChange(undefined)
    put(slot)
  }
  const drag = (event: PointerEvent<HTMLElement>, mode: DragMode) => {
    event.stopPropagation()
    if (event.button !== 0) return
    let current = span
    trackDrag(event.nativeEvent, event.currentTarget, {
      ground: axis.current!,
      isImmediate: true,
      onMove: ({ travel }) => {
        current = dragSpan(span, mode, travel)
        onChange(current)
        return true
      },
      onDrop: () => current.start !== span.start || current.end !== span.end,
      onEnd: () => undefined,
    })
  }
  return (
    <div
      onPointerDown={(event) => drag(event, 'move')}
      onClick={(event) => {
        event.stopPropagation()
        use(onAssign)()
      }}
      style={blockStyle(span)}
      className="absolute right-0 left-0.5 flex cursor-grab touch-none items-center gap-2 rounded-inner border-[1.5px] border-dashed border-input bg-background px-2.5 text-sm leading-5 text-muted-foreground select-none"
    >
      <span className="min-w-0 grow truncate tabular-nums">
        {slot.time} - {slot.endTime}
        {blockStyle(span).height >= 40 && (
          <span className="block truncate text-2xs leading-3.5 tablet:ml-2 tablet:inline">再次点击安排日程</span>
        )}
      </span>
      <span
        className="flex items-center gap-1"
        onPointerDown={(event) => event.stopPropagation()}
        onClick={(event) => event.stopPropagation()}
      >
        <Button variant="secondary" size="xs" onClick={use(onCreate)} className="text-foreground">
          新建
        </Button>
        <Button variant="link" size="xs" onClick={use(onAssign)}>
          安排
        </Button>
        <Button
          variant="ghost"
          size="xs"
          title="取消"
          aria-label="取消"
          onClick={() => onChange(undefined)}
          className="px-1.5"
        >
          <X size={14} aria-hidden />
        </Button>
      </span>
      {EDGES.map(({ mode, title, place }) => (
        <span
          key={mode}
          title={title}
          onPointerDown={(event) => drag(event, mode)}
          className={`absolute left-1/2 grid h-4 w-16 -translate-x-1/2 cursor-ns-resize touch-none place-items-center ${place}`}
        >
          <span className="h-1 w-6 rounded-full bg-primary" />
        </span>
      ))}
    </div>
  )
}
