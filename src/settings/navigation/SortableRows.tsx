import { GripVertical } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { SortableList, useSortableItem } from '@/ui/lists/SortableList'

interface SortableRow {
  id: string
  label: string
  icon: ReactNode
  control?: ReactNode
}

interface SortableRowsProps {
  rows: readonly SortableRow[]
  onMove: (id: string, onto: string) => void
}

export const SortableRows = ({ rows, onMove }: SortableRowsProps) => (
  <SortableList ids={rows.map(({ id }) => id)} onMove={onMove}>
    {rows.map((row) => (
      <Row key={row.id} {...row} />
    ))}
  </SortableList>
)

function Row({ id, label, icon, control }: SortableRow) {
  const { item, handle, isDragging } = useSortableItem(id)
  return (
    <div
      {...item}
      className={cn(
        'relative flex min-h-row items-center gap-3 border-t border-border bg-card pr-4 first:border-t-0 md:text-sm',
        isDragging && 'z-drag rounded-card border-transparent shadow-raised',
      )}
    >
      <button
        type="button"
        {...handle}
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
