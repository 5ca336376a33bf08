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

/** Says nothing of the wish. "谢谢你提醒我" stays, or it would be one. */
const MANNERS =
  /(?<=^|[，,。！!；;\n])(?:[，,！!\s]|你好|您好|嗨|哈喽|小汐[啊呀哦]?|对了|不好意思|那(?=[请麻帮你就])|请问(?:一下|我|你|您)?|麻烦(?:你|您|一下)*|拜托(?:你|您)?|请(?=[你您帮把提每在给再记替])|(?<=请)[你您]|(?:谢谢|辛苦)(?:你|您)?(?:了|啦)?(?=[，,。！!\s]|$))+/g

/** In what is typed without marks a blank stands between two clauses, but not before a sum: 午饭 26 */
const BLANK = /(?<=[一-龥])[ \t]+(?=[一-龥])/g

/** Messages that a turn may still refer to. */
const MOST_BEFORE = 40

/** The words of a turn as they were meant. `before` is what was said in this chat until then. */
export function listenTo(world: World, userId: string, said: string, before: readonly Message[]): Hearing {
  const clock = userClock(world, userId)
  // What lies in the private space by now is told on to none.
  const latest = before.slice(-MOST_BEFORE).filter((message) => !isPrivate(world, message))
  const wordsOf = (role: string) =>
    latest.flatMap((message) => (message.role === role ? withQuestions(message).trim() || [] : [])).reverse()
  const answers = wordsOf('assistant')
  // Nothing is done on words that nobody said. Over hundreds of blanks the patterns would go for a second.
  const words = withoutInvented(said.replace(QUOTED, ''))
    .trim()
    .replace(/(\s\s)\s+/g, '$1')
  const text = words.replace(BLANK, '，').replace(MANNERS, '')
  const [question = ''] = answers
  return { world, userId, text, words, clock, today: clock.day(), question, answers, earlier: wordsOf('user') }
}
