import { ChevronRight, Target } from 'lucide-react'
import { Link } from 'wouter'
import type { Todo } from '@/services/TodosApi'
import { cn } from '@/ui/cn'
import { Checkbox } from '@/ui/form/Checkbox'
import { toggleFocusTodo } from './useFocusTodo'

interface FocusTodoHeadingProps {
  todo: Todo
  goal?: { id: string; title: string }
}

/** The todo's title with its checkbox and goal. A tap anywhere on the title ticks it. */
export function FocusTodoHeading({ todo, goal }: FocusTodoHeadingProps) {
  // `toggleFocusTodo` reports a failure itself and doesn't reject, so its promise can be dropped.
  // The link's `after` area reaches beyond its text to make it easier to tap.
  return (
    <div className="flex max-w-full flex-col items-center px-gutter">
      <label className="flex min-h-touch max-w-full items-center gap-3 text-xl font-semibold">
        <Checkbox checked={todo.completed} onCheckedChange={() => void toggleFocusTodo(todo)} />
        <span
          className={cn(
            'line-clamp-3 min-w-0 wrap-anywhere whitespace-pre-line',
            todo.completed && 'text-muted-foreground line-through decoration-input',
          )}
        >
          {todo.title}
        </span>
      </label>
      {goal && (
        <Link
          href={`/goal-detail?id=${encodeURIComponent(goal.id)}`}
          className="relative flex max-w-full items-center gap-1.5 text-sm text-muted-foreground after:absolute after:-inset-2.5 hover:text-foreground"
        >
          <Target size={16} aria-hidden className="shrink-0" />
          <span className="truncate">{goal.title}</span>
          <ChevronRight size={14} aria-hidden className="shrink-0" />
        </Link>
      )}
    </div>
  )
}
