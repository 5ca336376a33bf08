/** Words that a test wants to be "heard" next, whatever the microphone sends. */
import type { World } from '../World.ts'

const toldWords = (world: World) => world.records.table<{ text: string }>('toldWords')

export const tellWords = (world: World, userId: string, text: string) => toldWords(world).insert(userId, { text })

export function takeTold(world: World, userId: string): string | undefined {
  const [next] = toldWords(world).all(userId)
  if (next) toldWords(world).remove(next)
  return next?.text
}
