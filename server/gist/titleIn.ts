/** The name of a record in the words that ask for it. */
import { ASKS, cluesOf, HAS_MARK, TIMES, timesIn, wordsOf } from './clues.ts'
import { choose, titles } from './titles.ts'

const EDGES = /^[，,。！!；;?？、\s~～:：]+|[，,。！!；;?？、\s~～:：]+$/g
const TO_WHOM = /^[给跟和问找陪替帮]$/
/** May be the second half of a word that was cut in two. */
const HALF =
  /^(?![一二两三四五六七八九十百千万半几元块毛分点号天周月年个次条只件本份到用花这那上下前后头每又还也都就才没不别让想要去来在从给把被和跟是有的地得了过着很太真刚再只能会可以我你他她它您俺咱说问叫喊催提早晚中今明昨对跑卖收付交])\p{Script=Han}$/u
const VERB =
  /[量收买取去交带拿给找打吃喝洗换接送开关看写做跑练学读背擦订修办还借查问寄装浇喂遛织存考减攒发把和跟陪替报约补挂剪贴抄划\da-z]/i
/** 烤冷面, 炒饭 */
const COOKED = /^[烤炒煎炸蒸卤拌炖煮焖]$/
/** Beside a letter it makes no word. */
const SAYS_NOTHING = /^[，,。！!；;?？、\s我你您他她的了要得在把都也就还]+$/
/** What stands between two words of a title and is no part of it. */
const IS_APART = new RegExp(`\\d|${TIMES.source}|${ASKS.source}`)

/** 两条鱼: of 条鱼 only 鱼 names it. */
const COUNTED = /[\d一两三四五六七八九十半几]([条包件个只双本份盒瓶罐杯碗斤箱袋台])$/

/** 实验 室, 头 孢: of a word that was cut in two both halves stay. */
function makeWhole(words: readonly string[], stays: boolean[], isPlan: boolean): void {
  for (let at = words.length - 1; at > 0; at--) {
    const [before = '', here = ''] = [words[at - 1], words[at]]
    if (!stays[at] || stays[at - 1]) continue
    // 加 油: a letter that is no verb belongs to the word before it.
    const isHalf = here.length === 1 && (!stays[at + 1] || (before.length > 1 && !VERB.test(here)))
    const isAlone = isHalf && !IS_APART.test(before) && !SAYS_NOTHING.test(before)
    // 量血压: of what is to be done the verb stays.
    if (isPlan && before.length === 1 && VERB.test(before) && here.length > 1) stays[at - 1] = true
    // 给学生 and 跟老李 are one.
    if ((TO_WHOM.test(before) && here !== '我') || COOKED.test(before) || isAlone) stays[at - 1] = true
  }
  for (const [at, word] of words.entries()) {
    const next = words[at + 1] ?? ''
    if (stays[at] && word.length === 1 && !VERB.test(word) && HALF.test(next))
      stays[at + 1] ||= !VERB.test(next) && !SAYS_NOTHING.test(next)
  }
}

/** 给孙子买了双鞋: 了 belongs to it, though it says little. */
function join(words: readonly string[], stays: readonly boolean[]): string {
  let [title, between] = ['', '']
  for (const [at, word] of words.entries()) {
    if (!stays[at]) between += word
    else {
      const isOne = title && between.length < 8 && !IS_APART.test(between)
      title += (HAS_MARK.test(between) ? '，' : isOne ? between : '') + word
      between = ''
    }
  }
  return title
}

/** At the edge of a clause it says nothing of what is to be done. */
const FILLS =
  /^(?:[我你您就也还得要再先那了吧呢啊来把都又前该约在怕]|约[在了好]|我[得怕]|还[要得]|的话|[之以]前|那天|记得|忘[了记]|到时候?|[给让叫]我)$/
const LONGEST_CLAUSE = 12

/** 头盔得先跟队里借: where only single words of a short clause would stay, like 先跟, all of it does. */
function fillClauses(words: readonly string[], stays: boolean[], timed: ReadonlySet<number>): void {
  const lettersOf = (places: readonly number[]) => places.reduce((sum, at) => sum + words[at]!.length, 0)
  let clause: number[] = []
  const fill = () => {
    const isEdge = (at: number | undefined) => at !== undefined && !stays[at] && FILLS.test(words[at]!)
    while (isEdge(clause[0])) clause.shift()
    while (isEdge(clause.at(-1))) clause.pop()
    const kept = clause.filter((at) => stays[at])
    const isTorn = kept.some((at, index) => index > 0 && clause.indexOf(at) - clause.indexOf(kept[index - 1]!) > 1)
    const [all, own] = [lettersOf(clause), lettersOf(kept)]
    if (
      own &&
      all <= LONGEST_CLAUSE &&
      own < 0.6 * all &&
      (isTorn || own < 4) &&
      !ASKS.test(clause.map((at) => words[at]).join(''))
    )
      for (const at of clause) stays[at] = true
    clause = []
  }
  let from = 0
  for (const [at, word] of words.entries()) {
    if (HAS_MARK.test(word)) fill()
    else if (!timed.has(from)) clause.push(at)
    from += word.length
  }
  fill()
}

/** 三号机 and 3号楼 name no day. */
const PLACE = /[\d一二三四五六七八九十]{1,3}号(?=[线楼院店门柜桌厅馆室窗台机床房口炉库车仓位井棚圈地田电色字油])/g
/** 卷子交 · 准考证还没打印 */
const VERB_LAST =
  /^(?!.*[给帮跟和把去来让找叫到要得先我老忘能说是别])(?!.*(?:一[个点页]|还有|[只还]剩))([^没]{2,12}?)(?:[早晚]上|[上下]午)?(?:(?:也|还|都|一直)*没(?:去|有)?|再)?([交关写买取拿还寄洗修换付缴签订量吃]|打印|报名|预约|打扫|收拾|整理)$/
/** 交卷子 for 卷子交; 交房租 ends with no verb. */
export const verbFirst = (clause: string) =>
  clause.replace(VERB_LAST, (whole, thing: string, verb: string) =>
    wordsOf(whole).at(-1) === verb ? verb + thing : whole,
  )

const LAUGHS = /(?<![a-z])h{2,}(?![a-z])|[哈嘿嘻]{2,}/gi

/** Empty where the sentence names nothing: 五点叫我 */
export function titleIn(said: string, gist: string): string {
  const text = said.replace(LAUGHS, '')
  const words = wordsOf(text)
  const stays = choose(titles.now(), cluesOf(gist, words))
  const isPlan = /todo|repeat|habit/.test(gist)
  makeWhole(words, stays, isPlan)
  // Of a plan the hour stands beside its name; 十一点前睡觉 is a habit.
  const timed = /todo|repeat/.test(gist) ? timesIn(text) : new Set<number>()
  for (const { 0: said, index } of text.matchAll(PLACE))
    for (let at = 0; at < said.length; at++) timed.delete(index + at)
  let from = 0
  const untimed = words.map((word, at) => {
    const bare = Array.from(word, (letter, index) => (timed.has(from + index) ? '' : letter)).join('')
    from += word.length
    if (!bare) stays[at] = false
    // 同桌下周三过生日: of 桌下 only 桌 names it.
    return bare || word
  })
  if (gist === 'todo') fillClauses(words, stays, timed)
  const title = join(untimed, stays)
  const start = text.indexOf(title)
  // 五号楼的电梯
  const [place = ''] = /[\d一二三四五六七八九十]{1,3}号$/.exec(text.slice(0, text.indexOf(title.slice(0, 2)))) ?? []
  const [, count = ''] = COUNTED.exec(text.slice(0, start + 1)) ?? []
  // 买菜花了三十六
  const isSpent = title.endsWith('花') && /^[了掉去]/.test(text.slice(start + title.length))
  return (
    (PLACE.test(place + title) ? place + title : title)
      .slice(count.length, isSpent ? -1 : undefined)
      .replace(/^我(?=[去要得把]..)|(?<=^|，)的(?=..)/g, '')
      // 立面周一晚上之前要改完
      .replace(/(?<=^|，|\p{Script=Han})[之以]前(?=[要得把]|$)/u, '')
      .replace(/(?<=..)(?:[哈哦嘛吧呢啊呀嘞咯啦别催]|(?<!花)呗|行不行?|谢谢)+$/, '')
      .replace(EDGES, '')
      .replace(/^把(?=..$)/, '')
      // 去菜市场，买了排骨: where one went costs nothing.
      .replace(gist === 'bill' ? /^去[^，]*，/ : /$^/, '')
      .replace(/[^，]+/g, (part) => (isPlan && !text.includes(`去${part}`) ? verbFirst(part) : part))
  )
}
