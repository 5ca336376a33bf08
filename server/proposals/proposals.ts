import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

export interface Operation {
  type: string
  summary: string
  payload: Record<string, unknown>
}
export interface OperationResult {
  ok: boolean
  type: string
  error?: string
  taskId?: string
  delivery?: { href: string; label: string }
  deletedMessageIds?: string[]
}
interface ProposalFields {
  /**
   * Where the proposal was made: the id of a job or a project conversation in the cloud tasks, or "assistant:…" for a
   * chat.
   */
  jobId: string
  sessionId: string | null
  status: 'pending' | 'confirmed' | 'rejected' | 'expired'
  /** True if the user didn't reject the proposal on its card, but cancelled or changed it by a message. */
  isOvertaken?: true
  operations: Operation[]
  /** Null until all operations have been carried out. */
  results: OperationResult[] | null
  expiresAt: string
  requiresPassword: boolean
}
export type Proposal = ProposalFields & Stored

export const proposalsOf = (world: World) => world.records.table<ProposalFields>('proposals')

const VALID_MS = 24 * 3600_000

const jobOfChat = (sessionId: string | null): string => `assistant:${sessionId ?? 'chat'}`

export const summaryOf = ({ operations }: Proposal): string => operations.map(({ summary }) => summary).join('、')

/** The proposals of a chat, latest last. */
export const inChat = (world: World, userId: string, sessionId: string | null): Proposal[] =>
  proposalsOf(world)
    .all(userId)
    .filter(({ jobId }) => jobId === jobOfChat(sessionId))

/**
 * Whether the proposal still waits for the user's consent. The time is checked, too, because the status of an expired
 * proposal only changes when the app requests that proposal.
 */
export const isWaiting = ({ status, expiresAt }: Proposal): boolean =>
  status === 'pending' && Date.parse(expiresAt) > Date.now()

export const propose = (
  world: World,
  userId: string,
  {
    sessionId,
    jobId = jobOfChat(sessionId),
    operations,
    validMs = VALID_MS,
  }: Pick<Proposal, 'sessionId' | 'operations'> & { jobId?: string; validMs?: number },
): Proposal =>
  proposalsOf(world).insert(userId, {
    jobId,
    sessionId,
    status: 'pending',
    operations,
    results: null,
    expiresAt: new Date(Date.now() + validMs).toISOString(),
    requiresPassword: operations.some(({ type }) => type === 'delete_app_album_photo'),
  })

export const withdrawProposal = (world: World, proposal: Proposal): Proposal =>
  proposalsOf(world).update(proposal, { status: 'rejected', isOvertaken: true })
