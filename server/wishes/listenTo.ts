import { withoutInvented } from '../assistant/speech.ts'
import type { Message } from '../messages.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import type { Hearing } from './Wish.ts'

/** A card that is quoted stands before the words. */
const QUOTED = /^\[(.{1,10}卡片)\][^]*\[\/\1\]\s*/

/** The words of a turn as they were meant. `before` is what was said in this chat until then. */
export function listenTo(world: World, userId: string, said: string, before: readonly Message[]): Hearing {
  const clock = userClock(world, userId)
  const wordsOf = (role: string) =>
    before.flatMap((message) => (message.role === role ? message.content : [])).reverse()
  const [question = ''] = wordsOf('assistant')
  // Nothing is done on words that nobody said.
  const text = withoutInvented(said.replace(QUOTED, '')).trim()
  return { world, userId, text, clock, today: clock.day(), question, earlier: wordsOf('user') }
}
