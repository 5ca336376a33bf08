import {
  closestCenter,
  DndContext,
  KeyboardSensor,
  MouseSensor,
  TouchSensor,
  useSensor,
  useSensors,
  type DragEndEvent,
} from '@dnd-kit/core'
import {
  SortableContext,
  sortableKeyboardCoordinates,
  useSortable,
  verticalListSortingStrategy,
} from '@dnd-kit/sortable'
import { CSS } from '@dnd-kit/utilities'
import { GripVertical } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'

interface SortableRow {
  id: string
  label: string
  icon: ReactNode
  control?: ReactNode
}

interface SortableRowsProps {
  rows: readonly SortableRow[]
  /** One row was dropped on the place of another. */
  onMove: (id: string, onto: string) => void
}

/** Rows that are put in order by their handles, with a mouse, a finger or the keyboard. */
export function SortableRows({ rows, onMove }: SortableRowsProps) {
  const sensors = useSensors(
    useSensor(MouseSensor, { activationConstraint: { distance: 8 } }),
    useSensor(TouchSensor, { activationConstraint: { delay: 200, tolerance: 6 } }),
    useSensor(KeyboardSensor, { coordinateGetter: sortableKeyboardCoordinates }),
  )
  const drop = ({ active, over }: DragEndEvent) => {
    if (over && over.id !== active.id) onMove(String(active.id), String(over.id))
  }
  return (
    <DndContext sensors={sensors} collisionDetection={closestCenter} onDragEnd={drop}>
      <SortableContext items={rows.map(({ id }) => id)} strategy={verticalListSortingStrategy}>
        {rows.map((row) => (
          <Row key={row.id} {...row} />
        ))}
      </SortableContext>
    </DndContext>
  )
}

function Row({ id, label, icon, control }: SortableRow) {
  const { setNodeRef, setActivatorNodeRef, transform, transition, isDragging, attributes, listeners } = useSortable({
    id,
  })
  return (
    <div
      ref={setNodeRef}
      style={{ transform: CSS.Translate.toString(transform), transition }}
      className={cn(
        'relative flex min-h-row items-center gap-3 border-b border-border bg-card pr-4 last:border-b-0 md:text-sm',
        isDragging && 'z-drag rounded-card border-transparent shadow-raised',
      )}
    >
      <button
        type="button"
        ref={setActivatorNodeRef}
        {...attributes}
        {...listeners}
        aria-label={`拖动排序${label}`}
        className="grid size-touch shrink-0 cursor-grab touch-manipulation place-items-center text-muted-foreground active:cursor-grabbing"
      >
        <GripVertical size={18} aria-hidden />
      </button>
      <span className="grid size-6 shrink-0 place-items-center">{icon}</span>
      <span className="min-w-0 grow truncate">{label}</span>
      {control}
    </div>
  )
}
