import { useState, type ComponentProps } from 'react'
import type { Todo } from '@/services/TodosApi'
import { assignTodoToSlot, type TimeSlot } from '../data/todoActions'
import { TimeSlotPickerSheet } from '../sheets/TimeSlotPickerSheet'
import { keepEndAfterStart } from '../timeline/timelineLayout'
import { TodoTimeline } from '../timeline/TodoTimeline'

interface TodoTimelineWithSlotsProps extends Omit<
  ComponentProps<typeof TodoTimeline>,
  'onAssignSlot' | 'onCreateInSlot' | 'pendingSlot'
> {
  /** A new todo is wanted, perhaps at a time. */
  onCreate: (time?: string) => void
}

/** The time axis with the sheet that fills marked time. */
export function TodoTimelineWithSlots({ onCreate, ...timeline }: TodoTimelineWithSlotsProps) {
  const [slot, setSlot] = useState<TimeSlot>()
  const [assigningId, setAssigningId] = useState<string>()
  const close = () => setSlot(undefined)
  const assign = async (todo: Todo) => {
    if (!slot) return
    setAssigningId(todo.id)
    try {
      await assignTodoToSlot(todo, slot)
      // Over a slow link the user may have marked another slot meanwhile.
      setSlot((shown) => (shown === slot ? undefined : shown))
    } catch {
      // Told already; the sheet stays for another try.
    } finally {
      setAssigningId(undefined)
    }
  }
  return (
    <>
      <TodoTimeline
        {...timeline}
        onAssignSlot={setSlot}
        onCreateInSlot={({ time }) => onCreate(time)}
        pendingSlot={slot}
      />
      <TimeSlotPickerSheet
        slot={slot}
        onClose={close}
        onTimeChange={({ time, endTime }) => setSlot(keepEndAfterStart(time, endTime))}
        todos={timeline.todos.filter(({ time }) => !time)}
        assigningId={assigningId}
        onSelect={(todo) => void assign(todo)}
        onCreateNew={() => {
          close()
          onCreate()
        }}
      />
    </>
  )
}
