/** What a todo is called, so that it tells what is to be done. */
import { titleIn, verbFirst } from '../../gist/titleIn.ts'
import { piecesOf } from '../likeliest.ts'
import { DAY, NUMBER } from '../phrases.ts'
import { VERBS } from '../splitTasks.ts'
import type { Hearing } from '../Wish.ts'
import { clausesOf, partsOf } from './readPlan.ts'
import { wholeClauses } from './wholeClause.ts'

/** 尿不湿快没了 · 双眼皮贴也只剩一点点 */
const GONE = new RegExp(
  `^(?:家里|店里|冰箱里|我|孩子|娃|宝宝)?的?([^，,\\s]{1,10}?)(?:也|都|又|就|快要?|要|马上)*(?:还?够.{1,3}天|(?:(?<!了)没得?|用完|吃完|喝完|用光|见底)了?|不多了|不够了?|只?剩(?:下|了)?(?:一点点?|最后|小?半|${NUMBER}).{0,4})$`,
)
/**
 * The buying has to end the clause, so nothing may be named after it: 下班路上买 counts, 下班路上买菜
 * doesn't. Going to a shop counts as well.
 */
const BUYS =
  /(?:^|[要得去再着来上点我]|下了?班(?:之?后|路上)?|去[^，,]{1,6})(?:买|补货?|进货?|囤|订|下单)(?:[点些上]|一[点些下])*(?:回来|去|了|吧)?$|(?:^|[我得要再])去(?:趟|一趟|逛逛?)?(?:超市|菜市?场|市场|便利店|药店|小卖部)(?:买|看看|不可)?[吧。]*$/

/** 冻干也买点 */
const ALSO_BOUGHT = /^([^，,]{1,8}?)(?:也|再|顺便)(?:要|得)?[买带囤](?:[点些上]|一[点些包袋瓶盒])*(?:回来|吧)?$/

/** 没盐了 */
const NONE_LEFT = /^(?:家里|店里|冰箱里)?(?:都|又|就|快要?|马上)*没(?:有)?([^，,有]{1,6})了$/
/** 爷爷没了 is no shopping. */
const IN_HOUSE =
  /(?:[膏液粉纸油盐醋米面粮巾砂露霜糖酒料茶蛋]|牛奶|酱油|袋|电池|药|尿布|不湿|洗发水|茶叶|水果|牙刷|酸奶|抽纸)$/

/** 牙膏没了，洗衣液也快没了，下班路上买 · 冰箱里鸡蛋没了 */
export function toBuy(text: string): string {
  // 牙膏没了，洗衣液也快没了，下班路上买 gives 牙膏 and 洗衣液 as gone, the third clause as the buying, and so 买牙膏、洗衣液.
  const clauses = clausesOf(text)
  const gone = clauses.flatMap((clause) => (GONE.exec(clause) ?? NONE_LEFT.exec(clause))?.[1] ?? [])
  const isAll = gone.length === clauses.length && gone.every((thing) => IN_HOUSE.test(thing))
  // Among several clauses, things that ran out become shopping only if one clause speaks of
  // buying, or if every clause names something gone that IN_HOUSE knows.
  if (!isAll && clauses.length > 1 && !clauses.some((clause) => BUYS.test(clause))) return ''
  const more = clauses.flatMap((clause) => ALSO_BOUGHT.exec(clause)?.[1] ?? [])
  return gone.length ? `买${[...gone, ...more].join('、')}` : ''
}

const LONGEST_CLAUSE = 14
/**
 * VERBS is used as a set of single characters, and one at the very end doesn't count, as nothing
 * follows for it to act on.
 */
const HAS_VERB = new RegExp(`[${VERBS}](?=.)`)
/** 要送孙儿去幼儿园 · 车险11月9号到期: 幼儿园 and 车险 alone don't tell what is to be done. */
function wholeName(title: string, hearing: Hearing): string {
  if (HAS_VERB.test(title)) return title
  const near = partsOf(hearing, clausesOf(hearing.text)).find((part) => part.title.includes(title))?.title ?? title
  return near.length <= LONGEST_CLAUSE ? near : title
}

const TO_BRING = /^(.{1,10}?)(?:千万|一定)*(?:别忘了?|不要忘了?|记得|要|得)(?:带上?|拿上?)?$/

/** 后天去民政局领证，户口本别忘带: what goes with it doesn't tell what is to be done. */
function withEvent(title: string, hearing: Hearing): string {
  // Joins two parts: the first that has a day and a title and doesn't ask, and another without a
  // day that speaks of bringing or needing the title.
  const parts = partsOf(hearing, clausesOf(hearing.text))
  const event = parts.find((part) => part.day && part.title && !part.asks)
  const aside = parts.find(
    (part) => part !== event && !part.day && /带|拿|^[要得]/.test(part.said) && part.said.includes(title),
  )
  // If the title already shares a piece with the event, joining them would say the same thing
  // twice.
  if (!event || !aside || piecesOf(event.title).some((piece) => title.includes(piece))) return title
  // 户口本别忘带 yields 户口本, which is put behind the event as 带户口本. If the pattern doesn't fit, the
  // title itself is added.
  const [, thing = ''] = TO_BRING.exec(aside.said) ?? []
  return `${event.title}，${thing ? `带${thing}` : title}`
}

/** 待办加一条，周五取护照 */
const HEAD =
  /^(?:帮我|给我|请|麻烦|[你您])*记一下[，,：:\s]*|^那就?(?=大?[今明后下这本周星礼早晚中])|^(?:帮我|给我|请)*把(?=[^，,]+[记加放列写]到)|^(?:帮我|给我|请)*(?:记[个件条]事儿?|[设定加建]一?个?(?:提醒|待办|闹钟))[，,：:\s]*|^(?:帮我|给我|请)*[把在往给]?(?:我的?)?(?:待办|清单|日程|提醒)[里上]?(?:再|帮我|给我)*[加添记列建来](?:上|一下)?[一两三几\d]?[个条件项样]?[，,：:\s]*/
/** 两个小时后 · 提前一天 · 月底前 */
const SPAN = new RegExp(
  `(?:半|${NUMBER})个?半?(?:小时|钟头|分钟)[之以]?后|提[前早](?:半|${NUMBER})个?半?(?:天|晚|周|星期|礼拜|小时|钟头|分钟|刻钟)|(?:${NUMBER})?(?<!这个?|本)月[底末](?:[之以]?前)?(?!.?会)|(?:[是在]|记到)(?=${DAY})|下个?月(?:[底末初]|${NUMBER}[号日])?|(?:是?[今明后]年)?(?:[农阴]历的?)?${NUMBER}月(?:${NUMBER}(?!个)[号日]?)?(?!份?[底末初上中下])|大年三十|\\d{1,2}[:：]\\d\\d\\s*[-~–—到至]\\s*\\d{1,2}[:：]\\d\\d|\\d{1,2}\\s*[ap]m|^\\d{1,2}\\.\\d{1,2}(?=\\s)|(?:${DAY})[之以]?前`,
  'g',
)
/** 刚刚王经理说方案还要改 */
const SAID_BY = /^(?:刚刚?|刚才)?(?![跟和给对找向]).{1,4}说(?=.{3})/
/** 叫我下楼遛狗: of 下楼 both letters stay. */
const wholeWord = (title: string, words: string) => {
  // Only titles starting with one of these characters can have lost their first half. In 叫我下楼遛狗
  // the title 楼遛狗 is found at 3, and the 下 before it is put back.
  const at = /^[楼班课车门]/.test(title) ? words.indexOf(title) : -1
  return /[上下出]/.test(words[at - 1] ?? '') ? words[at - 1]! + title : title
}
/** 明晚十点以后别让我吃东西 */
export const forbids = (title: string, words: string): string =>
  title.replace(/[^，,]{2,}/g, (part) => (isForbidden(words, part) ? `别${part}` : part))
/**
 * True if the words right before the part end in a ban. 吃东西 in 明晚十点以后别让我吃东西 follows 别让我 and
 * becomes 别吃东西. A part that isn't found in the words has nothing before it and stays as it is.
 */
const isForbidden = (words: string, part: string) =>
  !/^[别不]/.test(part) &&
  /(?:别|不要|不准|不许|不能|不可以)(?:再?[让叫]我)?再?$/.test(words.slice(0, Math.max(0, words.indexOf(part))))

/** 帮我把开会加到待办 */
const TAIL = /(?:记|加|放|列|写)[到进](?:我的)?(?:待办|清单|日程)[里上]?[吧。！!]*$/
/** 老陈还欠我一千二货款，月底叫我问他要: who is meant stands before. */
function withWhom(title: string, hearing: Hearing): string {
  // Only a title with 他 or 她 needs somebody named, and one with a comma already has its context.
  if (!/[他她]/.test(title) || title.includes('，')) return title
  const [first] = partsOf(hearing, clausesOf(hearing.text))
  return first?.title &&
    first.title.length <= LONGEST_CLAUSE &&
    !first.title.includes(title) &&
    !title.includes(first.title)
    ? `${first.title}，${title}`
    : title
}

/** 顾女士要 12 箱，礼盒装，月底以前发 */
export const ORDER = new RegExp(
  `^(?!.*(?:[买吃喝]|我要|提醒|叫我))[^，,。]{2,10}(?:要|[加预]?订)了?(?:\\d+|[一两二三四五六七八九十百]+)(?:[箱盒斤件只个份套吨桶袋条瓶双束车张碗把]|公斤)[^]*(?:${DAY}|月[底末中初]|[上中下]旬|[这本]周)[^，,。]{0,6}(?:[发寄送拉交拿取要]|到货)[货走过来去到出]*[。！!]*$`,
)

/**
 * The person may hold no numerals, which is how the sum is told apart: 借了舍友一百五，周五还 splits into 舍友
 * and 一百五. The sum is required.
 */
const LENT_BY =
  /^我?借了([^，,\d一二两三四五六七八九十]{1,5})([\d一二两三四五六七八九十百千万]+(?:块钱?|元)?)[，,\s].*还/

/** Each of its words counts, but for the day. */
function orderName(text: string): string {
  const clauses = clausesOf(text)
  // The last clause holds the day and is dropped, but for a verb of two or more characters.
  // 顾女士要12箱，礼盒装，月底以前发 keeps its first two clauses; with 发货 at the end, 发货 would be kept as well.
  const [verb = ''] = /(?:[发寄送拉交]|来?[拿取])[货走过来去到]*$/.exec(clauses.at(-1) ?? '') ?? []
  return [...clauses.slice(0, -1), ...(verb.length > 1 ? [verb] : [])].join('，')
}

/**
 * Orders, debts and shopping are read from the whole text and return at once. Everything else is
 * cut down from `words`.
 */
export function todoName(words: string, hearing: Hearing): string {
  // A single clause is left out because orderName drops the last one, and little or nothing would
  // remain.
  if (ORDER.test(hearing.text) && clausesOf(hearing.text).length > 1) return orderName(hearing.text)
  // 借了舍友一百五，周五还
  const [, whom, sum] = LENT_BY.exec(hearing.text) ?? []
  if (whom) return `还${whom}${sum}`
  const bought = toBuy(hearing.text)
  if (bought) return bought
  // HEAD has to go before TAIL: in 帮我把开会加到待办 it takes 帮我把 only because 加到 still follows. After
  // that TAIL leaves 开会.
  const told = words
    .replace(/(?<=说)(?=明天)/, '，')
    // 下班顺路拿快递
    .replace(/(?:下班)?顺(?:路|便|道)(?=[拿取买带])/, '')
    .replace(/(?:昨天|前天|上次|之前)?(?:说|约|讲)好了?的?(?=[今明后]天)/, '')
    .replace(/不是(?=要[^，,。?？]{1,12}[嘛吗么][，,])/, '')
    .replace(HEAD, '')
    .replace(TAIL, '')
    .replace(SPAN, '')
  const learnt = wholeClauses(titleIn(told, 'todo'), told)
  // The name is completed from the inside out: first the short title, then its event, then the
  // person. Punctuation becomes ， before the rest, since the later replacements split and anchor
  // on it. Without a learnt title all of this is skipped.
  const title =
    learnt &&
    withWhom(withEvent(wholeName(learnt, hearing), hearing), hearing)
      .replace(/\s*[，,。]+\s*/g, '，')
      .replace(/(?<=.{2})，(?:截止|最[晚迟])$/, '')
      .replace(/，.$/, '')
      .replace(new RegExp(`(?<=^|，)我(?=[${VERBS}去把看])|^着(?=把)|(?<=[把给])的(?=..)`, 'g'), '')
      // 户口本别忘带
      .replace(/([^，,]{1,10}?)(?:千万|一定)?(?:别|不要)忘[了记]?(带|拿|交|买)?上?(?=$|[，,])/g, '$2$1')
      // 去车管所换 is where one goes.
      .replace(/[^，,]+/g, (part) => (words.includes(`去${part}`) ? `去${part}` : verbFirst(part)))
      .replace(/(?<=^|，)(?:[上下]午|早上|晚上|中午)(?=去.)/g, '')
      .replace(SAID_BY, '')
      .replace(/^休息，(?:想|要)?(?=..)/, '')
  // wholeWord looks at the first character of the title, so it must come before forbids, which may
  // put 别 there. Both compare with the uncut words.
  return forbids(wholeWord(title, words), words)
}
