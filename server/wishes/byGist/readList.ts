/** Several things to do in one breath: 三件事：寄合同，订机票 · 先去银行，再去菜场 · 买条鲈鱼，再买点毛豆 */
import { titleIn, verbFirst } from '../../gist/titleIn.ts'
import { piecesOf } from '../likeliest.ts'
import { EDGES } from '../phrases.ts'
import type { Told } from '../readTasks.ts'
import { GETS_UP, readNumber, readWhen } from '../readWhen.ts'
import { isAction } from '../splitTasks.ts'
import type { Hearing } from '../Wish.ts'
import { ASKS_TO_REMIND, clausesOf, LEAVES, isThing, NAMES_DAY, NAMES_HOUR, nearestHour } from './readPlan.ts'
import { forbids } from './todoName.ts'

/** 1. 拿体检报告 2. 买猫砂 */
const NUMBERED =
  /(?:^|[\s，,。；;：:]|(?<=\p{Script=Han})(?=\d[.)）]))(?:\d{1,2}(?:[.、)）]|(?=[\s，,]+\p{Script=Han}))|[①-⑩])[，,\s]*(?=\D)/u
/** 待办加两个，… · 分三步：… · 今天要做的事有点多，… */
const HEADED =
  /^[^。！!；;]{0,20}?(?:(?:[\d两二三四五六七八几]|好多|一堆)[个件条项样步](?:事情?|待办|东西|任务|地方)?(?:要[做办])?|(?:要[做办干买订带取交]的|待办的?)(?:事情?|活儿?|东西)?(?:[有挺很]?[^：:，,]{0,3}多的?|有|如下)?)[：:，,\s]+([^。！!；;\n]+)/
/**
 * Finds 先 within the first seven characters of a clause, and passes over 先生. itemsOf cuts only the
 * last matched character, so 我先去银行 becomes 我去银行 and keeps what stood before 先.
 */
const FIRST = /^[^，,先]{0,6}先(?!生)/
/**
 * Must open the clause right after the one with 先, or there is no sequence. The lookahead keeps
 * 再说, 再见, 再不 and 再就是 from counting as a next step.
 */
const THEN = /^(?:然后|接着|[办弄忙]?完了|最后|回头|之后|再(?!说|见|不|就是))(?:再|还)?(?:要|得)?/

/**
 * Marks a clause that adds to the one before it. readList keeps a matching clause together with
 * its predecessor, since the first errand carries no such mark itself. A bare quantity such as 半斤虾
 * counts too, but not with 了, which tells of something done.
 */
const MORE =
  /^(?:还有|另外|再就是)?(?=.*(?:要|得))(?:还|再|另外|还有)|^再去?(?=[买带拿取洗交办])|^还有(?!.{0,3}[点天分个])[^，,]{1,8}$|^(?:半|[\d一两二三四五六七八九十]+)[斤条把袋瓶盒包两](?!了)[^，,了]{1,6}$/

/** 还有浮子 · 半斤虾 */
const THING_ONLY = /^(?:还有|半|[\d一二两三四五六七八九十]+[斤条把袋瓶盒包两])/

const OCCURRED = /^(?:哎|哦|对了)?(?:我?(?:刚|突然|又)?想起来|差点忘)/
/** Who lists things means each of them, whatever else may be read out of it. */
export const isListed = (text: string): boolean => itemsOf(text).length > 1

/** 要交三份材料，社保的，居住证的，还有学籍的 */
const ANNOUNCED =
  /(?:[要得该]|打算|准备)去?([一-龥]{1,3}?)([\d两二三四五六七八九十几]{1,2})[个件份家样位处张本门科][^，,。\d]{0,3}?([^，,。\d的]{1,4})$/
/** 给三个同学寄喜帖，小陈，阿杰，大伟 */
const FOR_EACH =
  /([给跟和找])([\d两二三四五六七八九几]{1,2})[个位家][^，,。\d]{1,4}?([寄送发打买写回交带][^，,。]{0,5})$/
/** 周末大扫除，擦窗户，洗窗帘，清冰箱 */
const GATHERS =
  /(?:大扫除|[搞做]卫生|收拾(?:屋子|家里?|东西|房间)?|(?:安排|计划|任务)(?:有|是|如下)|事(?:情)?(?:有点|挺|好|太|真)多)$/
/**
 * Counted in characters. One longer clause makes isShort fail for the whole group, so a story told
 * after a heading is not cut into tasks.
 */
const LONGEST_ITEM = 12
/** 送爸去复查，顺便把车险交了 */
const BY_THE_WAY = /^(?:顺便|顺带|顺路|顺手)(?:再|也|要|得|去)*(?=把|.{2})/
const NAMES_SPAN = new RegExp(`${NAMES_DAY.source}|[下这本]个?(?:周|月|星期|礼拜)|周末|月底`)
/** 我妈下周过生日，要订蛋糕，买长寿面 */
const TO_DO = /^(?:还?要|还?得|先|再|也要)?去?(?=.{2})/
const IS_CHORE = /^(?:把.{3}|叫上|通知|联系|约|[拆擦扫拖晒倒搬装卸铺挂剪钉刷熨叠切烧腌包])/
/**
 * The leading 要 or 还得 is taken off before the verb is looked for, but endings and pronouns are
 * tested on the whole clause. 还要擦窗户 passes through 擦; 我擦窗户 fails because it opens with a pronoun.
 */
function isDeed(clause: string): boolean {
  const bare = clause.replace(TO_DO, '')
  return (isAction(bare) || IS_CHORE.test(bare)) && !/[了着过的]$|^[我你他她]/.test(clause)
}

/**
 * Tries each clause in turn as a heading, with the clauses after it as items. The first rule that
 * fits decides, from the strictest (an announced count) to the loosest; an empty array means
 * nothing was gathered.
 */
function gatheredIn(clauses: readonly string[]): string[] {
  // Requests to be reminded and clauses opening with 你, 帮 or 记 are left out before counting, or
  // they would spoil the comparison with an announced number.
  const things = (from: number) =>
    clauses
      .slice(from)
      .filter((clause) => clause.search(ASKS_TO_REMIND) < 0 && !/^[你您帮记]/.test(clause))
      .map((clause) => clause.replace(/^(?:还有|以及|和)(?=.{2})/, ''))
  const isShort = (items: readonly string[]) => items.every(({ length }) => length <= LONGEST_ITEM)
  for (const [at, clause] of clauses.entries()) {
    const items = things(at + 1)
    const [, verb = '', count = '', what = ''] = ANNOUNCED.exec(clause) ?? []
    // 几 accepts whatever number of items follows, while a stated number must match exactly. 要交三份材料
    // gives verb 交, count 三 and what 材料, so 社保的 becomes 交社保的材料.
    const isAll = count === '几' || items.length === readNumber(count)
    if (verb && isAll && items.length > 1 && isShort(items))
      return items.map(
        (item) => `${isAction(item) && !item.endsWith('的') ? '' : verb}${item}${item.endsWith('的') ? what : ''}`,
      )
    // Puts each name between the two halves of the heading: 给三个同学寄喜帖 with 小陈 gives 给小陈寄喜帖.
    const [, to = '', many = '', deed = ''] = FOR_EACH.exec(clause) ?? []
    if (to && items.length > 1 && (many === '几' || items.length === readNumber(many)) && isShort(items))
      return items.map((item) => `${to}${item}${deed}`)
    if (GATHERS.test(clause) && items.length > 1 && isShort(items)) return items
    // Only the opening clause may serve as this heading, and every item must be a deed. The
    // heading stays as a task of its own when, without its time words, it is an action or begins
    // with 把; otherwise it is only the occasion.
    if (at === 0 && items.length > 1 && isShort(items) && NAMES_SPAN.test(clause) && items.every(isDeed))
      return [
        ...(/^(?:我?(?:想|要|得))?把/.test(clause.replace(NAMES_SPAN, '')) ||
        isAction(clause.replace(NAMES_SPAN, '').replace(TO_DO, ''))
          ? [clause]
          : []),
        ...items,
      ].map((item) => item.replace(/^(?:还?要|还?得|也要|再)(?=.{2})/, ''))
    // Exactly two clauses, the second opening with 顺便 or the like: 送爸去复查，顺便把车险交了 gives 送爸去复查 and
    // 把车险交了. A first clause ending in 了 is refused as already done.
    const [next = ''] = items
    if (
      at === 0 &&
      items.length === 1 &&
      clauses.length === 2 &&
      BY_THE_WAY.test(next) &&
      clause.length > 3 &&
      !clause.endsWith('了')
    )
      return [clause, next.replace(BY_THE_WAY, '')]
  }
  return []
}

/** Each of them is to be done, though it may sound like a note: 今天要巡三个点，东门，仓库，配电房 */
export const isGathered = (text: string): boolean => gatheredIn(clausesOf(text)).length > 1

/**
 * Explicit numbering wins over a heading, and a heading over 先…再. Gathering is tried only when
 * these give fewer than two items, and its result skips the cleaning below.
 */
function itemsOf(text: string): string[] {
  // The piece before the first number is dropped. NUMBERED must stay free of capture groups,
  // because split would put what they capture among the items.
  const [, ...numbered] = text.split(new RegExp(NUMBERED, 'gu'))
  const [, headed = ''] = HEADED.exec(text) ?? []
  const clauses = clausesOf(text)
  const first = clauses.findIndex((clause) => FIRST.test(clause))
  // The check on first matters: with -1, clauses[0] would be tested as the follower and slice(-1)
  // would keep just the last clause.
  const inOrder = first >= 0 && THEN.test(clauses[first + 1] ?? '') ? clauses.slice(first) : []
  const items = numbered.length > 1 ? numbered : headed ? headed.split(/[，,、\s]+(?:还有|以及)?|还有|以及/) : inOrder
  const gathered = items.length > 1 ? [] : gatheredIn(clauses)
  if (gathered.length) return gathered
  // 要买的东西挺多，拖把、垃圾桶
  const [verb = ''] = (headed && /买|[订带取交](?=的)/.exec(text.slice(0, text.indexOf(headed)))) || []
  // Short items that are no action borrow the verb of the heading, so 拖把 under 要买的东西 becomes 买拖把.
  // Items with 去 or 周 are taken as whole phrases and left alone.
  return items
    .map((item) => (verb && item.length < 8 && !isAction(item) && !/去|周/.test(item) ? `${verb}${item}` : item))
    .map((item) =>
      item
        .replace(EDGES, '')
        .replace(FIRST, (said) => said.slice(0, -1))
        .replace(THEN, ''),
    )
    .filter((item) => item.length > 1 && item.search(ASKS_TO_REMIND) < 0)
}

/**
 * Strips from the outside in, since each pattern is anchored at the start. 开学要买书包 becomes 买书包 and
 * 还要去洗照片 becomes 洗照片; the lookahead leaves at least two characters.
 */
const nameOf = (rest: string) =>
  rest
    .replace(EDGES, '')
    // 开学要买书包、水彩笔
    .replace(/^[^，,买带给]{2,6}[要得](?=买.)/, '')
    .replace(/^(?:还有|另外|再就是)/, '')
    .replace(/^(?:这周|今天)?我?(?:还?要|还?得|再)去?(?=.{2})/, '')
    .replace(/(?<=.{2})要买$/, '，要买')

const nameIn = (clause: string, clock: Hearing['clock']) =>
  titleIn(clause, 'todo') || nameOf(readWhen(clause, clock).rest)

/** 这周要试妆、取喜糖、跟酒店确认菜单 · 要交复印件，还要去洗照片，还得办张卡 */
export function readList({ text, clock }: Hearing): Told[] {
  // The day read from the whole text serves every item that names none itself.
  const { day: common } = readWhen(text, clock)
  const items = itemsOf(text)
  if (items.length > 1)
    return items.map((item) => {
      const { day: date = common, time, rest } = readWhen(item, clock, common)
      return { title: nameOf(rest) || item, date, time }
    })
  // itemsOf has already seen the whole text; only the readings from here on go without these
  // openers.
  const clauses = clausesOf(text).filter((clause) => !OCCURRED.test(clause))
  // 晚上八点半直播，七点半要化妆，提醒一下
  const hours = clauses.filter((clause) => clause.replace(ASKS_TO_REMIND, '').length > 1)
  // 六点的大巴，我四点五十起 asks for one thing.
  if (
    hours.length > 1 &&
    !GETS_UP.test(text) &&
    hours.every(
      (clause) =>
        NAMES_HOUR.test(clause) &&
        !LEAVES.test(clause) &&
        clause.search(ASKS_TO_REMIND) < 0 &&
        nameIn(clause, clock).length > 1,
    )
  ) {
    // The first hour anchors the others. After 晚上八点半, a plain 七点半 lands on 19:30, one hour away,
    // rather than on 07:30.
    const [first] = hours.map((clause) => readWhen(clause, clock, common))
    return hours.map((clause) => {
      const { day: date, time = '' } = readWhen(clause, clock, common)
      return { title: nameIn(clause, clock), date, time: nearestHour(time, clause, first?.time) }
    })
  }
  const listed = clauses.findIndex((clause) => clause.includes('、'))
  const list = clauses[listed]?.replace(/^[^：:、]*[：:]|^.{1,4}[让叫]我(?=.)/, '')
  // 下周三去医院复查，要空腹，还得带医保卡 is one thing.
  const isOne = !list && !!readWhen(clauses[0] ?? '', clock).day
  // With a 、 list, its pieces are joined by later 还有 clauses; 和 splits only near the end, after a
  // 、. Without one, the clauses marked by MORE and those just before them are used.
  const each =
    // 买虾、米粉，还有一瓶酱油
    list
      ?.split(/、|(?<=、[^、]{1,8})(?:和|以及)(?=[^、]{2,8}$)/)
      .concat(clauses.slice(listed + 1).flatMap((clause) => /^还有(.+)/.exec(clause)?.[1] ?? [])) ??
    clauses.filter((clause, at) => MORE.test(clause) || MORE.test(clauses[at + 1] ?? ''))
  // 周三要报税，周五上午十点去接我妈 · 周报还没写，错题也没整理
  const isEach = (fits: (clause: string) => boolean) =>
    clauses.length > 1 && clauses.every((one) => fits(one) && piecesOf(readWhen(one, clock).rest).length > 1)
  // Either every clause names its own day or every clause says something is not done yet; one
  // exception sends the text on to the readings below.
  if (
    text.search(ASKS_TO_REMIND) < 0 &&
    // 把大衣拿回来，后天喝喜酒要穿
    !/要[穿用戴]的?$/.test(clauses.at(-1)!) &&
    (isEach((one) => NAMES_DAY.test(one) || /[今明后][天早晚]/.test(one)) || isEach((one) => /[还也都]没/.test(one)))
  )
    return clauses.map((one) => {
      const { day: date, time } = readWhen(one, clock)
      return { title: verbFirst(/没/.test(one) ? one : forbids(titleIn(one, 'todo'), one)) || one, date, time }
    })
  // 我弟周五来，周四得把被子晒了，周五买鱼，新鲜
  const dated = clauses.filter(
    (one) => NAMES_DAY.test(one) && isDeed(readWhen(one, clock).rest.replace(/^(.*把.*)了$/, '$1')),
  )
  const days = new Set(dated.map((one) => readWhen(one, clock).day))
  // Two different days are needed. 我弟周五来 is no deed and drops out, leaving 周四 and 周五 with a task
  // each.
  if (days.size > 1 && text.search(ASKS_TO_REMIND) < 0)
    return dated.map((one) => {
      const { day: date, time, rest } = readWhen(one, clock)
      return { title: nameOf(rest.replace(TO_DO, '')), date, time }
    })
  const todos = each.map((part) => {
    const { day = list ? common : undefined, time, rest } = readWhen(part, clock)
    return { title: verbFirst(nameOf(rest)), date: day ?? common, time }
  })
  // 英语报纸周日要交，还有周记
  // 下班得去拿快递，还得买猫砂
  const isBought =
    /^[^，,]{0,6}买|[要得][交带取寄还]$/.test(each[0] ?? '') ||
    (each.length > 1 && each.every((part) => /(?:还|^[^，,]{0,6})[要得]去?[买拿取寄交洗修][^，,]/.test(part))) ||
    todos.every(({ title }) => /^去?买/.test(title))
  // An opening clause with a day makes the rest its details, so no list is returned, unless things
  // are to be bought or fetched or a part falls on another day.
  if (isOne && !isBought && !todos.some(({ date }) => date && date !== common)) return []
  // 买晾衣架、垃圾桶
  const [, verb = /超市|菜场|市场|赶集|买[：:]/.test(text) ? '买' : /带[：:]/.test(text) ? '带' : ''] =
    /([买取交带寄])[^买取交带寄]/.exec(todos[0]?.title ?? '') ?? []
  // The verb of the first title is lent to bare things: after 买虾, 米粉 turns into 买米粉.
  const named = todos.map((todo, at) =>
    !todo.title.includes(verb) && (list || THING_ONLY.test(each[at] ?? '')) && !isAction(todo.title)
      ? { ...todo, title: verb + todo.title }
      : todo,
  )
  // The count is taken before the filter, so fewer than two entries may be returned.
  return todos.length > 1 ? named.filter(({ title }) => title.length > 1 && isThing(title)) : []
}
