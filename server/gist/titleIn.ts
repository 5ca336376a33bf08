/**
 * What a record is called, out of a sentence with days, reasons and asides: 西装送干洗，礼拜三出庭要穿. Learnt from the titles
 * behind the examples: of each word whether it stays.
 */
import { AT_ONCE, randomFrom, readExamples, shuffle } from './examples.ts'
import { learning } from './learning.ts'

const WORDS = new Intl.Segmenter('zh', { granularity: 'word' })
const wordsOf = (text: string) => Array.from(WORDS.segment(text), ({ segment }) => segment)

const IS_MARK = /^[，,。！!；;?？、\s~～:：…]+$/
const TIMES =
  /(?:前一?|头一?|大?[今明后昨])天|[今明][早晚]|(?:下下个?|下个?|这个?|本)?(?:周|星期|礼拜)[一二三四五六日天末]|早上|早晨|上午|中午|下午|傍晚|晚上|凌晨|半夜|夜里|[\d一二两三四五六七八九十]{1,3}月(?:[\d一二三四五六七八九十]{1,3}[号日])?|[\d一二三四五六七八九十]{1,3}[号日]|[\d一二两三四五六七八九十]{1,3}(?:[:：]\d{2}|点(?:半|[一三]刻|[\d一二三四五六七八九十]{1,3}分?)?)|每[天日周月年晚早]|天天/g
const HAS_MARK = /[，,。！!；;?？、\s~～:：…]/
const ASKS = /提醒|叫我|喊我|催我|帮我|记得|别忘|让我|监督|打卡|一声|一下|叫|喊|催|戳|吼|弄醒/

/** Clues share this many places: that two of them meet in one is rare, and does no harm. */
const PLACES = 2 ** 19

/** A number for what is seen; the same for the same. */
function hash(...parts: readonly (string | number)[]): number {
  let sum = 0x811c9dc5
  for (const part of parts) {
    if (typeof part === 'number') sum = Math.imul(sum ^ part, 0x01000193)
    else for (let at = 0; at < part.length; at++) sum = Math.imul(sum ^ part.charCodeAt(at), 0x01000193)
    sum = Math.imul(sum ^ (sum >>> 15), 0x85ebca6b)
  }
  return sum
}

/** The places of letters that tell when. */
function timesIn(text: string): Set<number> {
  const found = [...text.matchAll(TIMES)]
  return new Set(found.flatMap(({ 0: said, index }) => Array.from(said, (_, at) => index + at)))
}

/** What can be seen of each word: itself, its neighbours, and the clause that it stands in. */
function cluesOf(gist: string, words: readonly string[]): Int32Array[] {
  const text = words.join('')
  const timed = timesIn(text)
  let [start, count] = [0, 0]
  const seen = words.map((word) => {
    const isMark = IS_MARK.test(word)
    const plain = isMark ? '，' : word.toLowerCase().replace(/\d+/g, '0')
    const one = {
      word,
      plain: hash(plain),
      first: plain.charCodeAt(0),
      last: plain.charCodeAt(plain.length - 1),
      inTime: Number(timed.has(start)),
      clause: count,
    }
    start += word.length
    if (isMark && word !== '、') count++
    return one
  })
  const clauses = Array.from({ length: count + 1 }, (_, clause) => {
    const own = seen.filter((each) => each.clause === clause)
    const told = own.map(({ word }) => word).join('')
    const place = clause === 0 ? 1 : clause === count ? 3 : 2
    return { told, place, asks: ASKS.exec(told)?.[0] ?? '', isTimed: Number(own.some(({ inTime }) => inTime)) }
  })
  const isAsked = Number(count > 0 && ASKS.test(text))
  const near = (at: number) => seen[at]?.plain ?? (at < 0 ? 1 : 2)
  const kind = hash(gist)
  return seen.map(({ word, first, last, inTime, clause }, at) => {
    const { told, place, asks, isTimed } = clauses[clause]!
    const [before2, before, here, after, after2] = [near(at - 2), near(at - 1), near(at), near(at + 1), near(at + 2)]
    const own = [
      hash(1, here),
      hash(2, before),
      hash(3, after),
      hash(4, before2),
      hash(5, after2),
      hash(6, first),
      hash(7, last),
      hash(8, Math.min(word.length, 4)),
      hash(9, inTime),
      hash(10, seen[at - 1]?.inTime ?? 2, inTime, seen[at + 1]?.inTime ?? 2),
      hash(11, place, Math.min(count, 3)),
      hash(12, place, Number(!!asks), isTimed),
      hash(13, told.slice(0, 2)),
      hash(14, told.slice(-2)),
      hash(15, told.slice(0, 1), place),
      hash(16, told.slice(-1), place),
      hash(17, Math.min(told.length, 9), place),
      hash(18, asks),
      hash(19, isAsked, place, Number(!!asks)),
    ]
    const together = [
      hash(20, before, here),
      hash(21, here, after),
      hash(22, before, after),
      hash(23, before2, before, here),
      hash(24, here, after, after2),
      hash(25, clause, count, here),
      hash(
        26,
        Number(seen[at - 1]?.clause === clause),
        Number(seen[at + 1]?.clause === clause),
        Number(!!asks),
        isTimed,
      ),
      hash(27, at),
      hash(28, clause, Math.min(told.length, 12)),
    ]
    const clues = [hash(0), ...own, ...together, ...own.map((clue) => hash(clue, kind))]
    return Int32Array.from(clues, (clue) => (clue >>> 0) % PLACES)
  })
}

/** Which letters of a text make up its title, in as few pieces as can be. */
function lettersOf(text: string, title: string): boolean[] | undefined {
  const [letters, wanted] = [Array.from(text), Array.from(title)]
  // How many pieces it takes until here, where this letter is left out or taken.
  const best = Array.from({ length: letters.length + 1 }, () => wanted.concat('').map(() => [Infinity, Infinity]))
  best[0]![0] = [0, Infinity]
  for (let at = 1; at <= letters.length; at++)
    for (let taken = 0; taken <= wanted.length; taken++) {
      best[at]![taken]![0] = Math.min(...best[at - 1]![taken]!)
      const [left = Infinity, right = Infinity] = best[at - 1]![taken - 1] ?? []
      if (letters[at - 1] === wanted[taken - 1]) best[at]![taken]![1] = Math.min(left + 1, right)
    }
  if (Math.min(...best.at(-1)!.at(-1)!) === Infinity) return undefined
  const stays = letters.map(() => false)
  let taken = wanted.length
  let isTaken = best[letters.length]![taken]![1]! <= best[letters.length]![taken]![0]!
  for (let at = letters.length; at > 0; at--) {
    stays[at - 1] = isTaken
    if (isTaken) taken--
    const [left = Infinity, right = Infinity] = best[at - 1]![taken]!
    isTaken = isTaken ? right <= left + 1 : right < left
  }
  return stays
}

interface Learnt {
  weights: Float32Array
  /** From one word to the next: left out after left out, left out after staying, and so on. */
  steps: Float32Array
}

/** The likeliest choice for all words together. */
function choose({ weights, steps }: Learnt, clues: readonly Int32Array[]): boolean[] {
  const speaksFor = clues.map((each) => {
    let sum = 0
    for (const clue of each) sum += weights[clue]!
    return sum
  })
  const [outOut = 0, stayOut = 0, outStay = 0, stayStay = 0] = steps
  let [out, stay] = [0, speaksFor[0] ?? 0]
  const before = speaksFor.map((speaks, at) => {
    if (!at) return [false, false]
    const from = [stay + stayOut > out + outOut, stay + stayStay >= out + outStay]
    ;[out, stay] = [Math.max(out + outOut, stay + stayOut), Math.max(out + outStay, stay + stayStay) + speaks]
    return from
  })
  const chosen = before.map(() => false)
  let isIn = stay > out
  for (let at = before.length - 1; at >= 0; at--) {
    chosen[at] = isIn
    isIn = before[at]![isIn ? 1 : 0]!
  }
  return chosen
}

const ROUNDS = 8

/** An averaged perceptron over whole sentences. */
function* learn(): Generator<void, Learnt> {
  const examples: { clues: Int32Array[]; stays: boolean[] }[] = []
  for (const { gist, text, title } of readExamples()) {
    const letters = title === undefined ? undefined : lettersOf(text, title)
    if (!letters) continue
    const words = wordsOf(text)
    let at = 0
    const stays = words.map((word) => {
      const { length } = Array.from(word)
      const taken = letters.slice(at, (at += length)).filter(Boolean).length
      return taken > 0 && taken * 2 >= length
    })
    if (examples.push({ clues: cluesOf(gist, words), stays }) % AT_ONCE === 0) yield
  }
  const [weights, sums] = [new Float32Array(PLACES), new Float32Array(PLACES)]
  const [steps, stepSums] = [new Float32Array(4), new Float32Array(4)]
  const random = randomFrom(7)
  let seen = 1
  for (let round = 0; round < ROUNDS; round++) {
    shuffle(examples, random)
    for (const [index, { clues, stays }] of examples.entries()) {
      if (index % AT_ONCE === 0) yield
      const chosen = choose({ weights, steps }, clues)
      seen++
      for (const [at, isIn] of stays.entries()) {
        const change = Number(isIn) - Number(chosen[at])
        for (const clue of change ? clues[at]! : []) {
          weights[clue]! += change
          sums[clue]! += change * seen
        }
        if (!at) continue
        const stepOf = (each: readonly boolean[]) => 2 * Number(each[at]) + Number(each[at - 1])
        for (const [step, by] of [
          [stepOf(stays), 1],
          [stepOf(chosen), -1],
        ] as const) {
          steps[step]! += by
          stepSums[step]! += by * seen
        }
      }
    }
  }
  const mean = (last: Float32Array, sum: Float32Array) => last.map((weight, at) => weight - sum[at]! / seen)
  return { weights: mean(weights, sums), steps: mean(steps, stepSums) }
}

export const titles = learning(learn)

const EDGES = /^[，,。！!；;?？、\s~～:：]+|[，,。！!；;?？、\s~～:：]+$/g
const TO_WHOM = /^[给跟和问找陪替]$/
/** Of a word that was cut in two. */
const HALF =
  /^(?![一二两三四五六七八九十百千万半几元块毛分点号天周月年个次条只件本份到用花这那上下前后头每又还也都就才没不别让想要去来在从给把被和跟是有的地得了过着很太真刚再只能会可以我你他她它您俺咱说问叫喊催提早晚中今明昨对跑卖收付交])\p{Script=Han}$/u
const VERB =
  /[买取去交带拿给找打吃喝洗换接送开关看写做跑练学读背擦订修办还借查问寄装浇喂遛织存考减攒发把和跟陪替报约补挂剪贴抄划\da-z]/i
/** Beside a letter it makes no word. */
const SAYS_NOTHING = /^[，,。！!；;?？、\s我你您他她的了要得在把都也就还]+$/
/** What stands between two words of a title and is no part of it. */
const IS_APART = new RegExp(`\\d|${TIMES.source}|${ASKS.source}`)

/** 两条鱼: of 条鱼 only 鱼 names it. */
const COUNTED = /[\d一两三四五六七八九十半几]([条包件个只双本份盒瓶罐杯碗斤箱袋台])$/

/** Empty where the sentence names nothing: 五点叫我 */
export function titleIn(text: string, gist: string): string {
  const words = wordsOf(text)
  const stays = choose(titles.now(), cluesOf(gist, words))
  // Of a plan the hour stands beside its name; 十一点前睡觉 is a habit.
  if (/todo|repeat/.test(gist)) {
    const timed = timesIn(text)
    let from = 0
    for (const [at, word] of words.entries()) {
      if (timed.has(from) && timed.has(from + word.length - 1)) stays[at] = false
      from += word.length
    }
  }
  // 给学生 and 跟老李 are one.
  for (let at = words.length - 1; at > 0; at--) {
    const [before = '', here = ''] = [words[at - 1], words[at]]
    if (!stays[at] || stays[at - 1]) continue
    // 加 油, 实验 室: a letter that is no verb belongs to the word before it.
    const isHalf = here.length === 1 && (!stays[at + 1] || (before.length > 1 && !VERB.test(here)))
    const isAlone = isHalf && !IS_APART.test(before) && !SAYS_NOTHING.test(before)
    if ((TO_WHOM.test(before) && here !== '我') || isAlone) stays[at - 1] = true
  }
  // 头 孢, 茭 白
  for (const [at, word] of words.entries()) {
    const next = words[at + 1] ?? ''
    if (stays[at] && word.length === 1 && !VERB.test(word) && HALF.test(next))
      stays[at + 1] ||= !VERB.test(next) && !SAYS_NOTHING.test(next)
  }
  let title = ''
  let between = ''
  for (const [at, word] of words.entries()) {
    if (!stays[at]) between += word
    else {
      // 给孙子买了双鞋: 了 belongs to it, though it says little.
      const isOne = title && !IS_APART.test(between)
      title +=
        (isOne && between.length < 8 && !HAS_MARK.test(between) ? between : HAS_MARK.test(between) ? '，' : '') + word
      between = ''
    }
  }
  const [, count = ''] = COUNTED.exec(text.slice(0, text.indexOf(title) + 1)) ?? []
  // 买菜花了三十六
  const isSpent = title.endsWith('花') && /^[了掉去]/.test(text.slice(text.indexOf(title) + title.length))
  return title
    .slice(count.length, isSpent ? -1 : undefined)
    .replace(/^我(?=[去要得把]..)/, '')
    .replace(/(?<=..)[哈哦嘛吧呢啊呀嘞咯啦别]+$/, '')
    .replace(EDGES, '')
}
