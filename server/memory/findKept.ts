/**
 * Finds what answers a question among all that the user has kept or told: the sentence with most of its letters. As in
 * every search, a letter that few sentences have counts for more.
 */
import { markdownToPlainText } from '../../src/markdown/markdownToPlainText.ts'
import { isQuestion } from '../gist/gistOf.ts'
import { FINDABLE, type Findable } from '../resources/findable.ts'
import { dayOf, userClock } from '../userClock.ts'
import type { World } from '../World.ts'

/** What is looked through. */
const KINDS = ['memory', 'note', 'diary', 'todo', 'schedule', 'bill', 'chat'] as const
type Kind = (typeof KINDS)[number]

export interface Kept {
  kind: Kind
  id: string
  /** One sentence of it. */
  text: string
  /** YYYY-MM-DD */
  day: string
  /** Of a plan its hour, of a bill its sum. */
  detail?: string | null
  /** Or else it only comes near. */
  isSure: boolean
}

/** So much of a question stands in its answer, and in what only comes near. */
const FITS = 0.4
const IS_NEAR = 0.25

export function findKept(world: World, userId: string, question: string): Kept | undefined {
  const near = findNear(question, allSentences(world, userId))
  // What was only asked before tells nothing.
  const best = near.find(({ kind, text }) => kind !== 'chat' || !(text.startsWith(question) || isQuestion(text)))
  if (!best) return undefined
  const { kind, record, text, fit } = best
  const { id, detail } = record
  const day = dayOf(userClock(world, userId), record.date) ?? ''
  return { kind, id, text: markdownToPlainText(text).trim(), day, detail, isSure: fit >= FITS }
}

interface Sentence {
  kind: Kind
  record: Findable
  text: string
}

const allSentences = (world: World, userId: string): Sentence[] =>
  KINDS.flatMap((kind) => {
    const all: Findable[] = FINDABLE[kind](world, userId)
    const told = all.filter((record) => !record.isAnswer)
    return told.flatMap((record) => sentencesOf(record.text).map((text) => ({ kind, record, text })))
  })

/** A short text is told as a whole: 红烧肉放黄酒。小火一个半钟头。 */
const SHORT = 80
/** Others wait while it is looked through: of what has no end only the beginning counts. */
const MOST_LETTERS = 100_000

function sentencesOf(whole: string): string[] {
  const text = whole.slice(0, MOST_LETTERS)
  return text.length > SHORT ? text.split(/(?<=[。！!？?；;])|\n+/) : [text]
}

/** Among few sentences each letter is rare: new users have them told apart as if there were more. */
const OTHERS = 100
/** Of two sentences with the same letters the shorter one speaks more of them. */
const LONG = 200
/** What was only said counts for less than what was to be kept. */
const ONLY_SAID = 0.8

/** Those that come near, the best first, each with the share of the question that it holds. */
function findNear(question: string, sentences: readonly Sentence[]): (Sentence & { fit: number })[] {
  const pieces = piecesOf(question)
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

/** They make a sentence a question, and tell nothing of what it asks for. */
const ASKING =
  /请问|帮我|告诉我|给我|还?记得|忘了?|想不起来|找不[到着]|有没有|关于|提到|一下|记录|出来|来着|那[天个]|什么时候|干嘛|[干做][了些过]*(?:什么|啥)去?|什么|啥时候|啥|谁|怎么|哪[里儿个天年位]?|几[号点个月天岁次]?|多[少久大长高宽重远]|[的了吗呢吧呀啊是我你在有和与把就也都那这里到找搜查翻看写说聊拍过篇张条]/g

/** What a question is about: 有没有写过海边的事 · 海边 事 */
export const wordsAsked = (question: string): string[] =>
  question.replace(ASKING, ' ').match(/\p{Script=Han}+|[a-z]+|\d+/giu) ?? []

/** One thing under several names. */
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

/** Letters of Chinese, alone and with the next one; of other languages whole words. */
export const piecesOf = (question: string): string[] => [
  ...new Set(
    wordsAsked(plain(question)).flatMap((word) =>
      /^\w/.test(word) ? word : Array.from(word).flatMap((letter, at) => [letter, word.slice(at, at + 2)]),
    ),
  ),
]
