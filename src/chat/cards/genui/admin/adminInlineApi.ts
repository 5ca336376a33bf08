import { Capacitor } from '@capacitor/core'
import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'
import { writeOnce } from '@/core/http/writeOnce'
import { queries } from '@/core/http/writes'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { getPlatformName, isNativeApp } from '@/core/platform/platform'
import type { ProposalOperation } from '@/services/ProposalsApi'

export type AdminReferenceKind = 'action' | 'result'

export interface AdminProposal {
  id: string
  /** "pending" while the proposal waits for a decision, then "confirmed", "rejected" and the like. */
  status: string
  expiresAt?: string
  operations: ProposalOperation[]
}

/** An operation that waits for a decision, or the report of one that was executed. */
export interface AdminReference {
  proposal?: AdminProposal
  fingerprintEnabled?: boolean
  message?: string
}

interface Verification {
  password?: string
  publicKey?: string
  signature?: string
  challengeId?: string
}

interface Outcome {
  message?: string
}
type FindOutcome = () => Promise<Outcome | undefined>

const OPERATION = '/admin/assistant/inline/operations/{id}'
const RESULT = '/admin/assistant/inline/results/{id}'

const at = (id: string) => ({ params: { path: { id } } })

export const adminInlineApi = {
  read: async (kind: AdminReferenceKind, id: string, signal?: AbortSignal): Promise<AdminReference> =>
    unwrapData(await typedApiClient.GET<AdminReference>(kind === 'result' ? RESULT : OPERATION, { ...at(id), signal })),

  /** `findOutcome` reads the result if the response is lost. */
  confirm: (id: string, body: Verification, findOutcome: FindOutcome): Promise<Outcome> =>
    writeOnce(
      async () => unwrapData(await typedApiClient.POST<Outcome>(`${OPERATION}/confirm`, { ...at(id), body })),
      findOutcome,
    ),

  reject: (id: string, findOutcome: FindOutcome): Promise<Outcome> =>
    writeOnce(async () => unwrapData(await typedApiClient.POST<Outcome>(`${OPERATION}/reject`, at(id))), findOutcome),
}

/** Whether this phone supports the confirmation by fingerprint. */
export async function canSignWithFingerprint(): Promise<boolean> {
  if (!isNativeApp() || getPlatformName() !== 'android' || !Capacitor.isPluginAvailable('AdminApproval')) return false
  return (await nativePlugins.adminApproval.available()).available
}

/**
 * Signs a challenge from the server with the phone's key. The first time, the password is needed too: the server then
 * stores the key, and later accepts the signature alone.
 */
export async function signAdminChallenge(id: string, password?: string): Promise<Verification> {
  const { challengeId, challenge } = unwrapData(
    await queries.POST<{ challengeId: string; challenge: string }>(`${OPERATION}/challenge`, at(id)),
  )
  const { signature, publicKey } = await nativePlugins.adminApproval.sign({ challenge })
  return password ? { password, publicKey, signature, challengeId } : { signature, challengeId }
}
