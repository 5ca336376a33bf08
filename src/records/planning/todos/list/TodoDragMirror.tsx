import { GripVertical } from 'lucide-react'
import type { Todo } from '@/services/TodosApi'
import { cn } from '@/ui/cn'
import { Surface } from '@/ui/overlays/Surface'
import { useCalendarHoverStore } from '../drag/calendarHover'
import { TodoItemContent } from './TodoItemContent'

/**
 * The copy of a todo that follows the pointer. Over the calendar it is half transparent, so that the days stay visible.
 */
export function TodoDragMirror({ todo }: { todo: Todo }) {
  const isOverCalendar = useCalendarHoverStore(({ hoverDate }) => !!hoverDate)
  return (
    <Surface
      variant="raised"
      className={cn(
        'pointer-events-none flex min-h-touch items-center gap-3 rounded-inner px-2 shadow-raised transition-opacity tablet:text-sm',
        isOverCalendar && 'opacity-50',
      )}
    >
      <GripVertical size={16} aria-hidden className="shrink-0 text-muted-foreground" />
      <TodoItemContent todo={todo} />
    </Surface>
  )
}
