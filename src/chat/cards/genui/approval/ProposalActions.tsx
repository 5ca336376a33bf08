import { Check, X } from 'lucide-react'
import { CardActions, CardButton } from '../../CardParts'
import { useIsNewestQuestion } from '../../useIsNewestQuestion'

interface ProposalActionsProps {
  rejectLabel: string
  confirmLabel: string
  /** The decision on this proposal is being sent. */
  busy: boolean
  disabled: boolean
  hasIcons?: boolean
  onReject: () => void
  onConfirm: () => void
}

export function ProposalActions(props: ProposalActionsProps) {
  const { rejectLabel, confirmLabel, busy, disabled, hasIcons = false, onReject, onConfirm } = props
  const { questionRef, isNewest } = useIsNewestQuestion()
  return (
    <CardActions ref={questionRef}>
      <CardButton variant="outline" icon={hasIcons ? X : undefined} disabled={disabled} onClick={onReject}>
        {rejectLabel}
      </CardButton>
      <CardButton
        variant={isNewest ? 'default' : 'secondary'}
        icon={hasIcons ? Check : undefined}
        disabled={disabled}
        busy={busy}
        onClick={onConfirm}
      >
        {busy ? '处理中…' : confirmLabel}
      </CardButton>
    </CardActions>
  )
}
