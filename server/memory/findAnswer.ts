/**
 * Finds the answer to a question in everything that the user has stored or said: the sentence that shares the most
 * characters with it. Characters that occur in few sentences count for more.
 */
import { markdownToPlainText } from '../../src/markdown/markdownToPlainText.ts'
import { isQuestion } from '../intents/classifier/classifyIntent.ts'
import { SEARCHABLE_RECORDS, type SearchableRecord } from '../resources/searchableRecords.ts'
import { dayOf, userClock } from '../userClock.ts'
import type { World } from '../World.ts'

/** The kinds of records that are searched. */
const KINDS = ['memory', 'note', 'diary', 'todo', 'schedule', 'bill', 'chat'] as const
type Kind = (typeof KINDS)[number]

export interface FoundText {
  kind: Kind
  id: string
  /** The sentence that was found. */
  text: string
  /** YYYY-MM-DD */
  day: string
  /** The time of a plan, or the amount of a bill. */
  detail?: string | null
  /** Whether the sentence answers the question. Otherwise it is only similar. */
  isSure: boolean
}

/** A sentence that contains this share of the question is the answer. */
const FITS = 0.4
/** A sentence that contains less than this share of the question is not even similar. */
const IS_NEAR = 0.25

export function findAnswer(world: World, userId: string, question: string): FoundText | undefined {
  const near = findNear(question, allSentences(world, userId))
  // The chat also contains this question and earlier ones, which are no answers.
  const best = near.find(({ kind, text }) => kind !== 'chat' || !(text.startsWith(question) || isQuestion(text)))
  if (!best) return undefined
  const { kind, record, text, fit } = best
  const { id, detail } = record
  const day = dayOf(userClock(world, userId), record.date) ?? ''
  return { kind, id, text: markdownToPlainText(text).trim(), day, detail, isSure: fit >= FITS }
}

interface Sentence {
  kind: Kind
  record: SearchableRecord
  text: string
}

const allSentences = (world: World, userId: string): Sentence[] =>
  KINDS.flatMap((kind) => {
    const all: SearchableRecord[] = SEARCHABLE_RECORDS[kind](world, userId)
    const told = all.filter((record) => !record.isAnswer)
    return told.flatMap((record) => sentencesOf(record.text).map((text) => ({ kind, record, text })))
  })

/** A short text counts as one sentence: 红烧肉放黄酒。小火一个半钟头。 */
const SHORT = 80
/** Other requests wait during the search, so only the beginning of a very long text counts. */
const MAX_CHARACTERS = 100_000

function sentencesOf(whole: string): string[] {
  const text = whole.slice(0, MAX_CHARACTERS)
  return text.length > SHORT ? text.split(/(?<=[。！!？?；;])|\n+/) : [text]
}

/**
 * Added to the number of sentences. A new user has only a few, and a character that occurs in one or two of them would
 * otherwise seem too frequent to count.
 */
const OTHERS = 100
/**
 * A sentence of this length counts half. If two sentences share the same characters with the question, the shorter one
 * fits better.
 */
const LONG = 200
/** What was only said in the chat counts for less than what was stored. */
const ONLY_SAID = 0.8

/** The similar sentences, best first. `fit` is the share of the question that a sentence contains. */
function findNear(question: string, sentences: readonly Sentence[]): (Sentence & { fit: number })[] {
  const pieces = searchPiecesOf(question)
  const counts = new Map(pieces.map((piece) => [piece, 0]))
  const alike = sentences.flatMap((sentence) => {
    const text = plain(sentence.text)
    const shared = pieces.filter((piece) => text.includes(piece))
    for (const piece of shared) counts.set(piece, counts.get(piece)! + 1)
    return shared.length ? { ...sentence, shared } : []
  })
  const weigh = (some: readonly string[]) =>
    some.reduce((sum, piece) => sum + Math.log((sentences.length + OTHERS) / (counts.get(piece)! + 1)), 0)
  const whole = weigh(pieces)
  return alike
    .map(({ shared, ...sentence }) => {
      const share = weigh(shared) / whole / (1 + sentence.text.length / LONG)
      return { ...sentence, fit: sentence.kind === 'chat' ? share * ONLY_SAID : share }
    })
    .filter(({ fit }) => fit >= IS_NEAR)
    .sort((a, b) => b.fit - a.fit || b.record.date.localeCompare(a.record.date))
}

/** Words that make a sentence a question, but don't belong to its subject. */
const ASKING =
  /请问|帮我|告诉我|给我|还?记得|忘了?|想不起来|找不[到着]|有没有|关于|提到|一下|记录|出来|来着|那[天个]|什么时候|干嘛|[干做][了些过]*(?:什么|啥)去?|什么|啥时候|啥|谁|怎么|哪[里儿个天年位]?|几[号点个月天岁次]?|多[少久大长高宽重远]|[的了吗呢吧呀啊是我你在有和与把就也都那这里到找搜查翻看写说聊拍过篇张条]/g

/** The subject of a question: 海边 and 事 for 有没有写过海边的事 */
export const questionKeywords = (question: string): string[] =>
  question.replace(ASKING, ' ').match(/\p{Script=Han}+|[a-z]+|\d+/giu) ?? []

/** Different names of the same thing. */
const NAMES: Record<string, string> = {
  妈妈: '妈',
  母亲: '妈',
  爸爸: '爸',
  父亲: '爸',
  儿子: '孩子',
  女儿: '孩子',
  闺女: '孩子',
  媳妇: '老婆',
  妻子: '老婆',
  手机号: '电话',
}
const NAMED = new RegExp(Object.keys(NAMES).join('|'), 'g')
const plain = (text: string) => text.toLowerCase().replace(NAMED, (name) => NAMES[name]!)

/** Chinese characters, each alone and together with the next one, and whole words of other languages. */
export const searchPiecesOf = (question: string): string[] => [
  ...new Set(
    questionKeywords(plain(question)).flatMap((word) =>
      /^\w/.test(word) ? word : Array.from(word).flatMap((letter, at) => [letter, word.slice(at, at + 2)]),
    ),
  ),
]
