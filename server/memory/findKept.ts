/** Finds again what the user has kept or told, by the letters that it has in common with a question. */
import { markdownToPlainText } from '../../src/markdown/markdownToPlainText.ts'
import { asksSomething } from '../assistant/answerTo.ts'
import { withoutInvented } from '../assistant/speech.ts'
import { scheduledTasksOf } from '../cloudtasks/scheduled/tasks.ts'
import { isPrivate, messagesOf } from '../messages.ts'
import { billsOf } from '../plugins/finance/bills.ts'
import { listDiaries } from '../resources/diaries.ts'
import { dayOfNote } from '../resources/notes.ts'
import { todosOf } from '../resources/todos.ts'
import { userClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { memoriesOf } from './memories.ts'

export interface Kept {
  kind: 'memory' | 'todo' | 'schedule' | 'bill' | 'note' | 'diary' | 'chat'
  id: string
  /** One sentence of it. */
  text: string
  /** Day on which it was told, or for which it is planned. */
  day: string
  /** Of a plan its hour, of a bill its sum. */
  more?: string | null
}

const NUMBER = '\\d一二两三四五六七八九十'

/** What a question asks for, and how that looks in an answer. */
const SOUGHT: readonly [RegExp, RegExp, Kept['kind'][]?][] = [
  [
    /哪[一]?[天年]|几[号月点日时]|什么时候|啥时候/,
    new RegExp(`[${NUMBER}]+[月号日点年:：]|[周末初]|星期|[今明昨后前]天|早上|晚上`),
    ['todo', 'schedule', 'bill', 'diary', 'note'],
  ],
  [/电话|手机号/, /\d{5}/],
  [
    /多[少久长大高重远宽深厚粗]|(?<!哪)几[岁次个天排楼栋层斤米尺两码]/,
    new RegExp(`[${NUMBER}](?![点声下起样])`),
    ['bill'],
  ],
  [/哪[里儿]|在哪|放哪/, /[在放搁藏里上下给]/],
]
const soughtBy = (question: string) => SOUGHT.find(([asked]) => asked.test(question))
/** What its day or its sum tells is an answer, whatever words stand there. */
const answers = ([, looksRight, kinds = []]: (typeof SOUGHT)[number], { kind, text }: Kept) =>
  kinds.includes(kind) || looksRight.test(text)

/** 我今天的日记里写了… asks for nothing else. */
const KINDS: readonly [RegExp, Kept['kind']][] = [
  [/日记[里中]/, 'diary'],
  [/[随笔]记[里中]/, 'note'],
]

/** The same people and things under other names: a child may be a son or a daughter. */
const [CHILD, SON, DAUGHTER] = ['孩子|小孩|宝宝|娃娃?|宝贝', '儿子|小子', '女儿|闺女|姑娘']
const ALIKE: readonly [asked: string, told: string][] = [
  [CHILD, `${CHILD}|${SON}|${DAUGHTER}`],
  [SON, `${CHILD}|${SON}`],
  [DAUGHTER, `${CHILD}|${DAUGHTER}`],
  ...[
    '老婆|媳妇|爱人|妻子|太太|女朋友|女友|对象',
    '老公|爱人|丈夫|男朋友|男友|对象',
    '岳父|老?丈人',
    '岳母|丈母娘',
    '妈妈?|母亲',
    '爸爸?|父亲',
    '电话|手机号|号码',
    '快递|包裹',
  ].map((names): [string, string] => [names, names]),
  ...['过敏|忌口|忌讳|不[能爱可]?[吃喝](?!饭|早|惯)|[吃喝]不[得了]|别(?:让他|让她|给他|给她)?[吃喝]'].map(
    (names): [string, string] => [names, names],
  ),
]

/** 我家娃不能吃啥 asks for 我儿子对芒果过敏: words for the same are made the same. */
function inTheWordsOf(question: string): (text: string) => string {
  const asked = ALIKE.flatMap(([names, told]) => {
    const [name] = new RegExp(names).exec(question) ?? []
    return name ? [[new RegExp(told, 'g'), name] as const] : []
  })
  return (text) => asked.reduce((words, [told, name]) => words.replace(told, name), text)
}

/** Says nothing of what is looked for. */
const AROUND =
  /请问|给我(?:看看?|听听?)|[念读]给我听?|[发找翻调拿查]一?下|[找翻调拿]出来|发(?:给)?我|看{2}|叫(?=什么|啥|谁)|(?:日记|随记|笔记)[里中]面?|[写记]了|[说提讲聊记写]过|提到|有?几[篇条]|哪位(?:同学|学生|老师|家长|同事|朋友|客户)?|等等|找不[到着]|想不起来?|忘了|帮我|告诉我|看一?看|看一?下|查一?下|想一?下|想想|还?记得|知道|来着|之前|以前|上一?次|上回|最近|当时|原话|到底|具体|大概|一共|总共|哪[一]?[天年里儿个些]|哪|几[号月点日岁次个天]+|什么时候|啥时候|什么|啥|个么|谁|多[少久长大高重远](?:时间|钱)?|名字|时间|有没有|是不是|还有|花了|花过?(?=多少)|可以|提醒|那[个杯次张本件家条]|号码?|要?注意|[^\p{L}\p{N}]+/gu
/** So do these, unless nothing else is left: 吃药 */
const VERBS = /[那你能和跟与放搁用叫去看吃喝买在到呢吗么吧呀啊把给]/g
const FILLERS = /[的地得了是我\s]|\p{P}/gu
/** 妈妈 · 妈 */
const DOUBLED = /([妈爸爷奶姥哥姐弟妹叔舅姑宝])\1/g
const lettersOf = (text: string) => text.toLowerCase().replace(FILLERS, '').replace(DOUBLED, '$1')

const partsOf = (question: string) =>
  question.replace(AROUND, '|').replace(/\s/g, '').split('|').map(lettersOf).filter(Boolean)
/** 王姨电话给我一下，敲门没人应 */
const WANTS_IT = /^(?![你您给]).{2,}(?:给我|发我|告诉我)(?:一?下|一声|呗|吧)?$/
/** 糯米哪天翻身的，她妈问我: only the clause that asks tells what is looked for, if it names anything. */
function clauseAsking(question: string, least = 3): string {
  const clauses = question.split(/[，,。！!；;?？\s]+/).filter(Boolean)
  const asking = clauses.filter((clause) => asksSomething(clause) || WANTS_IT.test(clause)).join('，')
  const enough = /来着/.test(asking) ? 1 : least
  return clauses.length > 1 && countOf(withoutVerbs(partsOf(asking))) >= enough ? asking : question
}

const withoutVerbs = (parts: readonly string[]) => parts.flatMap((part) => part.split(VERBS)).filter(Boolean)
const countOf = (parts: readonly string[]) => parts.join('').length

/** From 0 to 1. A letter counts whole beside one of its neighbours: 考试 is only half in 考研复试. */
function likeness(parts: readonly string[], text: string): number {
  let [all, found] = [0, 0]
  for (const part of parts)
    for (let at = 0; at < part.length; at++) {
      all++
      const isWhole =
        part.length === 1 ||
        text.includes(part.slice(at, at + 2).padEnd(2, '|')) ||
        (at > 0 && text.includes(part.slice(at - 1, at + 1)))
      if (text.includes(part[at]!)) found += isWhole ? 1 : 0.5
    }
  return all ? found / all : 0
}

/** Others wait while it is looked through: of what has no end only the beginning counts. */
const MOST_LETTERS = 20_000
const LONGEST_SENTENCE = 500
const LONGEST_QUESTION = 100
/** A short note is told as a whole: 红烧肉放黄酒。小火一个半钟头。 */
const SHORT = 80
const sentencesOf = (text: string) =>
  (text.length <= SHORT ? [text] : text.slice(0, MOST_LETTERS).split(/(?<=[。！!；;])|\n+/)).filter((sentence) =>
    sentence.trim(),
  )

/** All that may hold an answer. */
function allKept(world: World, userId: string): Kept[] {
  const clock = userClock(world, userId)
  const messages = messagesOf(world)
    .all(userId)
    .filter((message) => message.role === 'user' && message.content && !isPrivate(world, message))
  const told = (kind: 'note' | 'chat', source: string) =>
    messages
      .filter((message) => message.source === source)
      .flatMap((message) => {
        const day = dayOfNote(message, clock)
        // What this server has "heard" in a recording nobody said.
        return sentencesOf(withoutInvented(message.content)).map((text): Kept => ({ kind, id: message.id, text, day }))
      })
  return [
    ...memoriesOf(world)
      .all(userId)
      .map(({ id, content, createdAt }): Kept => ({ kind: 'memory', id, text: content, day: clock.day(createdAt) })),
    ...todosOf(world)
      .all(userId)
      .map(({ id, title, date, time }): Kept => ({ kind: 'todo', id, text: title, day: date, more: time })),
    ...scheduledTasksOf(world)
      .all(userId)
      .flatMap(({ id, title, scheduleText, enabled }): Kept[] =>
        enabled ? [{ kind: 'schedule', id, text: title, day: clock.day(), more: scheduleText }] : [],
      ),
    ...billsOf(world)
      .all(userId)
      .map(({ id, description, category, amount, date }): Kept => {
        return { kind: 'bill', id, text: description || category, day: date, more: `${amount} 元` }
      }),
    ...told('note', 'daily_note'),
    ...listDiaries(world, userId).flatMap(({ id, content, date }) =>
      sentencesOf(content).map((text): Kept => ({ kind: 'diary', id, text, day: date.slice(0, 10) })),
    ),
    ...told('chat', 'chat'),
  ]
}

/** 充电桩密码想不起来了 */
export const FORGOTTEN = /(?:忘(?:记|光)?了|不记得了?|记不[清得起]来?了?|想不起来?了?)[呀啊哎]*(?=$|[，,。！!\s])/

/** What is said to hold the answer, and what only comes near. */
export const FITS = 0.75
const IS_NEAR = 0.5

/** What is asked stands in the chat by then. */
const isItself = ({ kind, text }: Kept, question: string) =>
  kind === 'chat' && (question.includes(text.slice(0, 20).trim()) || text.includes(question))

const SAYS_LITTLE = /[只个条一二两三四五六七八九十几多少上下前后天年月日号时候去来说讲写过想要会能该穿用放他她它]/g
/** Letters of Chinese, whole words of other languages. */
const piecesOf = (text: string) => text.toLowerCase().match(/[a-z]{2,}|\p{Script=Han}/gu) ?? []
/** 体育课 says more than its letters anywhere. */
const pairsOf = (text: string) =>
  Array.from(text, (letter, at) => letter + (text[at + 1] ?? '')).filter((pair) => /^\p{Script=Han}{2}$/u.test(pair))
const tellingIn = (question: string) =>
  partsOf(question.slice(0, LONGEST_QUESTION)).map((part) => part.replace(VERBS, ' ').replace(SAYS_LITTLE, ' '))

/** 糯米哪天翻身的: what stands behind is asked for, and she is named in many. */
const ASKED_LAST = /(?:哪[一]?[天年]|几[号时]|[什啥]么?时候)(?:会|能|是)?([^，,。？?]{2,})/
const OF_LAST = 1.3

/** 谁借我钱了 · 老李借走三千: the sentence with most of the rare words of a question. */
function findNearest(world: World, userId: string, question: string): Kept | undefined {
  const alike = inTheWordsOf(question)
  const parts = tellingIn(question)
  const letters = new Set(parts.flatMap(piecesOf))
  const asked = [...letters, ...new Set(parts.flatMap(pairsOf))]
  const all = allKept(world, userId)
    .map((kept) => {
      const text = alike(kept.text.slice(0, LONGEST_SENTENCE))
      return { kept, pieces: new Set([...piecesOf(text), ...pairsOf(text)]) }
    })
    // The question itself, and others like it.
    .filter(({ kept }) => kept.kind !== 'chat' || !(isItself(kept, question) || asksSomething(kept.text)))
  const [, last = ''] = ASKED_LAST.exec(question) ?? []
  const weightOf = new Map(
    asked.map((piece) => {
      const found = all.filter(({ pieces }) => pieces.has(piece)).length
      return [piece, found ? Math.log(1 + all.length / found) * (last.includes(piece) ? OF_LAST : 1) : 0]
    }),
  )
  const toldApart = new Set(tellingIn(clauseAsking(question, 1)).flatMap(piecesOf))
  const sought = soughtBy(question)
  let best: { kept: Kept; weight: number } | undefined
  for (const { kept, pieces } of all) {
    const shared = asked.filter((piece) => pieces.has(piece))
    const isAnswer = !sought || answers(sought, kept)
    const weight =
      shared.reduce((sum, piece) => sum + weightOf.get(piece)!, 0) *
      (kept.kind === 'chat' ? 0.8 : 1) *
      (isAnswer ? 1 : 0.5)
    const isEnough = shared.length > 1 || (shared.length === 1 && toldApart.size < 4)
    if (isEnough && weight >= (best?.weight ?? 0)) best = { kept, weight }
  }
  const told = best?.kept
  // The words that asked to keep it.
  const record = told?.kind === 'chat' && all.find(({ kept }) => kept.kind !== 'chat' && told.text.includes(kept.text))
  return record ? record.kept : told
}

/** 妈 and 我妈 are one, but what is told of her says nothing of 爸. */
const PEOPLE = /爸|妈|爷爷|奶奶|外[公婆]|姥|公公|婆婆|岳|舅|姑|老公|老婆|媳妇|老伴|爱人|儿子|女儿|闺女|孙|[男女]朋友/g
/** Half of what the question names may be told in other words. */
const MOST_OF_IT = 0.5

/** Whether it plainly speaks of what is asked, or only comes near. */
function speaksOf({ text, kind, ...kept }: Kept, question: string): boolean {
  const asked = clauseAsking(question, 1)
  const letters = new Set(tellingIn(asked).flatMap(piecesOf))
  const said = inTheWordsOf(question)(text).toLowerCase()
  const shared = [...letters].filter((letter) => said.includes(letter))
  const sought = soughtBy(asked)
  return (
    shared.length > 0 &&
    shared.length >= letters.size * MOST_OF_IT &&
    (asked.match(PEOPLE) ?? []).every((who) => said.includes(who)) &&
    (!sought || answers(sought, { text, kind, ...kept }))
  )
}

export interface Answer {
  found: Kept[]
  /** Or else it is the nearest that there is. */
  isSure: boolean
}

/** What best answers a question, if there is anything like it. */
export function findAnswer(world: World, userId: string, question: string): Answer {
  const { fit, found } = findKept(world, userId, question)
  const nearest = fit < FITS ? (findNearest(world, userId, question) ?? found[0]) : undefined
  return nearest ? { found: [nearest], isSure: speaksOf(nearest, question) } : { found, isSure: found.length > 0 }
}

/** Where it was told, and isn't merely planned. */
export function isTold(world: World, userId: string, question: string): boolean {
  const { found, isSure } = findAnswer(world, userId, question)
  return isSure && !/todo|schedule|bill|chat/.test(found[0]!.kind)
}

/** The best ones, which fit equally well, the newest first. */
export function findKept(world: World, userId: string, asking: string): { fit: number; found: Kept[] } {
  if (asking.length > LONGEST_QUESTION) return { fit: 0, found: [] }
  const question = clauseAsking(asking)
  const alike = inTheWordsOf(question)
  const all = partsOf(question)
  const few = withoutVerbs(all)
  // A single letter stands in many sentences, but tells apart what is planned.
  const parts = countOf(few) > 1 ? few : all
  // When it was last is told by the day on which it was written.
  const sought = /上一?次|上回|最近一次|多久[没不]/.test(question) ? undefined : soughtBy(question)
  const asked = countOf(parts)
  // What was only asked before tells nothing.
  const doubled: string[] = question.match(DOUBLED) ?? []
  const kindOf = KINDS.find(([named]) => named.test(question))?.[1]
  const mayTell = ({ kind, text, more }: Kept) =>
    (!kindOf || kind === kindOf) &&
    (more !== undefined ||
      ((asked > 1 || doubled.some((word) => text.includes(word))) &&
        (kind !== 'chat' || lettersOf(text).length > asked)))
  const rated = allKept(world, userId)
    .map((kept) => ({ ...kept, text: kept.text.slice(0, LONGEST_SENTENCE) }))
    .filter(mayTell)
    .map((kept) => {
      const isAnswer = !sought || answers(sought, kept)
      return {
        kept,
        fit:
          likeness(kept.more === undefined ? parts : few, lettersOf(alike(kept.text))) *
          (isAnswer ? 1 : 0.7) *
          (kept.kind === 'chat' ? 0.9 : 1),
      }
    })
  const near = rated.filter(
    ({ kept, fit }) =>
      fit >= IS_NEAR &&
      !isItself(kept, asking) &&
      !(
        kept.kind === 'chat' &&
        (asksSomething(kept.text) || FORGOTTEN.test(kept.text) || /有没有|是不是|没.过|没有?[?？]*$/.test(kept.text))
      ),
  )
  // The wish that made a record holds its words, too.
  const records = near.filter(({ kept }) => kept.kind !== 'chat')
  const isWish = ({ kind, text }: Kept) =>
    kind === 'chat' && records.some(({ kept }) => text.includes(kept.text.trim()))
  const sure = records.filter(({ fit }) => fit >= FITS)
  const told = sure.length ? sure : near.filter(({ kept }) => !isWish(kept))
  const fit = told.reduce((most, each) => Math.max(most, each.fit), 0)
  const found = told.flatMap((each) =>
    each.fit === fit ? [{ ...each.kept, text: markdownToPlainText(each.kept.text).trim() }] : [],
  )
  return { fit, found: found.sort((a, b) => b.day.localeCompare(a.day)) }
}
