/** What stands around a wish and says nothing of it. */

export const POLITE =
  '(?:小汐|请|千万|一定|麻烦|拜托|劳驾|劳烦|烦请|辛苦|唔该|[你您]|帮忙|帮|替(?=[我俺咱])|给|[我俺咱]|记得|到时候?|到点了?|可以|能不能|能|要|得|想|都|也|再|一会儿?|等会儿?|待会儿?|晚点|[，,、。\\s])*'
export const EDGES = /^[，,。、：:；;\s!！~]+|[，,。、：:；;\s!！~]+$/g
export const QUOTES = /[“”"「」‘’『』]/g
export const PART_OF_DAY = '早上|早晨|上午|下午|傍晚|晚上'
export const REMIND =
  '(?:(?<!没有?)(?:提醒|通知|叫|喊|催)(?:一下|一声|下)?我(?!们)(?:一下|一声|一遍|下(?=$|[，,。吧]))?|(?:别|不要)[让叫]我(?:忘记|忘|逾期|迟到|错过)了?)'

export const NUMBER = '[\\d一二两三四五六七八九十]{1,3}'
export const PART_OF_HOUR = '(?:凌晨|早上|早晨|上午|中午|下午|傍晚|晚上|[早晚])'
/** 3号冲床 and 七号楼 name no day. */
export const OF_MONTH =
  '(?:号(?![线楼院店门柜桌厅馆室窗台机床房冲口窑炉样库车仓位段球井棚铺摊圈栏舍塘池箱杠色胶油针钉笔地田]|电池|会议室|教室|病房|航站|登机|检票|公馆)|日(?![游内后]))'
export const DAY = `大?[今明后]天|(?:下下个?|下个?|这个?|本)?(?:周|星期|礼拜)[一二三四五六日天]|${NUMBER}月${NUMBER}[号日]?|${NUMBER}${OF_MONTH}`
export const HOUR = `${NUMBER}(?:[:：]\\d{2}|点(?:半|[一三]刻|${NUMBER}分?)?)`

/** Why it matters, which is not what is to be done: 我老是忘 · 医生说对血压好 · 浇多了会烂根 */
const REASON = new RegExp(
  [
    '^(?:(?:要)?不然|否则|因为|免得|省得|生?怕|谢|拜托|千万|别忘了?$|一定|最近|上次|刚|[他她它]|听说|据说|好久|快要?(?:没|用完|过期)|我(?!还))',
    '^(?![跟和给对向]).{1,6}说',
    '[太很挺]|^好(?:紧张|怕|累|烦|忙|期待|难)|特别|容易|重要|着急|急用|老是|总是|要紧|久了|[疼酸痛]$|[了啦]$|^[^带拿]{1,6}着.',
    '(?<![开班晚聚年大例约宴个机社])会(?=.)(?![议员计见合场客长])',
  ].join('|'),
)
/** 我想每天冥想，帮我养成这个习惯: what comes before the last clause is meant, and of it what is wanted. */
export function wishBefore(text: string, last: RegExp): string | undefined {
  const clauses = text.split(/[，,。！!；;\n]+/).filter(Boolean)
  if (clauses.length < 2 || !last.test(clauses.pop()!)) return undefined
  const find = (wanted: RegExp) => clauses.find((clause) => wanted.test(clause))
  return find(/每[天日周晚]|天天|坚持|[天周月]起/) ?? find(/(?<!冥)想(?!法)|要|打算|准备|希望/) ?? clauses.at(-1)
}

const ASKS = /提醒|通知|待办|(?<!忘)记|叫我|喊我|催我/
const DO_NOT_LET = /^(?:千万)?(?:别|不要)(?:又|再|让我)/
const BEFORE = /^(?:上次|昨天|之前|你(?:上次|昨天|都|就|怎么))/

/** The first clause stays: without it nothing would be left. "别让我忘了" asks where nothing else does. */
export function withoutReasons(text: string): string {
  const asks = ASKS.test(text)
  const isReason = (words: string) =>
    BEFORE.test(words) ? true : DO_NOT_LET.test(words) ? asks : !ASKS.test(words) && REASON.test(words)
  const clauses = text.split(/(?<=[，,。！!；;])/)
  return clauses.filter((clause, at) => !at || !isReason(clause.replace(EDGES, ''))).join('')
}
