import type { ProposalOperation, RemoteJobProposal } from '@/services/ProposalsApi'

export const PROPOSE_CLOUD_TASK = 'propose_cloud_task'

export const isTodoCreation = ({ type }: ProposalOperation): boolean => type === 'create_todo'

/** True if the operation only lets the assistant read a document, and changes nothing. */
export const isDocumentReadGrant = ({ type, payload }: ProposalOperation): boolean =>
  type === 'request_task_document_access' || (type === 'request_app_project_file_access' && payload?.action === 'read')

export const isCloudTaskProposal = ({ operations }: RemoteJobProposal): boolean =>
  operations.length > 0 && operations.every(({ type }) => type === PROPOSE_CLOUD_TASK)

export const textOf = (value: unknown): string => (typeof value === 'string' ? value.trim() : '')
