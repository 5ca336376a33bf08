import { AdminInlineReference } from '../admin/AdminInlineReference'
import type { UiElement } from '../catalog/ChatUiCatalog'
import { AssistantProposalApproval } from './AssistantProposalApproval'

/** A proposed operation. The reply contains only its id; the operation itself is read from the server. */
export function OperationApproval({ props: { proposalId = '' } }: UiElement<'OperationApproval'>) {
  if (/^admin_(action|result)_/.test(proposalId))
    return <AdminInlineReference key={proposalId} reference={proposalId} />
  return <AssistantProposalApproval key={proposalId} proposalId={proposalId} />
}
