/** Money that changed hands, as people tell it: 午饭 26 · 早上买了杯 9.9 的瑞幸咖啡 · 打车花了三十二块 · 发工资 12000 */
import { dayAfter, type UserClock } from '../../userClock.ts'
import { monthAfter, readNumber, readWhen } from '../../wishes/readWhen.ts'
import { nameIn, namesIn, THING } from './billNames.ts'
import type { BillFields } from './bills.ts'
import { inDigits } from './readAmounts.ts'
import { isOfOthers, isStory, NOT_PAID } from './toldOtherwise.ts'

const SUM = String.raw`(?<![\d.]|\d[:：])\d{1,9}(?:\.\d{1,2})?(?![\d.:：])`
/** "花了 2 小时" and "充了 80%" are no sums of money. */
const COUNT =
  '(?:[斤两个杯份张本件双盒瓶束只条包碗顿台袋箱把人次点号月日年岁分秒天周倍篇封门页步趟遍轮片粒圈路道题多几%％]|公|小时|星期|钟)'
const END = String.raw`(?=\s*(?:[，。,；;、！!~）)\n]|$)|\s(?!\s*(?:[\d元块的]|${COUNT})))`
const SPENT =
  '(?:收回来|花|付|交|充|转|寄|出了|扣|退了|得了|赚|挣|卖|收|进|到账|进[账帐]|报销|退款|退回来?|给我[发转打]|转了?给?我|给了?我|[一每]人|AA|一共|总共|合计)[了掉过]{0,2}(?:一共|总共|[一每]人)?'

/** "3 块豆腐" is no price, and "2026 的日历" neither. */
const PRICE = new RegExp(
  String.raw`${SUM}\s*(?:元|块钱|块(?=的|红包|[买交付]了|${END}))|(?<=${SPENT}[，,\s]*)${SUM}(?:\s*块|(?!\s*${COUNT}))|(?<=${THING}\s*)${SUM}(?=\s*的)|${SUM}(?=[交付]了)`,
)
/** Whoever has asked for a bill may leave the unit out. */
const ANY_SUM = new RegExp(String.raw`${SUM}(?!\s*${COUNT})`)

/** The bare number behind it is its price. */
const PAID_FOR =
  /(?:[早午晚中]饭|[早午晚]餐|[夜宵]宵|宵夜|外卖|食堂|咖啡|瑞幸|星巴克|拿铁|美式|奶茶|饮料|水果|零食|火锅|烧烤|聚餐|吃饭|买菜|打车|滴滴|打的|地铁|公交|高铁|[车机]票|加油|油费|停车费?|过路费|快递|超市|网购|日用品|衣服|裤子|鞋子?|理发|剪头发?|洗车|电影票|门票|房租|房贷|[水电]费|水电费?|燃气费?|物业费?|话费|会员|宽带|挂号费?|药费|学费|工资|退休金|养老金|奖学?金|年终奖|稿费|兼职|外快|报销|退款|货款|尾款|定金|会费|营业额|流水|进[账帐]|[收抢领]到[^，。]{0,12}(?:红包|[钱款费])|[饭菜车药]钱|随礼|份子钱?|礼金|生活费|买[一-龥]{1,8}|报了[^，,。]{1,8}[班课])(?:[花用发交付到]?钱?了|费)?(?:一共|总共)?[:：\s-]*$/

/** The first that fits. */
const CATEGORIES: readonly [RegExp, string][] = [
  [/工资|薪水|奖学?金|年终奖|退休金|养老金/, '工资'],
  [/红包|随礼|份子|礼金/, '红包'],
  [/兼职|稿费|外快/, '兼职'],
  [/基金|股票|理财/, '投资'],
  [/画画|培训|辅导|兴趣班|补习|报班/, '教育'],
  [/药|医院|挂号|体检|看病|[洗补拔]牙/, '医疗'],
  [
    /咖啡|拿铁|美式|瑞幸|星巴克|茶|外卖|食堂|火锅|烧烤|聚餐|菜|(?<![里外前后见上下对方桌])面(?![膜试积子对前])|餐|宵|吃|喝|水果|零食|饮料|饭|[肉鱼虾鸡鸭蛋米瓜酒奶]|排骨|酱油|[豆饼粥糕]|苹果/,
    '餐饮',
  ],
  [/打车|滴滴|打的|地铁|公交|高铁|[车机]票|加油|油钱|加了?[^，,。]{0,8}油|油费|停车|过路费|坐车/, '交通'],
  [/电影|游戏|演出|门票/, '娱乐'],
  [/房租|房贷|[水电]费|水电|燃气|物业/, '居住'],
  [/书|课|学费/, '教育'],
  [/话费|流量|宽带/, '通讯'],
  [/买|衣服|裤|鞋|超市|网购|日用品|快递/, '购物'],
]
export const categoryOf = (words: string) => CATEGORIES.find(([pattern]) => pattern.test(words))?.[1]

const PAID =
  /买|抓了|花了|[付交充][了完过]|刚[付交充]|加了|[转寄扣出得]了|退了\d|[吃喝点][了的]|[一每]人\s*\d|AA|[收抢领]到|发了|发下来|[赚挣卖]了|收回来?|收了[^，,。]{0,6}[款钱]|^(?:早上|上午|中午|下午|晚上|刚才?|一共|总共|店里|我)*收了\d|进了\d+[元块]?的?货|进[账帐]|营业额|流水|到账|报销|退款|退回|退休金|养老金|给我[发转]|给我打了?\d|给了?我\d/
/** "发了工资" comes in, "给妈妈发了红包" goes out. */
const INCOME =
  /^(?:我?(?:妈妈?|爸爸?|爷爷|奶奶|外婆|姥姥|老公|老婆|儿子|女儿|闺女))给了?\d|[收抢领]到|[交送转打汇]过?来了|收了(?:人家|[他她]|\d)|[打转汇]了?(?:生活费|零花钱)|生活费了|[单款]结了|卖出去|^(?:今天|昨天)?跑了\d|(?:佣金|提成|尾款|稿费|奖金|分红|补贴|货款|租金)[^，,]{0,3}到|老板[^，,]*结了|^[^给]*发[^，,给]{1,5}费了|收了[^，,。]{0,6}[款钱]|^(?:早上|上午|中午|下午|晚上|刚才?|一共|总共|店里|我)*收了\d|转了?给?我|[得卖]了|退了\d|赚了|挣了|到账(?!单)|进[账帐]|营业额|流水|报销|退款|退回|收入|生活费到|[款钱]到了|给我.*[发转]|给我打了?\d|给了?我\d|^(?!.*给).*(?:工资|退休金|养老金|奖学?金|年终奖|稿费|外快|兼职)|^(?!.*(?:给|红包)).*发了/s

const NUMBER = '[\\d一二三四五六七八九十]{1,3}'
const DAY = new RegExp(
  `大?前天|昨[天日晚]|今[天日早晚]|上个?月(?!的)(?:${NUMBER}[号日])?|(?:${NUMBER}月)?${NUMBER}[号日](?![线楼院店门游])|上*个?(?:周|星期|礼拜)[一二三四五六日天]`,
)

/** What is told of money is over: "五号" may be that of last month. */
function readDay(named: string, clock: UserClock): string {
  const today = clock.day()
  if (/上个?月/.test(named)) {
    const [date] = new RegExp(NUMBER).exec(named) ?? []
    const first = `${today.slice(0, 7)}-01`
    return date ? dayAfter(monthAfter(first, -1), readNumber(date) - 1) : dayAfter(first, -1)
  }
  const { day = today } = readWhen(named, clock)
  if (day <= today) return day
  if (!/[号日]$/.test(named)) return dayAfter(day, -7)
  const [year = 0, month = 0, date] = day.split('-').map(Number)
  const last = named.includes('月') ? Date.UTC(year - 1, month - 1, date) : Date.UTC(year, month - 2, date)
  return new Date(last).toISOString().slice(0, 10)
}

/** The day that a bill is of, and the words without it. */
export function takeDay(said: string, clock: UserClock): { day?: string; rest: string } {
  const [named] = DAY.exec(said) ?? []
  return named ? { day: readDay(named, clock), rest: said.replace(named, '') } : { rest: said }
}

const MOST_LETTERS = 200

/**
 * A sentence as entries of the books: 午饭吃了 25 块，奶茶喝了 12 块. Whoever has asked for one, `isAsked`, means any
 * number. The length comes first: a long text would be searched for minutes, and nobody else be answered.
 */
export function readToldBills(said: string, clock: UserClock, isAsked = false): BillFields[] {
  if (said.length > MOST_LETTERS) return []
  const { day: date = clock.day(), rest } = takeDay(said, clock)
  const words = inDigits(rest).trim()
  if (!isAsked && (NOT_PAID.test(said) || NOT_PAID.test(words) || isStory(said) || isOfOthers(words))) return []
  // "This morning" says when it was not.
  const time = date !== clock.day() || /[早午晚夜]/.test(said) ? undefined : clock.time()
  const bills = withoutTotal(readParts(words, isAsked))
  return bills.map(({ bill }) => ({ ...bill, date, ...(time && { time }) }))
}

interface Part {
  bill: Omit<BillFields, 'date'>
  /** Of what was told before it. */
  isTotal: boolean
}

/** "原价 20 元" tells more of the same. */
const ASIDE =
  /原价|其中|[虾鱼肉菜蛋果][光就]+要|光[^，]{1,6}就|净[赚利]|本钱|成本|优惠|便宜|省了|找[了我零]|剩|余额|医保|社保|人均|[元块]钱?\s*[一每][^，]{0,2}(?:$|买)/
const TOTAL = /一共|总共|合计|共计|加起来|自己[掏付出]|自付|实付/

/** Each sum has a bill of its own, with the clauses before it: 去了趟菜市场，买了排骨，花了 45 块 */
function readParts(words: string, isAsked: boolean): Part[] {
  const parts: Part[] = []
  let before: string[] = []
  const clauses = words.split(/[，。,；;、！!\n]+/).flatMap((each) => apart(each, isAsked))
  const isPaid = isAsked || PAID.test(words) || clauses.some((clause, at) => isPaidFor(clause, clauses[at - 1]))
  for (const clause of clauses) {
    if (ASIDE.test(clause)) continue
    const sum = sumIn(clause, isAsked || isLine(clause), before.at(-1))
    if (!sum || !Number.parseFloat(sum)) before.push(clause)
    else {
      parts.push(readPart(clause, sum, before))
      before = []
    }
  }
  // "一把青菜五块钱" is a price.
  if (!isPaid) return []
  const last = parts.at(-1)?.bill
  // 花了 32 块，打车
  if (last && !last.description && before[0])
    Object.assign(last, { description: nameIn(before[0]), category: categoryOf(before[0]) ?? last.category })
  return parts
}

/** 蛋糕 32 */
export const isLine = (words: string): boolean => /^\D{1,8}\d{1,4}(?:\.\d{1,2})?\s*$/.test(words) && !!categoryOf(words)

/** 早饭 8 午饭 26 */
function apart(clause: string, isAsked: boolean): string[] {
  const pieces = clause.split(/(?<=\d\s*(?:元|块钱?)?)(?<!\s)\s*(?=[^\d\s元块]{2,14}\s*\d)/)
  return pieces.every((piece) => isLine(piece) || sumIn(piece, isAsked)) ? pieces : [clause]
}

/** "排骨 45，青菜 8，一共 53" is two bills; a sum that holds more stands for all of them. */
function withoutTotal(parts: Part[]): Part[] {
  const total = parts.filter(({ isTotal }) => isTotal).at(-1)
  const others = parts.filter((part) => part !== total)
  if (!total || !others.length) return parts
  const sum = others.reduce((all, { bill }) => all + Math.round(bill.amount * 100), 0)
  const { amount, description } = total.bill
  if (sum === Math.round(amount * 100)) return others
  const names = others.map(({ bill }) => bill.description).join('、')
  return [{ ...total, bill: { ...others[0]!.bill, amount, description: description || names } }]
}

const BARE = new RegExp(String.raw`${SUM}(?=\s*(?:元|块钱?)?${END})`)
/** 午饭 26 · 退休金到账了，3200 */
function isPaidFor(words: string, before = ''): boolean {
  const at = words.search(BARE)
  return at > 0 ? PAID_FOR.test(words.slice(0, at)) : at === 0 && (PAID.test(before) || PAID_FOR.test(before))
}

/** As it is written, with its unit. */
function sumIn(words: string, isAsked: boolean, before?: string): string | undefined {
  const [price] = PRICE.exec(words) ?? []
  if (price) return price
  // 进了十块屏 1850
  if (isAsked) return (BARE.exec(words) ?? ANY_SUM.exec(words))?.[0]
  return isPaidFor(words, before) ? BARE.exec(words)?.[0] : undefined
}

function readPart(clause: string, sum: string, before: readonly string[]): Part {
  const amount = Number.parseFloat(sum)
  const all = [...before, clause].join('，')
  const category = categoryOf(clause.replace(sum, '')) ?? categoryOf(all)
  const type = INCOME.test(all) ? 'income' : 'expense'
  const isOther = type === 'income' && !['工资', '红包', '兼职', '投资'].includes(category ?? '')
  const [own, behind] = namesIn(clause, sum)
  const names = [own, ...[...before].reverse().map(nameIn), behind]
  // 跟同事拼的外卖，我那份 19 块 5
  const description =
    names.find((name) => name && name.length > 1 && !/^(?:我?[那这]|自己|一共|总共|合计|加起来)/.test(name)) ??
    /^(.{1,8}?)(?:买|付|交|花|用|换)[了到]/.exec(clause)?.[1] ??
    ''
  return {
    bill: { type, amount, category: isOther || !category ? '其他' : category, description },
    isTotal: TOTAL.test(clause),
  }
}
