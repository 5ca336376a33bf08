import { Pin } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'
import type { TaskGroup } from './groupTasks'

interface TaskListGroupsProps<Task> {
  groups: readonly TaskGroup<Task>[]
  renderItem: (task: Task) => ReactNode
  /** More items follow on the next pages, so their number is unknown. */
  isOpenEnded?: boolean
}

/** Rows under the headings of their groups. A line separates pinned items from the others. */
export const TaskListGroups = <Task,>({ groups, renderItem, isOpenEnded }: TaskListGroupsProps<Task>) =>
  groups.map(({ key, label, items }) => {
    const isPinned = key === 'pinned'
    return (
      <section
        key={key}
        aria-label={isOpenEnded ? label : `${label} ${items.length}`}
        className={cn(isPinned && 'border-b border-border pb-section last:border-b-0 last:pb-0')}
      >
        <h2
          className={cn(
            'flex items-center gap-1.5 px-1 pb-2 text-xs tabular-nums',
            isPinned ? 'text-primary' : 'text-muted-foreground',
          )}
        >
          {isPinned && <Pin size={14} aria-hidden />}
          {label}
          {!isOpenEnded && <span>{items.length}</span>}
        </h2>
        <div className="grid grid-cols-[minmax(0,1fr)] gap-2">{items.map(renderItem)}</div>
      </section>
    )
  })
