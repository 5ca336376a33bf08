import { useAuth } from '@/auth/useAuth'
import { ProposalOutcomeCard } from './outcome/ProposalOutcomeCard'
import { RemoteJobProposalCard } from './RemoteJobProposalCard'
import { useAssistantProposal } from './useAssistantProposal'

/** Operations that the assistant proposes, and that the user can confirm or reject. */
export function AssistantProposalApproval({ proposalId }: { proposalId: string }) {
  const { user } = useAuth()
  if (!user) return null
  return <ProposalOfUser key={`${user.id} ${proposalId}`} proposalId={proposalId} userId={user.id} />
}

function ProposalOfUser({ proposalId, userId }: { proposalId: string; userId: string }) {
  const { proposal, isExpired, feedback, isBusy, isAwaitingMedia, isStalled, confirm, reject } = useAssistantProposal(
    proposalId,
    userId,
  )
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
