/** Tools for long-term memories about the user. */
import { z } from 'zod'
import { quoted } from '../assistant/wording.ts'
import { badRequest } from '../http/errors.ts'
import { parseDates } from '../intents/parsing/parseDates.ts'
import { memoriesOf, newMemory } from '../memory/memories.ts'
import { dayText, userClock } from '../userClock.ts'
import { words } from './fields.ts'
import { saveOnce } from './saveOnce.ts'
import { tool } from './Tool.ts'

export const remember = tool({
  name: 'remember',
  description: '长期记住关于用户的一件事',
  input: z.object({ content: words, replaces: words.optional().describe('以前记的那句不对了：原样写出它') }),
  run(context, { content, replaces }) {
    const memories = memoriesOf(context.world)
    const wrong = replaces && memories.all(context.userId).find((memory) => memory.content.includes(replaces))
    // `replaces` is the old memory that the user has corrected. If it isn't found, nothing is saved. Otherwise 小汐 would
    // remember both.
    if (replaces && !wrong) throw badRequest(`没有记着${quoted(replaces)}`)
    const today = userClock(context.world, context.userId).day()
    // Words such as 今天 are replaced by the date, because later they would mean another day.
    const dated = content.replace(/大?[前后]天|[昨今明]天/g, (name) => dayText(parseDates(name, today)!.from))
    const told = newMemory(dated)
    const memory = wrong ? memories.update(wrong, { content: dated }) : saveOnce(memories, context, told, () => told)
    return {
      said: `${wrong ? '改好了' : '记住了'}：${quoted(memory.content)}。`,
      data: { id: memory.id, content: memory.content },
    }
  },
})

const NOTHING_KNOWN = '你还没有让我长期记住什么。对我说「记住：…」就好。'
export const listOf = (memories: readonly string[]) =>
  memories.map((each) => `- ${each.replace(/\s*\n\s*/g, ' ')}`).join('\n')

/** Each pair of neighbouring characters in a text. */
const piecesOf = (text: string) => Array.from(text, (letter, at) => letter + (text[at + 1] ?? '')).slice(0, -1)

export const tellMemories = tool({
  name: 'tell_memories',
  description: '说出长期记住的事',
  input: z.object({}),
  run({ world, userId }) {
    const known = memoriesOf(world)
      .all(userId)
      .map(({ content }) => content)
    return { said: known.length ? `我记得这些：\n\n${listOf(known)}` : NOTHING_KNOWN, data: known }
  },
})

/**
 * Whether the longer memory contains at least half of the character pairs of the shorter one. The two memories then say
 * the same, or contradict each other.
 */
function areAlike(one: string, other: string): boolean {
  const [few, many] = [piecesOf(one), piecesOf(other)].sort((a, b) => a.length - b.length) as [string[], string[]]
  return few.length > 0 && few.filter((piece) => many.includes(piece)).length >= few.length / 2
}

export const reviewMemories = tool({
  name: 'review_memories',
  description: '回顾长期记忆，指出像是同一件事的条目',
  input: z.object({}),
  run({ world, userId }) {
    const known = memoriesOf(world)
      .all(userId)
      .map(({ content }) => content)
    if (!known.length) return { said: NOTHING_KNOWN }
    const alike = known.flatMap((content, at) => {
      const other = known.slice(0, at).find((each) => areAlike(each, content))
      return other ? `- ${quoted(other)}和${quoted(content)}` : []
    })
    const found = alike.length
      ? `这几条说的像是同一件事，看看要不要合并：\n\n${alike.join('\n')}`
      : `一共 ${known.length} 条，没有看到重复的：\n\n${listOf(known)}`
    return { said: `${found}\n\n我没有改动。点开「记忆」里的「长期记忆」，可以改，也可以删。` }
  },
})
