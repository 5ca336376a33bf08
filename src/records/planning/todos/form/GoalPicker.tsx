import { ChevronDown, Target } from 'lucide-react'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuTrigger,
} from '@/ui/menus/DropdownMenu'

const NO_GOAL = '临时待办（不关联目标）'

interface GoalPickerProps {
  goals: readonly { id: string; title: string }[]
  /** The id of the selected goal; empty for none. */
  value: string
  onChange: (goalId: string) => void
}

/** Which goal a todo belongs to. */
export function GoalPicker({ goals, value, onChange }: GoalPickerProps) {
  const title = value ? (goals.find(({ id }) => id === value)?.title ?? '未知目标') : NO_GOAL
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        aria-label={`所属目标：${title}`}
        className={cn(
          'ui-control inline-flex h-control-sm max-w-full min-w-0 items-center gap-1.5 rounded-full bg-fill px-3.5 text-sm hover:bg-fill-hover [&_svg]:size-3.5 [&_svg]:shrink-0',
          TOUCH_AREA,
        )}
      >
        <Target aria-hidden />
        <span className="truncate">{title}</span>
        <ChevronDown aria-hidden className="text-muted-foreground" />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start" className="max-h-52">
        <DropdownMenuLabel>选择所属目标</DropdownMenuLabel>
        <DropdownMenuRadioGroup value={value} onValueChange={onChange}>
          <DropdownMenuRadioItem value="">{NO_GOAL}</DropdownMenuRadioItem>
          {goals.map((goal) => (
            <DropdownMenuRadioItem key={goal.id} value={goal.id}>
              {goal.title}
            </DropdownMenuRadioItem>
          ))}
        </DropdownMenuRadioGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
