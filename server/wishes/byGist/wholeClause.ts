/** 晚上记得把阳台的衣服收了: a clause that tells what is to be done stays whole, but for when, and for what asks. */
import { titleIn, verbFirst } from '../../gist/titleIn.ts'
import { DAY, HOUR, NUMBER } from '../phrases.ts'
import { VERBS } from '../splitTasks.ts'
import { clausesOf } from './readPlan.ts'

const ME = '(?:我们?|俺们?|咱们?|额)'
/** What stands before it tells when, or why. */
const ASKING = new RegExp(
  `(?:提醒|提示|提|叫|喊|嗌|催催?|通知|招呼|告诉|吱|戳|call|cue|push|remind)(?:一?[声下]|到|\\s)*${ME}(?:[一两三几][声下遍]|[声下](?=$|[\\s，,去把]))?|[跟和给]${ME}(?:说|提|讲|吱)(?:一?[声下])?|(?:提醒|(?<![跟和][^，,我]{0,2}[^，,我])说|喊|叫|吱|提示|通知)一?[声下](?=$|[吧呗好行哈哦嘛])|(?:别|不要|莫)[让叫给]${ME}(?:又|再)?(?:给)?(?:忘[了记]?|漏|误)了?|提醒`,
  'gi',
)
const PART = '早上|早晨|[上中下]午|傍晚|晚上|凌晨|半夜|夜里|[后头前]晌|[上下]昼'
/**
 * The lookaheads refuse 早 or 晚 where it begins the name of a thing, such as 晚饭 or 晚自习, so that the
 * name isn't cut in two.
 */
const TIME = `(?:(?:${DAY}|[今明后][天儿]个?)(?:[早晚]上?(?![点饭餐班会]|自习))?|[今明后][早晚](?:上|晨)?(?![点饭餐班会])|[明听]日|(?:这个?|本|下个?)?周末|(?:[这本]个?|下个?)(?:周|星期|礼拜)(?![一二三四五六日天])|这[两几]天|[前头]一?[天晚]|[这下本]?个?[月年][底末]|[这下本]个?月(?=$|[要得把去初])|一大?早(?!上)|${PART}|[早晚](?=${HOUR})|(?<![\\d.])${HOUR}钟?多?|(?:待|等)?一?会儿|到时候?(?!间)|到点儿?)`
/**
 * TIME may repeat, so a day and an hour side by side go in one match. The g flag suits replace and
 * search, which ignore where an earlier match ended; test() would carry lastIndex from one call to
 * the next.
 */
const WHEN = new RegExp(
  `(?:(?:约|定|安排)(?:好?了|在|到|是)?|在|到|从|是|等)?(?<![饭收]|只有|只能)${TIME}+(?:整|左右|的时候|[之以]?[前后](?![面台门院往天])|的(?=..))?`,
  'g',
)
/** Of these none tells of the thing. */
const BEFORE = new RegExp(
  `^(?:小汐|[你您](?=[记给帮])|那个(?=把)|那?就(?=[去得要])|是(?=..)|对了|哦对?|嗯+|哎|请|麻烦|劳驾|拜托|[帮给替]${ME}(?=[记加写把])|帮忙(?=记)|记得|记着|[记加](?:一下|上|个待办)|(?:千万|一定)?(?:别|不要|莫)(?:又|再)?忘[了记]?|千万|一定|务必|想着(?=[给去])|寻思|${ME}(?=[得要想去把给跟和还先])|[让叫赶催]${ME}(?=..)|我(?=[还看喝])|[^，,]{1,4}[让叫]${ME}?(?=把|早点)|早点(?=[去把给])|${ME}?怕(?:又|自己)*忘[了记]?|有[个位只场节](?!月)|有(?=[^，,]{1,6}(?:课|会|训练|比赛)$|一[个位])|想(?=先?把)|${ME}好(?=提前|把|给)|约了|起来(?=[去打做给洗把])|(?:医生|大夫|老师|班主任|领导|老板|客户|房东|物业|人事)(?:[^，,说把]{0,5}[说讲]|[让叫要]${ME})(?=..)|${ME}?(?:老是?|总是?|经常)(?:忘[了记]?|记不[得住]|想不起来?)(?=..)|[帮替]?${ME}?想着(?=把)|得(?!到|了|奖)|要(?![求点紧账命饭是])|还[得要]|必须|${ME}?需要|应该|该(?=[把给去])|打算|准备(?=[去把给])|[也都](?=[得要])|然后|所以|有空|抽空|顺便|[\\s，,、：:])+(?=..)`,
)
/**
 * At least two characters must be left in front. 了 goes only after 要, 该 or 得: 该交房租了 drops it,
 * while 把衣服收了 keeps it.
 */
const AFTER =
  /(?<=..)(?:[\s，,、。～]|(?<!把[^，,]*)一下子?|(?<!说)一声|[吧呗哈哦啊呀嘛咯喽噻]|(?<![什怎要])么|(?<=[要该得][^，,没坏丢把]*)了|呢|好[吗不]|[行可]以?[吗不]|来着|才行|这个?事儿?|(?<=药)都|就[行好]|谢谢|的话|别忘了?|记得|[你您]|[我俺]?(?:怕|老是?|总是?|经常)[忘想漏记又睡][^，,]*)+$/

/**
 * Tells whether the letters of part stand in all in the same order, gaps allowed. 收衣服 is within
 * 收阳台衣服, but not within 衣服收了, where no 衣 follows 收.
 */
function isWithin(part: string, all: string): boolean {
  let at = 0
  for (const letter of part) {
    // indexOf gives -1 for a missing letter, so the added 1 makes 0, which means failure;
    // otherwise it is the place from which the next letter is sought.
    at = all.indexOf(letter, at) + 1
    if (!at) return false
  }
  return true
}

/** 收摊的时候别忘关煤气 */
const NOT_FORGOT = /(?<=时候|[前后])(?:(?:千万|一定)?(?:别|不要|莫)(?:又|再)?忘[了记]?|记得)(?=.{3})/g
/** 打卡别忘了带工牌 */
const ELSE_FORGOT = /(?:千万|一定)?(?:别|不要|莫)(?:又|再)?忘[了记]?(?=.{3})/g
/** 数学卷子得写完 */
const MUST = new RegExp(
  `(?<=\\p{Script=Han}{2})(?<![需主重不想只紧觉值记懂没还]|[找问向][^，,]{1,8})(?:我?一定|我?必须|也|都|就|我)?[要得](?=(?:[${VERBS}来报])[^，,的])`,
  'gu',
)
/** 英语作文要交 */
const MUST_LAST = /(?<=\p{Script=Han}{2})[要得再](?=[交写买取还寄洗修换付拿]$)/u
/**
 * Dropping the last 要 is only a trial. 英语作文要交 becomes 英语作文交, which is kept only if verbFirst then
 * turns it round; otherwise the name keeps its 要.
 */
function withoutMust(name: string): string {
  const bare = name.replace(MUST, '')
  const last = bare.replace(MUST_LAST, '')
  const turned = verbFirst(last)
  return turned === last ? bare : turned
}

/** 每周二、四晚上 · 工作日 · 逢初一十五 */
const WEEKDAYS =
  '[单双]?(?:周|星期|礼拜)[一二三四五六日天末](?:[、和跟到至]?(?:周|星期|礼拜)?(?!一早)[一二三四五六日天末](?![点个次]))*'
const OFTEN = new RegExp(
  `(?:以后|往后)?(?:[每逢隔]+一?个?(?:${WEEKDAYS}|工作日|季度|${NUMBER}个?半?(?:小时|钟头|分钟|天|周|星期|礼拜|月)|最后一天|月?初一(?:和?十五)?|[天日月年周晚早](?:(?:的|月?底|最后一天|头一天|${NUMBER}[号日])+)?)|(?:一个?月|[一每]天)${NUMBER}[次回趟顿片粒]|${WEEKDAYS}|工作日|上[班学]的日子|天天|日日|月月|年年|晚晚|[一二三四五六日]{2,5}(?=[早晚上下中])|早晚各?)(?:都|就|的)*`,
  'g',
)

/**
 * The order counts. BEFORE is anchored at the start, so times must go first to lay bare what
 * follows them. ELSE_FORGOT leaves a comma: 打卡别忘了带工牌 becomes 打卡，带工牌, and where 别忘了 opened the
 * side, BEFORE then removes that comma.
 */
const bareOf = (side: string) =>
  side
    .replace(WHEN, '')
    .replace(NOT_FORGOT, '')
    .replace(ELSE_FORGOT, '，')
    .replace(BEFORE, '')
    .replace(AFTER, '')
    .trim()

/**
 * A longer side is not used whole; the chosen part stands in its place.
 */
const LONGEST = 22
const LONGEST_TITLE = 40

/** What comes again is called so too: 给客人发集合时间 */
export const repeatedName = (text: string): string => wholeClauses(titleIn(text, 'repeat'), text, true)

/** 给3床换药，再量个体温 · 把年假休完，跟组长说一声 · 去拿中药，在同仁堂: goes with what stands before it. */
const GOES_WITH = new RegExp(
  `^(?:(?:顺便|顺路|顺道|再|然后|还[要得]|并且?|记得|别忘了?)+[把给带备${VERBS}](?![说看]|不起)[^，,]{2,10}|[跟找给](?!${ME})[^，,]{3,10}|把[^，,]{3,18}|(?![我俺咱])[^，,着了]{0,5}在(?![想等忙家])[^，,着了]{2,12})$`,
)

const SAYS_NOTHING = /^(?:(?:[我俺]?(?:突然|刚刚?|又)*想起来|[我俺]?刚刚?[接收]到(?:通知|消息)|差点忘)了?|不好意思.*)$/

/** `title` holds the words that were chosen of each clause. */
export function wholeClauses(title: string, text: string, isRepeated = false): string {
  // The asking words become a line break, so 明早八点提醒我交房租 gives two sides, 明早八点 and 交房租. Indexes
  // into sides serve below as the order of the names.
  const sides = clausesOf(text).flatMap((clause) => clause.replace(ASKING, '\n').split('\n'))
  // Keys are places in sides, with fractions for names that have no side of their own, so sorting
  // the keys restores the order of speech.
  const names = new Map<number, string>()
  let last = -1
  for (const part of title.split(/，|(?<=\p{Script=Han})\s+(?=\p{Script=Han})/u).filter(Boolean)) {
    const at = sides.findIndex((each) => isWithin(part, each))
    if (SAYS_NOTHING.test(sides[at] ?? '')) continue
    const whole = at < 0 ? '' : bareOf(isRepeated ? sides[at]!.replace(OFTEN, '') : sides[at]!)
    // 降压药我早上七点吃一次: around the hours of what comes again little is left.
    const isTorn = isRepeated && !whole.split('，').every((each) => sides[at]?.includes(each))
    // The whole side wins only if it says more than the part does without its times, fits LONGEST
    // and isn't torn.
    const isFuller = whole.length > part.replace(WHEN, '').length && whole.length <= LONGEST && !isTorn
    // A part found in no side, or a second one from a side already named that isn't fuller, gets a
    // key just after the last. For 买菜洗菜 chosen as 买菜 and 洗菜, both are fuller, so the second writes
    // the same whole to the same key and it appears once.
    last = at < 0 || (names.has(at) && !isFuller) ? last + 0.01 : at
    names.set(last, withoutMust(isFuller ? whole : part))
  }
  // names grows during the loop, so a side joined here can draw in the next one. A companion with
  // a time of its own is left out.
  for (const [at, side] of sides.entries())
    if (
      names.has(at - 1) &&
      !names.has(at) &&
      (GOES_WITH.test(side) ? side.search(WHEN) < 0 : /^(?:到期|截止|过期)$/.test(bareOf(side)))
    )
      names.set(at, bareOf(side))
  // 练车九点到十一点，在城西: a place alone is nothing to do.
  const [first = 0] = [...names.keys()].sort((one, other) => one - other)
  // If 在城西 alone was chosen, first is 1 and side 0, 练车九点到十一点, is bared to 练车. It is put at key 0,
  // and the name reads 练车，在城西.
  const event =
    !isRepeated && /^[^，,]{0,5}在/.test(sides[first] ?? '') && GOES_WITH.test(sides[first]!)
      ? bareOf(sides[first - 1] ?? '')
      : ''
  if (event.length > 1 && event.length <= LONGEST) names.set(first - 1, event)
  const whole = [...names]
    .sort(([one], [other]) => one - other)
    .map(([, name]) => name)
    .join('，')
  // Beyond 40 characters the title comes back as it was given.
  return whole.length > LONGEST_TITLE ? title : whole
}
