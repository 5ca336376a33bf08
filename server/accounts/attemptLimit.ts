/** Limits how often a secret can be guessed. After too many wrong tries, even the right one is refused for a while. */
import { ApiError } from '../http/errors.ts'
import { perWorld } from '../storage/perWorld.ts'
import type { World } from '../World.ts'

const WAIT_MS = 15 * 60_000

const triesOf = perWorld(() => new Map<string, { count: number; since: number }>())

/** `name` identifies the secret and its owner. */
export async function limitAttempts(
  world: World,
  name: string,
  most: number,
  isRight: () => Promise<boolean>,
): Promise<boolean> {
  const tries = triesOf(world)
  const { count, since } = tries.get(name) ?? { count: 0, since: Date.now() }
  // If `since` is in the future, the server's clock was set back. The limit ends then: otherwise the user would have
  // to wait until the clock reaches that time again.
  const isOver = since + WAIT_MS <= Date.now() || since > Date.now()
  if (count >= most && !isOver) throw new ApiError(429, '密码错误次数过多，请 15 分钟后再试', 'TOO_MANY_TRIES')
  // The try is counted before its result is known. Otherwise any number of tries could run in parallel.
  tries.set(name, isOver ? { count: 1, since: Date.now() } : { count: count + 1, since })
  const wasRight = await isRight()
  if (wasRight) tries.delete(name)
  return wasRight
}

/** Call this when the secret was changed. */
export const resetAttempts = (world: World, name: string): void => void triesOf(world).delete(name)
