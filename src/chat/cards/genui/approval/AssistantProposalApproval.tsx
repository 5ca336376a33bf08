import { useEffect, useState } from 'react'
import { useAuth } from '@/auth/useAuth'
import { ProposalOutcomeCard } from './outcome/ProposalOutcomeCard'
import { RemoteJobProposalCard } from './RemoteJobProposalCard'
import { useAssistantProposal } from './useAssistantProposal'

/** What the assistant wants to do, for the user to allow or refuse. */
export function AssistantProposalApproval({ proposalId }: { proposalId: string }) {
  const { user } = useAuth()
  if (!user) return null
  return <ProposalOfUser key={`${user.id} ${proposalId}`} proposalId={proposalId} userId={user.id} />
}

function ProposalOfUser({ proposalId, userId }: { proposalId: string; userId: string }) {
  const { proposal, feedback, isBusy, isAwaitingMedia, isStalled, confirm, reject } = useAssistantProposal(
    proposalId,
    userId,
  )
  const isExpired = useHasPassed(proposal?.expiresAt)
  if (proposal?.status === 'pending' && !isExpired)
    return (
      <RemoteJobProposalCard
        items={[proposal]}
        busyId={isBusy ? proposal.id : null}
        error={isBusy ? null : feedback}
        onConfirm={confirm}
        onReject={reject}
      />
    )
  return (
    <ProposalOutcomeCard
      proposal={proposal}
      isExpired={isExpired}
      feedback={feedback}
      isAwaitingMedia={isAwaitingMedia}
      isStalled={isStalled}
    />
  )
}

const CHECK_MS = 1_000

/** Becomes true at the very moment, also while nothing else happens on the page. */
function useHasPassed(time: string | null | undefined): boolean {
  const moment = Date.parse(time ?? '')
  const [now, setNow] = useState(Date.now)
  const isPassed = moment <= now
  useEffect(() => {
    if (isPassed || Number.isNaN(moment)) return
    const timer = setInterval(() => Date.now() >= moment && setNow(Date.now()), CHECK_MS)
    return () => clearInterval(timer)
  }, [isPassed, moment])
  return isPassed
}
