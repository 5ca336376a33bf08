import { Check } from 'lucide-react'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { StatusBadge } from '@/ui/page/StatusBadge'
import { MessageCardShell } from '../../MessageCardShell'

interface DecisionOptionProps {
  option: { label: string; reason: string; impact?: string; recommended?: boolean }
  state: 'open' | 'submitting' | 'chosen'
  disabled: boolean
  /** The result of the choice. */
  outcome?: string
  followUp?: { label: string; onClick: () => void }
  onChoose: () => void
}

const LABELS = { open: '选这个', submitting: '提交中…', chosen: '已选择' }

/** One option of a decision, with the reason for it. */
export function DecisionOption({ option, state, disabled, outcome, followUp, onChoose }: DecisionOptionProps) {
  const isChosen = state === 'chosen'
  return (
    <MessageCardShell
      className={cn(
        'flex flex-col gap-2.5',
        option.recommended && 'bg-[linear-gradient(rgb(var(--primary-rgb)/.06)_0_0)]',
        isChosen && 'border-primary-line',
      )}
    >
      <div className="flex items-center gap-3">
        <div className="min-w-0 flex-1">
          <p className="flex flex-wrap items-center gap-x-1.5 font-semibold">
            {option.label}
            {option.recommended && <StatusBadge tone="soft">推荐</StatusBadge>}
          </p>
          <p className="text-xs text-muted-foreground">{option.reason}</p>
          {option.impact && <p className="text-xs text-primary">{option.impact}</p>}
        </div>
        <Button
          size="sm"
          variant="outline"
          disabled={disabled}
          aria-pressed={isChosen}
          className={cn(isChosen && 'border-transparent bg-primary-soft text-primary opacity-100')}
          onClick={onChoose}
        >
          {isChosen && <Check size={16} aria-hidden />}
          {LABELS[state]}
        </Button>
      </div>
      {outcome !== undefined && (
        <div className="flex items-center gap-3 border-t border-border pt-2.5 text-xs text-muted-foreground">
          <p className="min-w-0 flex-1 truncate" title={outcome}>
            {outcome}
          </p>
          {followUp && (
            <Button size="xs" variant="link" onClick={followUp.onClick}>
              {followUp.label}
            </Button>
          )}
        </div>
      )}
    </MessageCardShell>
  )
}
