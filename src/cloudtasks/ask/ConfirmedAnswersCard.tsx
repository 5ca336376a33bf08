import { ChevronDown, CircleCheck } from 'lucide-react'
import { useState } from 'react'
import { CARD_RULE } from '@/chat/cards/CardParts'
import { MessageCardShell } from '@/chat/cards/MessageCardShell'
import { cn } from '@/ui/cn'
import type { QuestionConfirmation } from './useJobQuestion'

interface ConfirmedAnswersCardProps {
  confirmed: QuestionConfirmation
  /** Whether the task is still running. */
  isRunning: boolean
}

/** Shows the answers that the user has just submitted. */
export function ConfirmedAnswersCard({ confirmed: { items }, isRunning }: ConfirmedAnswersCardProps) {
  const [isOpen, setIsOpen] = useState(false)
  return (
    <MessageCardShell>
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className="-my-1.5 flex min-h-touch w-full items-center gap-2 text-left"
      >
        <CircleCheck size={18} aria-hidden className="shrink-0 text-success" />
        <span className="min-w-0 flex-1 truncate">
          已确认 {items.length} 项{isRunning && ' · 任务继续执行中'}
        </span>
        <ChevronDown size={16} aria-hidden className={cn('text-muted-foreground', isOpen && 'rotate-180')} />
      </button>
      {isOpen && (
        <dl className={cn(CARD_RULE, 'mt-1.5 grid gap-1.5 text-xs')}>
          {items.map(({ id, title, value }) => (
            <div key={id} className="flex items-baseline justify-between gap-3">
              <dt className="truncate text-muted-foreground">{title}</dt>
              <dd className="max-w-[60%] shrink-0 truncate">{value}</dd>
            </div>
          ))}
        </dl>
      )}
    </MessageCardShell>
  )
}
