import { pathSegment } from '@/core/http/pathSegment'
import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'
import { sets } from '@/core/http/writes'

/** One thing that the assistant asks to do. */
export interface ProposalOperation {
  /** The kind, such as "create_todo". */
  type: string
  /** For the user; may be empty. */
  summary?: string
  payload?: Record<string, unknown>
}

interface OperationDelivery {
  href: string
  label: string
}

export interface OperationResult {
  ok: boolean
  type: string
  error?: string
  /** Work that goes on in the background. */
  taskId?: string
  /** A page to open or a file to fetch. */
  delivery?: OperationDelivery
  deletedMessageIds?: string[]
}

export interface RemoteJobProposal {
  id: string
  /** "assistant:…" when the assistant made it, else the cloud task's. */
  jobId: string
  status: 'pending' | 'confirmed' | 'rejected' | 'expired'
  operations: ProposalOperation[]
  results?: OperationResult[] | null
  expiresAt?: string | null
  /** Confirmed only after a second look. */
  requiresPassword?: boolean
}

type ProposalDecision = Pick<RemoteJobProposal, 'status' | 'results'>

/** A picture is made while the server still answers. */
const IMAGE_TIMEOUT_MS = 150_000

const proposal = (id: string): string => `/agent-tools/proposals/${pathSegment(id)}`

/** What the assistant and its cloud tasks may do only when the user has said yes. */
export const ProposalsApi = {
  listOfJob: async (jobId: string, signal?: AbortSignal): Promise<RemoteJobProposal[]> =>
    unwrapData(
      await typedApiClient.GET<{ items: RemoteJobProposal[] }>('/agent-tools/proposals', {
        params: { query: { jobId } },
        signal,
      }),
    ).items,

  get: async (id: string, signal?: AbortSignal): Promise<RemoteJobProposal> =>
    unwrapData(
      await typedApiClient.GET<RemoteJobProposal>('/agent-tools/proposals/{id}', { params: { path: { id } }, signal }),
    ),

  confirm: async ({ id, operations }: Pick<RemoteJobProposal, 'id' | 'operations'>): Promise<ProposalDecision> => {
    const makesImage = operations.some(({ type }) => type === 'generate_image')
    return sets.post(`${proposal(id)}/confirm`, {}, makesImage ? IMAGE_TIMEOUT_MS : undefined)
  },

  reject: async (id: string): Promise<Pick<RemoteJobProposal, 'status'>> => sets.post(`${proposal(id)}/reject`, {}),
}
