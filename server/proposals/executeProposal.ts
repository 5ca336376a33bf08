import { errorMessageOf } from '../http/errors.ts'
import type { World } from '../World.ts'
import { changeRecords } from './changeRecords.ts'
import { makePicture, startCloudTask, startVideo } from './makeMedia.ts'
import { proposalsOf, type Operation, type OperationResult, type Proposal } from './proposals.ts'

interface Permission {
  world: World
  userId: string
  sessionId: string | null
}
type Outcome = Omit<OperationResult, 'ok' | 'type'>
export type ExecuteOperation = (permission: Permission, payload: Operation['payload']) => Outcome | Promise<Outcome>

const PERFORM = new Map<string, ExecuteOperation>(
  Object.entries({
    ...changeRecords,
    generate_image: makePicture,
    generate_video: startVideo,
    propose_cloud_task: startCloudTask,
  }),
)

/**
 * Carries out the operations that the user has confirmed. Drawing a picture takes a while, so the request doesn't wait
 * for it, and the app asks for the result later.
 */
export async function executeProposal(world: World, proposal: Proposal): Promise<void> {
  const { userId, sessionId, operations } = proposal
  const all = async () => {
    const results: OperationResult[] = []
    for (const operation of operations) results.push(await perform({ world, userId, sessionId }, operation))
    const kept = proposalsOf(world).find(userId, proposal.id)
    if (kept) proposalsOf(world).update(kept, { results })
  }
  if (operations.some(({ type }) => type === 'generate_image')) void all()
  else await all()
}

async function perform(permission: Permission, { type, payload }: Operation): Promise<OperationResult> {
  try {
    const act = PERFORM.get(type)
    if (!act) return { type, ok: false, error: '这台服务器不会做这件事' }
    return { type, ok: true, ...(await act(permission, payload)) }
  } catch (failure) {
    return { type, ok: false, error: errorMessageOf(failure, `proposal ${type}`, '操作执行失败') }
  }
}
