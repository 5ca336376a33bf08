/*
 * Draws the two answers to a proposal, and the result once it is decided. The parent owns the
 * decision: a click passes the action to `onDecide`, and the parent reports the running action
 * back through `busy`.
 */
import { Check, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { CardActions, CardButton } from './CardParts'
import { useIsNewestQuestion } from './useIsNewestQuestion'
import type { ProposalAction } from './useProposalDecision'

interface ProposalAnswersProps {
  reject: string
  accept: string
  /**
   * The action that is running. It disables both buttons, so no second answer can be clicked
   * meanwhile, but only the matching button is shown as busy.
   */
  busy: ProposalAction | undefined
  onDecide: (action: ProposalAction) => void
}

/**
 * The accept button is emphasized only while `isNewest` is true. The hook's ref has to stay on the
 * row of buttons, which is the element it is given to observe.
 */
export function ProposalAnswers({ reject, accept, busy, onDecide }: ProposalAnswersProps) {
  const { questionRef, isNewest } = useIsNewestQuestion()
  return (
    <CardActions ref={questionRef}>
      <CardButton
        variant="outline"
        icon={X}
        busy={busy === 'reject'}
        disabled={!!busy}
        onClick={() => onDecide('reject')}
      >
        {reject}
      </CardButton>
      <CardButton
        variant={isNewest ? 'default' : 'secondary'}
        icon={Check}
        busy={busy === 'accept'}
        disabled={!!busy}
        onClick={() => onDecide('accept')}
      >
        {accept}
      </CardButton>
    </CardActions>
  )
}

/** The result of a proposal that the user has decided. */
export const ProposalOutcome = ({ done, children }: { done: boolean; children: ReactNode }) => (
  <div role="status" className="flex gap-2 rounded-inner bg-fill px-3 py-2 text-muted-foreground tabular-nums">
    {done ? (
      <Check size={16} className="mt-0.5 shrink-0" aria-hidden />
    ) : (
      <X size={16} className="mt-0.5 shrink-0" aria-hidden />
    )}
    <div className="min-w-0 flex-1">{children}</div>
  </div>
)
