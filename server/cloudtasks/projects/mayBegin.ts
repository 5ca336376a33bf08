import type { World } from '../../World.ts'
import { cloudPcOf } from '../cloudPc.ts'
import type { Job } from '../jobs.ts'

/** A turn begins after the one before it, on the cloud PC, which it starts. Other tasks need neither. */
export function mayBegin(
  world: World,
  { id, userId, conversationId }: Job,
  open: readonly Job[],
  now: number,
): boolean {
  if (!conversationId) return true
  // Of a user's open jobs the first one stands first.
  if (open.find((job) => job.conversationId === conversationId)?.id !== id) return false
  cloudPcOf(world, userId, now).start()
  return cloudPcOf(world, userId, now).isOn
}
