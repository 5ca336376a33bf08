import { useRef, useState } from 'react'
import { toast } from 'sonner'
import { messageOf } from '@/core/text/messageOf'

export type ProposalAction = 'accept' | 'reject'

interface DecisionAnswer {
  status: string
}

interface DecisionOptions<Answer extends DecisionAnswer> {
  /** The proposal's status in the data of the card. */
  status: string
  send: (action: ProposalAction) => Promise<Answer>
  onDecided: (action: ProposalAction, answer: Answer) => void
}

/** Sends the user's answer to a proposal only once, even if the user taps the button several times. */
export function useProposalDecision<Answer extends DecisionAnswer>({
  status: stored,
  send,
  onDecided,
}: DecisionOptions<Answer>) {
  const [decided, setDecided] = useState<string>()
  const [busy, setBusy] = useState<ProposalAction>()
  const isRunning = useRef(false)
  const status = decided ?? stored
  const decide = async (action: ProposalAction) => {
    if (status !== 'pending' || isRunning.current) return
    isRunning.current = true
    setBusy(action)
    try {
      const answer = await send(action)
      setDecided(answer.status)
      onDecided(action, answer)
    } catch (failure) {
      toast.error(messageOf(failure, '操作失败，请稍后重试'))
    } finally {
      isRunning.current = false
      setBusy(undefined)
    }
  }
  return { status, busy, decide: (action: ProposalAction) => void decide(action) }
}
