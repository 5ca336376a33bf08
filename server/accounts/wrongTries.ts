/** After some wrong tries even the right secret has to wait, or a program could try them all. */
import { Refusal } from '../http/refusals.ts'
import { perWorld } from '../storage/perWorld.ts'
import type { World } from '../World.ts'

const WAIT_MS = 15 * 60_000

const triesOf = perWorld(() => new Map<string, { count: number; since: number }>())

/** `name` says whose secret is tried, and which. */
export async function tryWithin(
  world: World,
  name: string,
  most: number,
  isRight: () => Promise<boolean>,
): Promise<boolean> {
  const tries = triesOf(world)
  const { count, since } = tries.get(name) ?? { count: 0, since: Date.now() }
  // Tries in the future tell of a clock that was set back, and nobody waits until that has caught up.
  const isOver = since + WAIT_MS <= Date.now() || since > Date.now()
  if (count >= most && !isOver) throw new Refusal(429, '密码错误次数过多，请 15 分钟后再试', 'TOO_MANY_TRIES')
  // Counted before it is known, or any number of tries could be made at once.
  tries.set(name, isOver ? { count: 1, since: Date.now() } : { count: count + 1, since })
  const wasRight = await isRight()
  if (wasRight) tries.delete(name)
  return wasRight
}

/** The secret is another one now. */
export const forgetTries = (world: World, name: string): void => void triesOf(world).delete(name)
