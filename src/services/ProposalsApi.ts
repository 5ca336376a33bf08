import { pathSegment } from '@/core/http/pathSegment'
import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'
import { sets } from '@/core/http/writes'

/** One operation that needs the user's consent. */
export interface ProposalOperation {
  /** The kind, such as "create_todo". */
  type: string
  /** A description for the user; may be empty. */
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
  /** Set if the operation continues as a background task. */
  taskId?: string
  /** A page to open or a file to download. */
  delivery?: OperationDelivery
  deletedMessageIds?: string[]
}

export interface RemoteJobProposal {
  id: string
  /** "assistant:…" for a proposal of the assistant, otherwise the id of the cloud task. */
  jobId: string
  status: 'pending' | 'confirmed' | 'rejected' | 'expired'
  operations: ProposalOperation[]
  results?: OperationResult[] | null
  expiresAt?: string | null
  /** The user has to review the operations before confirming them. Despite the name, the app asks for no password. */
  requiresPassword?: boolean
}

type ProposalDecision = Pick<RemoteJobProposal, 'status' | 'results'>

/**
 * Timeout for operations that generate an image. Some servers respond only when the image is finished. The local server
 * responds at once, and the app asks for the result later.
 */
const IMAGE_TIMEOUT_MS = 150_000

const proposal = (id: string): string => `/agent-tools/proposals/${pathSegment(id)}`

/** Operations that the assistant and its cloud tasks may carry out only with the user's consent. */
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
