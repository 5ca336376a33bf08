/** Money that changed hands, as people tell it: 午饭 26 · 早上买了杯 9.9 的瑞幸咖啡 · 打车花了三十二块 · 发工资 12000 */
import { dayAfter, type UserClock } from '../../userClock.ts'
import { readWhen } from '../../wishes/readWhen.ts'
import type { BillFields } from './bills.ts'
import { inDigits } from './readAmounts.ts'

const SUM = String.raw`(?<![\d.]|\d[:：])\d{1,9}(?:\.\d{1,2})?(?![\d.:：])`
const END = String.raw`(?=\s*(?:[，。,；;、！!~）)\n]|$))`
const THING = '[杯份个张本斤件双盒瓶束只条包碗顿台些]'
const SPENT = '(?:花|付|交|充|赚|挣|到账|报销|退款|给我[发转])[了掉]?(?:一共|总共)?'

/** "3 块豆腐" is no price, and "2026 的日历" neither. */
const PRICE = new RegExp(
  String.raw`${SUM}\s*(?:元|块钱|块(?=的|红包|${END}))|(?<=${SPENT}[，,\s]*)${SUM}(?:\s*块|${END})|(?<=${THING}\s*)${SUM}(?=\s*的)`,
)

/** The bare number behind it is its price. */
const PAID_FOR =
  /(?:[早午晚中]饭|[早午晚]餐|[夜宵]宵|宵夜|外卖|食堂|咖啡|奶茶|饮料|水果|零食|火锅|烧烤|聚餐|吃饭|打车|打的|地铁|公交|高铁|[车机]票|加油|油费|停车费?|过路费|快递|超市|网购|日用品|衣服|裤子|鞋子?|理发|剪头发?|洗车|电影票|门票|房租|房贷|[水电]费|水电费?|燃气费?|物业费?|话费|宽带|挂号费?|药费|学费|工资|奖金|稿费|兼职|外快|报销|退款|收到[^，。]{0,8}红包|买[一-龥]{1,8})(?:[花用]?了|费)?[:：\s-]*$/

/** The first that fits. */
const CATEGORIES: readonly [RegExp, string][] = [
  [/工资|薪水|奖金/, '工资'],
  [/红包/, '红包'],
  [/兼职|稿费|外快/, '兼职'],
  [/基金|股票|理财/, '投资'],
  [/咖啡|奶茶|外卖|食堂|火锅|烧烤|聚餐|菜|面(?!膜)|餐|宵|吃|喝|水果|零食|饮料|饭/, '餐饮'],
  [/打车|打的|地铁|公交|高铁|[车机]票|加油|油费|停车|过路费/, '交通'],
  [/电影|游戏|演出|门票/, '娱乐'],
  [/房租|房贷|[水电]费|水电|燃气|物业/, '居住'],
  [/药|医院|挂号|体检|看病|[洗补拔]牙/, '医疗'],
  [/书|课|学费/, '教育'],
  [/话费|流量|宽带/, '通讯'],
  [/买|衣服|裤|鞋|超市|网购|日用品|快递/, '购物'],
]
export const categoryOf = (words: string) => CATEGORIES.find(([pattern]) => pattern.test(words))?.[1]

const PAID = /买|花了|付了|交了|吃了|喝了|点了|充了|收到|发了|赚了|挣了|到账|报销|退款|给我[发转]/
/** "发了工资" comes in, "给妈妈发了红包" goes out. */
const INCOME =
  /收到|赚了|挣了|到账(?!单)|报销|退款|收入|给我.*[发转]|^(?!.*给).*(?:工资|奖金|稿费|外快|兼职)|^(?!.*(?:给|红包)).*发了/s

/** Asked, planned, called off, of every day, or only a price. */
export const NOT_PAID = new RegExp(
  [
    '[?？]|[吗呢]$|如果|要是|假如|预算|省了|取消|差一?点|明天|后天|下个?[周月次]|每[天周月年次顿]|不[用到]|^这',
    // 提醒我交房租 3500 · 找一家人均 100 元的火锅
    '提醒|待办|记得|别忘|叫我|帮我|找|搜|推荐|人均|一篇|目标',
    '[没不](?:有|想|要|会|敢|该)?(?:花|买|付|交|收|发|赚|吃|喝|给)',
    // "给想想买了件衣服" is no plan.
    '(?:(?<!想)想(?!想)|打算|准备|计划|得|要)[^，,。]{0,6}?[买花付交吃喝换充点]',
    String.raw`(?<!外)[卖值]\s*\d|[元块]\s*一${THING}`,
  ].join('|'),
)
const OTHERS =
  /^(?:我的?)?(?:妈妈?|爸爸?|爸妈|老公|老婆|[男女]朋友|朋友|同事|同学|室友|老板|[哥姐弟妹]{1,2}|[他她]们?)(?:也|又|都|刚)?(?:买|花|付|打车|吃|喝|点|交|发|赚|收|充|请)/

const NUMBER = '[\\d一二三四五六七八九十]{1,3}'
const DAY = new RegExp(
  `前天|昨[天日晚]|今[天日早晚]|(?:${NUMBER}月)?${NUMBER}[号日](?![线楼院店门游])|上*个?(?:周|星期|礼拜)[一二三四五六日天]`,
)

/** What is told of money is over: "五号" may be that of last month. */
function readDay(named: string, clock: UserClock): string {
  const today = clock.day()
  const { day = today } = readWhen(named, clock)
  if (day <= today) return day
  if (!/[号日]$/.test(named)) return dayAfter(day, -7)
  const [year = 0, month = 0, date] = day.split('-').map(Number)
  const last = named.includes('月') ? Date.UTC(year - 1, month - 1, date) : Date.UTC(year, month - 2, date)
  return new Date(last).toISOString().slice(0, 10)
}

const MOST_LETTERS = 80

/**
 * A sentence as entries of the books: 午饭吃了 25 块，奶茶喝了 12 块. Whoever has asked for one, `isAsked`, means any
 * number. The length comes first: a long text would be searched for minutes, and nobody else be answered.
 */
export function readToldBills(said: string, clock: UserClock, isAsked = false): BillFields[] {
  if (said.length > MOST_LETTERS || (!isAsked && NOT_PAID.test(said))) return []
  const [named] = DAY.exec(said) ?? []
  const words = inDigits(named ? said.replace(named, '') : said).trim()
  if (!isAsked && OTHERS.test(words)) return []

  const parts: string[] = []
  for (const clause of words.split(/(?<=[，。,;；、！!\n])/).flatMap(apart)) {
    // "原价 20 元" tells more of the same.
    const isOther = sumIn(parts.at(-1) ?? '') && sumIn(clause) && (PAID.test(clause) || categoryOf(clause))
    if (isOther || !parts.length) parts.push(clause)
    else parts.push(parts.pop() + clause)
  }
  const date = named ? readDay(named, clock) : clock.day()
  // "This morning" says when it was not.
  const time = date !== clock.day() || /[早午晚夜]/.test(said) ? undefined : clock.time()
  const bills = parts.flatMap((part) => readPart(part, isAsked) ?? [])
  return bills.map((bill) => ({ ...bill, date, ...(time && { time }) }))
}

/** 早饭 8 午饭 26 */
function apart(clause: string): string[] {
  const pieces = clause.split(/(?<=\d(?:元|块)?)\s+(?=[^\d\s]{2,8}\s*\d)/)
  return pieces.every((piece) => sumIn(piece)) ? pieces : [clause]
}

/** As it is written, with its unit. */
function sumIn(words: string, isAsked = false): string | undefined {
  const [price] = PRICE.exec(words) ?? []
  if (price) return price
  const [bare] = new RegExp(SUM + (isAsked ? '' : END)).exec(words) ?? []
  return bare && (isAsked || PAID_FOR.test(words.slice(0, words.indexOf(bare)))) ? bare : undefined
}

function readPart(words: string, isAsked: boolean): Omit<BillFields, 'date'> | undefined {
  const sum = sumIn(words, isAsked)
  const amount = Number.parseFloat(sum ?? '')
  const category = categoryOf(words)
  if (!sum || !amount || !(isAsked || category || PAID.test(words))) return undefined
  const type = INCOME.test(words) ? 'income' : 'expense'
  const isOther = type === 'income' && !['工资', '红包', '兼职', '投资'].includes(category ?? '')
  return { type, amount, category: isOther || !category ? '其他' : category, description: titleOf(words, sum) }
}

const BEFORE_TITLE = new RegExp(
  `^(?:把|的|我|刚才?|又|支出|收入|消费|花销|开销|[：:\\s])*(?:(?:买|发|点|交|付|花)了(?:一?${THING}(?!子))?)?`,
)
const EDGES = /^[，。,；;、！!：:~\s-]+|[，。,；;、！!：:~\s-]+$/g

/** What it was for: 打车花了 32 块 · 买了个 59 元的插座 */
function titleOf(words: string, sum: string): string {
  const at = words.indexOf(sum)
  const behind = words.slice(at + sum.length)
  if (/^\s*的/.test(behind)) return behind.replace('的', '').replace(EDGES, '')
  const before = words.slice(0, at).replace(/(?:(?<![买送鲜束])花|[花用付吃喝]了|一共|总共|\s)+$/, '')
  return (before + behind).replace(EDGES, '').replace(BEFORE_TITLE, '').trim()
}
