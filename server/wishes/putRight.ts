/** 明早 8 点叫我起床，啊不对，8 点半: who puts himself right in the same breath means the second. */
import { DAY, HOUR, PART_OF_HOUR as PART } from './phrases.ts'
import { VERBS } from './splitTasks.ts'

const COUNT = '(?:\\d+(?:\\.\\d+)?|[一二两三四五六七八九十百千万半]+)'
const UNIT =
  '(?:个?(?:小时|钟头|分钟)|公里|公斤|个(?!月)|[本篇章页节遍次回杯瓶包根支步圈组道首套张局盘斤米只份条件盒袋位字题单趟片粒颗滴])'
const SUM =
  '(?:\\d+(?:\\.\\d+)?|[一二两三四五六七八九十百千万]{2,}(?:点[一二三四五六七八九](?![分刻十]))?)(?:块钱?|元)?'

/** 六点叫我吧，算了五点半 · 周三去，还是周四吧 */
const BETTER = `(?:(?:那?还是|要不|算了)[，,]?){1,3}[就改]?(?=${PART}?${HOUR}|(?:${DAY})吧?(?:$|[，,。]))`
const CORRECTS = new RegExp(
  `不对|不是|错了|算了(?:[，,]?(?:还是|就)*[\\d一二两三四五六七八九十]|[^，,。]{1,8}[不太])|[啊哦噢呃额]不|[，,。！!\\s]${BETTER}`,
)

const SLIP = new RegExp(
  `^([^]{2,80}?)(?:[，,。！!\\s]+|(?<=[点半天号]))(?:(?:啊|哦|噢|哎呀?|诶|呃|额)[，,]?不是?(?!对)|(?:啊|哦|噢|哎呀?|诶|呃|额)?[，,]?(?:不对)+|(?:啊|哦|噢|哎呀?)?[，,]?我?(?:说|打|写)错了|算了(?=.*[，,]?\\d+个?$|[，,]?(?:还是|就)*${COUNT}${UNIT}(?:吧|好了)*$)|算了[^，,。\\s]{1,8}[不太][^，,。\\s]{1,3}(?=[，,])|${BETTER})[，,。！!\\s]*(?:[^，,。]{1,4}说的?(?=${PART}?${HOUR}|${DAY}))?(?:应该|还)?(?:改成|是)?([^]{1,60})$`,
)
/** What is named anew, and what gives way to it. */
const KINDS = [
  [DAY, DAY],
  [`${PART}${HOUR}`, `${PART}?${HOUR}`],
  [HOUR, HOUR],
  [PART, PART],
  [`${SUM}(?![^，。吧])`, SUM],
].map(([better, worse]) => [new RegExp(`^(?:${better})`), new RegExp(worse!, 'g')] as const)
const LAST_NUMBER = new RegExp(`[，,](${COUNT}(?:块钱?|元|${UNIT})?)(?:吧|嘛|好了)?[。！!]*$`)
const COUNTED = new RegExp(`^([${VERBS}]?)(${COUNT}(${UNIT}))`)
/** 已经读了三本 … 两本: of the same kind the last gives way. */
const sameCount = (told: string, unit: string) =>
  [...told.matchAll(new RegExp(`(?<!第|${COUNT})${COUNT}${unit}`, 'g'))].at(-1)
const ENDS = /^(?:吧|才对|的|嘛|哈|啦)*[。！!~]*$/

/** 周六下雨，那就周日吧 */
const OTHER_DAY = new RegExp(
  `(?:(?:约个|这个?)?周末([^，,。]{0,12}[，,]))?(?:${DAY})[^，,。]{0,8}(?:下雨|不行|没空|有事|不开|不来|不了|人多|加班|值班)[^，,。]{0,3}[，,。](?:那就|还是|要不|改成?|那还是)+(${DAY})`,
)
/** 上午十点办贷款，不是十点，是十点半 */
const NOT_THAT = new RegExp(
  `(${HOUR}|${DAY})([^]{0,60}?)[，,。]不是\\1[，,]?(?:应该|而)?是(${HOUR}|${DAY})(?=吧?(?:$|[，,。]))`,
)
/** 六点叫我吧，六点可能起不来，五点五十 */
const NO_GOOD = new RegExp(
  `(${PART}?)(${HOUR})([^]{0,60}?[，,。])\\2[^，,。]{0,6}(?:不来|(?:太|有点)[早晚赶]|不行|不及|够呛)[^，,。]{0,4}[，,。](?:还是|那就|那|要不|改成?|就)*(${HOUR})吧?(?=$|[，,。])`,
)
const NO_GOOD_SO_MANY =
  '[^，,。\\d]{0,8}(?:[多少难悬累喘狠猛贪]|有点|可能|估计|恐怕|够呛|吃力|费劲|不[完下了起够动来住行]|不现实|太[高低长短久])'
const INSTEAD = '(?:(?:医生|大夫)[说让叫给]?|还是|那就?|要不|改成?|就|先|来|一[天周]|每[天周次])*'
/** 一天八杯吧，八杯有点多，六杯 · 一天三十个，多了记不住，二十个 */
const tooMuch = (count: string, unit: string) =>
  new RegExp(
    `(?<!${COUNT})(${count})(${unit})([^]{0,40}?[，,。！!；;\\s])(?:[^，,。\\d]{0,6}\\1(?!${COUNT})(?:\\2)?${NO_GOOD_SO_MANY}|(?:好像|有点|太|是不是)*[多少](?:了|(?=[，,])))[^，,。\\d]{0,6}[，,。]${INSTEAD}(${count})\\2?(?:得了|就够了)?(?=(?:吧|好了|就行)*(?:$|[，,。！!]))`,
  )
// 一周存一百，一百少了点，两百
const TOO_MUCH = [tooMuch(COUNT, UNIT), tooMuch('\\d{2,}|[一二两三四五六七八九十百千万]{2,}', '')]
const SPAN_OR_UNIT = `(个?(?:小时|钟头|分钟)|${UNIT})`
const rather = (why: string, end: string) =>
  new RegExp(
    `((?:一天|每[天日周]|一周|天天)[^，,。]{0,12}?)${COUNT}${SPAN_OR_UNIT}([^，,。]{0,8}[，,。])${why}${INSTEAD}(${COUNT})${SPAN_OR_UNIT}${end}(?=$|[，,。])`,
  )
const RATHER = [
  // 一天五公里，五公里要走一个多小时，三公里得了
  rather('[^，,。]{2,14}[，,。]', '(?:吧|得了|就行|就够了)'),
  // 一天四十分钟，狗不乐意走那么久，半小时吧
  rather('(?:[^，,。\\d一二两三四五六七八九十]{2,14}[，,。])?', '吧'),
  // 一天写五十个，写不了那么多，三十个
  rather(`[^，,。\\d]{0,8}(?:不[了完下动起]|那么[多久]|太[多久累难])[^，,。\\d]{0,6}[，,。]`, ''),
]
const IS_SPAN = /小时|钟头|分钟/

/**
 * Units must agree, or both be lengths of time, else the text stays as it is. 一天四十分钟，狗不乐意走那么久，半小时吧
 * becomes 一天半小时， and withoutSlip takes off the comma.
 */
const withSettled = (said: string): string =>
  RATHER.reduce(
    (text, form) =>
      text.replace(form, (all, before: string, unit: string, between: string, count: string, other: string) =>
        unit === other || (IS_SPAN.test(unit) && IS_SPAN.test(other)) ? `${before}${count}${other}${between}` : all,
      ),
    said,
  )

export function withoutSlip(said: string): string {
  // Counts that were taken back are settled before the other forms run. In 一天八杯吧，八杯有点多，六杯 the
  // captures are 八, 杯, 吧， and 六, which gives 一天六杯吧， and the comma left near the end goes next.
  const text = withSettled(
    TOO_MUCH.reduce(
      (told, form) =>
        told.replace(form, (_, __, unit: string, between: string, count: string) => `${count}${unit}${between}`),
      said,
    ),
  )
    .replace(/[，,](?=(?:吧|好了|就行|得了|就够了)*$)/, '')
    .replace(NO_GOOD, (_, part: string, __, between: string, hour: string) => `${part}${hour}${between}`)
    .replace(NOT_THAT, '$3$2')
    .replace(OTHER_DAY, (_, before = '', day: string) => `${before}${day}`)
  // A slip is looked for just when a word of correction is there and nothing suggests that the
  // words are quoted or noted down, as after 说，. An empty before means no slip, and the text as
  // rewritten above is the result.
  const [, before = '', after = ''] =
    CORRECTS.test(text) && !/说[，,：:]|[日随]记|[改挪换][到成][^，,]*算了/.test(text) ? (SLIP.exec(text) ?? []) : []
  if (!before) return text
  // 一天30个，算了30个背不完，20 · 菜场用了四十六，不对，还有块豆腐三块，四十九
  let [told, rest] = [before, LAST_NUMBER.exec(after)?.[1] ?? after]
  // 提醒我买三个鸡蛋，不对，五个 has the unit 个 in both halves, so 五个 takes the place of 三个 and the thing stays:
  // 提醒我买五个鸡蛋.
  const [recounted = '', verb = '', count = '', unit = ''] = COUNTED.exec(rest) ?? []
  const miscounted = recounted ? sameCount(told, unit) : undefined
  // A verb said with the new count must stand right before the old one too, otherwise the count
  // belongs to another action. Without a verb this holds by itself.
  if (miscounted && told.slice(0, miscounted.index).endsWith(verb)) {
    const end = told.slice(miscounted.index + miscounted[0].length)
    return told.slice(0, miscounted.index) + count + end + rest.slice(recounted.length).replace(ENDS, '')
  }
  // Each kind is taken off the front of rest in turn, so the order of KINDS counts.
  // 周三下午三点开会，不对，周四四点 swaps 周三 for 周四 and then 三点 for 四点. The 下午 stays, because a bare hour
  // replaces nothing but the hour.
  for (const [kind, worse] of KINDS) {
    const [better] = kind.exec(rest) ?? []
    // The last of its kind gives way; a day may be named for the first time.
    const same = better ? [...told.matchAll(worse)].at(-1) : undefined
    // A new hour or sum with no older one to replace has no place in told, so it stays in rest. A
    // new day can simply go in front.
    if (!better || (!same && kind !== KINDS[0]![0])) continue
    told = same ? told.slice(0, same.index) + better + told.slice(same.index + same[0].length) : better + told
    rest = rest.slice(better.length)
    // 存三万，不对，两万五，三万存不下来
    const why = same ? rest.search(new RegExp(`[，,]${same[0]}[^，,]*不`)) : -1
    // 三万存不下来 names the sum just replaced and says why it will not do, so that clause is cut out of
    // rest, up to the next comma.
    if (why >= 0) rest = rest.slice(0, why) + rest.slice(why + 1).replace(/^[^，,]*/, '')
  }
  if (told !== before) return told + rest.replace(ENDS, '')
  // 提醒我买牛奶，不对，买酸奶
  const same = new RegExp(`^[${VERBS}提叫]`).test(after) ? before.lastIndexOf(after[0]!) : -1
  // The correction begins with 买, so before is cut at its last 买 and the new words go there:
  // 提醒我买酸奶. Without a shared first letter the text stays as it is.
  return same < 0 ? text : before.slice(0, same) + after
}

const WHEN = `(?:(?:${DAY}|今天|今晚|周末)(?:${PART})?)`
const NO_MORE =
  /^(?:家里|店里|冰箱里)?(?:就|先|也|都|倒|又)*(?:不用|不要|不买|不带|不订|不去|别买|算了|还?有(?:呢|的|了)?(?=$|[，,。！!])|还够|(?:好像|应该|都)?(?:已经)?[交买写做办带取]过了)/
const NO_MATTER =
  /^(?:也|倒|就|都|反正)*(?:不着?急|不赶|在[^，,。]{1,5}[里上](?=[，,。！!]|$)|(?:[上下]午|晚上|中午|明天)?(?:[也都]行|[就也都]可以)|慢慢来|随便|无所谓|[是要][^，,。]{1,6}的(?=$|[，,。！!]))/
/** 血压计先不买，我姐说她买 */
const WHY = /^(?:[^，,。]{1,4}说|[^，,。]{1,5}有(?:剩|多)|因为|反正|[他她])/
const EITHER_WAY = /^(?:[上下]午|晚上|中午)?[^，,。\d]{0,5}(?:[就也都]行|[就也都]可以|就好)[。！!，,]*$/
const MOVED = new RegExp(
  `^(?:就|还是|改|放|等|到|那)*(${WHEN})(?:再|去|来)*([${VERBS}])?(?:[点些来去]|一下)*吧?[，,。！!]*$`,
)
const NO_THING = new RegExp(
  `^(?:${DAY}|今|${PART}|[${VERBS}我你他她那这不再还也先就都要得在是有\\d一二两三四五六七八九十]$|我们|他们|提醒|[叫喊]我)`,
)

/** The thing with which a clause begins, if one before it has named that already. */
function namedBefore(clause: string, before: readonly string[]): { thing: string; at: number } | undefined {
  // The longest match is tried first, so that 鸡蛋 wins over 鸡, and of the clauses that contain it
  // the last one is returned.
  for (let length = 4; length > 0; length--) {
    const thing = clause.slice(0, length)
    if (thing.length < length || /[^\p{Script=Han}a-z]/iu.test(thing) || NO_THING.test(thing)) continue
    const at = before.map((each) => each.includes(thing)).lastIndexOf(true)
    if (at >= 0) return { thing, at }
  }
  return undefined
}

/** 冻干也买点，算了冻干家里还有 · 鱼也得买，鱼周五买吧 · 去拿货，拿货不急: of a thing that one comes back to the last word counts. */
export function asSettled(text: string): string {
  // Each mark stays at the end of its clause, so that joining the clauses gives the text back.
  // There is no cut after 算了， as that would part it from what it gives up.
  const clauses = text.split(/(?<=(?<!算了)[，,。！!；;\n])/)
  if (clauses.length < 2 || clauses.length > 20) return text
  const kept: string[] = []
  // Both carry over to the following clause: after 不急 a bare 晚上也行 is dropped too, and after a
  // thing was given up so is the reason, as in 我姐说她买.
  let [isAside, isOff] = [false, false]
  for (const clause of clauses) {
    const bare = clause.replace(/^(?:算了|那?就|[哦噢哎诶]|不过|但是?|对了|那个?)+[，,]?/, '')
    const { thing = '', at = 0 } = namedBefore(bare, kept) ?? {}
    const said = bare.slice(thing.length)
    const [, day = '', verb = ''] = (thing && MOVED.exec(said)) || []
    if ((isAside && EITHER_WAY.test(clause)) || (isOff && WHY.test(clause))) continue
    isOff = false
    // 就电费吧
    isAside = !!thing && (NO_MATTER.test(said) || (clause.startsWith('就') && /^吧?[。！!]*$/.test(said)))
    if (isAside) continue
    // Giving up a thing must leave something to do, so a lone clause is touched just when 、 makes
    // it a list.
    if (thing && NO_MORE.test(said) && (kept.length > 1 || kept[at]!.includes('、'))) {
      isOff = true
      // 买牛奶、鸡蛋，鸡蛋不用了 loses 、鸡蛋 and keeps 买牛奶. If the thing does not stand in such a list, others
      // equals the old clause, and that is removed whole.
      const others = kept[at]!.replace(new RegExp(`、${thing}|${thing}、`), '')
      kept.splice(at, 1, ...(others === kept[at] ? [] : [others]))
    } else if (day && kept[at]!.includes(verb)) {
      const [end = ''] = /[，,。！!]*$/.exec(clause)!
      // The older clause moves to the end with its new day. 鱼也得买，鱼周五买吧 gives 周五买鱼; with no verb
      // said, the old words stay and just their day is replaced.
      const before = kept.splice(at, 1)[0]!.replace(new RegExp(WHEN), '')
      kept.push(verb ? `${day}${verb}${thing}${end}` : `${day}${before}`)
    } else kept.push(clause)
  }
  return kept.join('').replace(/[，,]$/, '') || text
}
