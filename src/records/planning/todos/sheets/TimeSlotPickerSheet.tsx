import { Clock, Plus, Square, SquareCheck } from 'lucide-react'
import type { Todo } from '@/services/TodosApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { TimePickerField } from '@/ui/pickers/TimePicker'
import type { TimeSlot } from '../data/todoActions'

interface TimeSlotPickerSheetProps {
  /** The sheet is closed while this is undefined. */
  slot: TimeSlot | undefined
  onClose: () => void
  onTimeChange: (slot: TimeSlot) => void
  /** The todos that could go into the slot. */
  todos: readonly Todo[]
  /** The todo that is being put into the slot. */
  assigningId?: string
  onSelect: (todo: Todo) => void
  onCreateNew: () => void
}

/** Puts one of the day's todos, or a new one, into a slot of the timeline. */
export function TimeSlotPickerSheet(props: TimeSlotPickerSheetProps) {
  const { slot, onClose, onTimeChange, todos, assigningId, onSelect, onCreateNew } = props
  return (
    <BottomSheet
      open={!!slot}
      onClose={onClose}
      title="安排待办"
      footer={
        <Button size="lg" className="grow" onClick={onCreateNew}>
          <Plus size={18} aria-hidden />
          新建待办
        </Button>
      }
    >
      {slot && (
        <div className="flex items-center gap-2 pb-3">
          <Clock size={18} aria-hidden className="shrink-0 text-muted-foreground" />
          <TimePickerField
            ariaLabel="开始时间"
            showIcon={false}
            value={slot.time}
            onChange={(time) => onTimeChange({ ...slot, time })}
            className="w-20"
          />
          -
          <TimePickerField
            ariaLabel="结束时间"
            showIcon={false}
            value={slot.endTime}
            onChange={(endTime) => onTimeChange({ ...slot, endTime })}
            className="w-20"
          />
        </div>
      )}
      {!todos.length && (
        <p className="py-6 text-center text-sm text-balance text-muted-foreground">
          当天待办都已安排时间，可点击下方新建
        </p>
      )}
      <div className="-mx-2 grid">
        {todos.map((todo) => {
          const Box = todo.completed ? SquareCheck : Square
          return (
            <button
              key={todo.id}
              type="button"
              disabled={todo.id === assigningId}
              onClick={() => onSelect(todo)}
              className="flex min-h-row items-center gap-3 rounded-inner px-2 text-left hover:bg-fill"
            >
              <Box size={18} aria-hidden className="shrink-0 text-muted-foreground" />
              <span className={cn('grow wrap-anywhere', todo.completed && 'text-muted-foreground line-through')}>
                {todo.title}
              </span>
              <span className="shrink-0 text-xs text-muted-foreground">
                {todo.id === assigningId ? '安排中...' : '点击安排'}
              </span>
            </button>
          )
        })}
      </div>
    </BottomSheet>
  )
}
