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
  /** Called when the user wants to create a todo, with its start time if a slot was marked for it. */
  onCreate: (time?: string) => void
}

/** The timeline, with the sheet that puts a todo into a marked time slot. */
export function TodoTimelineWithSlots({ onCreate, ...timeline }: TodoTimelineWithSlotsProps) {
  const [slot, setSlot] = useState<TimeSlot>()
  const [assigningId, setAssigningId] = useState<string>()
  const close = () => setSlot(undefined)
  const assign = async (todo: Todo) => {
    if (!slot) return
    setAssigningId(todo.id)
    try {
      await assignTodoToSlot(todo, slot)
      // While the todo was being saved, the user may have marked another slot, whose sheet must stay open.
      setSlot((shown) => (shown === slot ? undefined : shown))
    } catch {
      // `assignTodoToSlot` has shown the error. The sheet stays open for another try.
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
