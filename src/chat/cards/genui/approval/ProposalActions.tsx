import { Check, X } from 'lucide-react'
import { Button } from '@/ui/form/Button'
import { useIsNewestQuestion } from '../../useIsNewestQuestion'

interface ProposalActionsProps {
  rejectLabel: string
  confirmLabel: string
  /** This proposal is being decided. */
  busy: boolean
  disabled: boolean
  hasIcons?: boolean
  onReject: () => void
  onConfirm: () => void
}

/** No at the left, yes at the right. */
export function ProposalActions({
  rejectLabel,
  confirmLabel,
  busy,
  disabled,
  hasIcons = false,
  onReject,
  onConfirm,
}: ProposalActionsProps) {
  const { questionRef, isNewest } = useIsNewestQuestion()
  return (
    <div ref={questionRef} className="grid grid-cols-2 gap-2 md:flex">
      <Button
        variant="outline"
        size="sm"
        disabled={disabled}
        className="min-w-34 px-2 font-normal text-muted-foreground"
        onClick={onReject}
      >
        {hasIcons && <X size={16} aria-hidden />}
        {rejectLabel}
      </Button>
      <Button
        size="sm"
        variant={isNewest ? 'default' : 'secondary'}
        disabled={disabled}
        busy={busy}
        className="min-w-34 px-2"
        onClick={onConfirm}
      >
        {hasIcons && !busy && <Check size={16} aria-hidden />}
        {busy ? '处理中…' : confirmLabel}
      </Button>
    </div>
  )
}
