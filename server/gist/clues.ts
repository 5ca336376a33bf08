/** What can be seen of the words of a sentence: by that 小汐 learns which of them name a thing. */

const WORDS = new Intl.Segmenter('zh', { granularity: 'word' })
/** 小宝生日, 六一节目: its dictionary would cut these in two. */
const WHOLE = /(生日|节目|驾校|标书|园长|家长会|周会|后厨|后备箱|幼儿园)/
export const wordsOf = (text: string): string[] =>
  text.split(WHOLE).flatMap((part) => Array.from(WORDS.segment(part), ({ segment }) => segment))

const IS_MARK = /^[，,。！!；;?？、\s~～:：…]+$/
export const TIMES =
  /(?:前一?|头一?|大?[今明后昨])天|[今明][早晚]|(?:下下个?|下个?|这个?|本)?(?:周|星期|礼拜)[一二三四五六日天末]|[这下本]个?月(?![\d一二三四五六七八九十])|早上|早晨|上午|中午|下午|傍晚|晚上|凌晨|半夜|夜里|[\d一二两三四五六七八九十]{1,3}月(?:[\d一二三四五六七八九十]{1,3}[号日])?|[\d一二三四五六七八九十]{1,3}[号日]|[\d一二两三四五六七八九十]{1,3}(?:[:：]\d{2}|点(?:半|[一三]刻|[\d一二三四五六七八九十]{1,3}分?)?)|每[天日周月年晚早]|天天/g
export const HAS_MARK = /[，,。！!；;?？、\s~～:：…]/
export const ASKS = /提醒|叫我|喊我|催我|帮我|记得|别忘|让我|监督|打卡|一声|一下|叫|喊|催|戳|吼|弄醒/

/** Clues share this many places: that two of them meet in one is rare, and does no harm. */
export const PLACES = 2 ** 19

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
export function timesIn(text: string): Set<number> {
  const found = [...text.matchAll(TIMES)]
  return new Set(found.flatMap(({ 0: said, index }) => Array.from(said, (_, at) => index + at)))
}

/** What can be seen of each word: itself, its neighbours, and the clause that it stands in. */
export function cluesOf(gist: string, words: readonly string[]): Int32Array[] {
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
    const clues = new Int32Array(own.length * 2 + together.length + 1)
    clues.set(own, 1)
    clues.set(together, own.length + 1)
    for (const [index, clue] of own.entries()) clues[own.length + together.length + 1 + index] = hash(clue, kind)
    for (let index = 0; index < clues.length; index++) clues[index]! &= PLACES - 1
    return clues
  })
}
