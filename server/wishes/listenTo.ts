import { withoutInvented } from '../assistant/speech.ts'
import type { Block } from '../chat/blocks.ts'
import { isPrivate, type Message } from '../messages.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import type { Hearing } from './Wish.ts'

/** A card that is quoted stands before the words. */
const QUOTED = /^\[(.{1,10}卡片)\][^]*\[\/\1\]\s*/

/** A question with choices stands in the text as the token of its block; a card below the words has none. */
function withQuestions({ content, uiSpec }: Message & { uiSpec?: { id: string; spec: Block }[] }): string {
  const questionOf = ({ root, elements }: Block) => (elements[root]!.props as { question?: string }).question ?? ''
  return (uiSpec ?? []).reduce((text, { id, spec }) => text.replace(`[[ui:${id}]]`, questionOf(spec)), content)
}

/** Messages that a turn may still refer to. */
const MOST_BEFORE = 40

/** The words of a turn as they were meant. `before` is what was said in this chat until then. */
export function listenTo(world: World, userId: string, said: string, before: readonly Message[]): Hearing {
  const clock = userClock(world, userId)
  // What lies in the private space by now is told on to none.
  const latest = before.slice(-MOST_BEFORE).filter((message) => !isPrivate(world, message))
  const wordsOf = (role: string) =>
    latest.flatMap((message) => (message.role === role ? withQuestions(message).trim() || [] : [])).reverse()
  const [question = ''] = wordsOf('assistant')
  // Nothing is done on words that nobody said. Over hundreds of blanks the patterns would go for a second.
  const text = withoutInvented(said.replace(QUOTED, ''))
    .trim()
    .replace(/(\s\s)\s+/g, '$1')
  return { world, userId, text, clock, today: clock.day(), question, earlier: wordsOf('user') }
}
