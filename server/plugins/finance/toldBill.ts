/** Money that changed hands, as people tell it: 午饭 26 · 早上买了杯 9.9 的瑞幸咖啡 · 打车花了三十二块 · 发工资 12000 */
import { gistOf } from '../../gist/gistOf.ts'
import { titleIn } from '../../gist/titleIn.ts'
import { dayAfter, type UserClock } from '../../userClock.ts'
import { monthAfter, readNumber, readWhen } from '../../wishes/readWhen.ts'
import { nameIn, namesIn, ORDERS, THING, tidy } from './billNames.ts'
import type { BillFields } from './bills.ts'
import { inDigits, numbersInDigits, withProducts } from './readAmounts.ts'
import { isOfOthers, isStory, NOT_PAID } from './toldOtherwise.ts'

const SUM = String.raw`(?<![\d.A-Za-z]|\d[:：])\d{1,9}(?:\.\d{1,2})?(?![\d.:：A-Zc-qs-z])`
/** "花了 2 小时" and "充了 80%" are no sums of money. */
const COUNT =
  '(?:[斤两个杯份张本件双盒瓶束只条包碗顿台袋箱把次点号月日年岁分秒天周倍篇封门页步趟遍轮片粒圈路道题多几%％罐桶板支根串套间吨亩车棵株节单盆筐位名户头栋幢尾]|人(?![生家情工])|公|小时|星期|钟|kg|ml|g(?![a-z]))'
const END = String.raw`(?=\s*(?:[，。,；;、！!~）)\n]|$)|\s(?!\s*(?:[\d元块的]|${COUNT})))`
const SPENT =
  '(?:收回来|到手|花|付|交|充|转|寄|出了|扣|退了|得了|赚|挣|卖|收|进|到账|进[账帐]|报销|退款|退回来?|给我[发转打]|转了?给?我|给了?我|[一每]人|AA|一共|总共|合计)[了掉过]{0,2}(?:一共|总共|[一每]人)?'

/** "3 块豆腐" is no price, and "2026 的日历" neither. */
const PRICE = new RegExp(
  String.raw`${SUM}\s*(?:元|块钱|块(?=的|红包|[买交付]了|${END}))|(?<=${SPENT}[，,\s]*)${SUM}(?:\s*块|(?!\s*${COUNT}))|(?<=${THING}\s*)${SUM}(?=\s*的)|${SUM}(?=(?:已经|都|刚刚?)*(?:[交付扣缴转]了|[给还转]我))`,
)
/** Whoever has asked for a bill may leave the unit out. */
const ANY_SUM = new RegExp(String.raw`${SUM}(?!\s*${COUNT})`)

/** The bare number behind it is its price. */
const PAID_FOR =
  /(?:[早午晚中]饭|[早午晚]餐|[夜宵]宵|宵夜|外卖|食堂|咖啡|瑞幸|星巴克|拿铁|美式|奶茶|饮料|水果|零食|火锅|烧烤|聚餐|吃饭|买菜|打车|滴滴|打的|地铁|公交|高铁|[车机]票|加油|油费|停车费?|过路费|快递|超市|网购|日用品|洗发水|沐浴露|洗衣液|牙膏|纸巾|衣服|裤子|鞋子?|理发|剪头发?|洗车|电影票|门票|房租|房贷|[水电]费|水电费?|燃气费?|物业费?|话费|会员|宽带|挂号费?|药费|学费|工资|退休金|养老金|奖学?金|年终奖|稿费|兼职|外快|报销|退款|进?货款?|尾款|定金|会费|营业额|流水|进[账帐]|[收抢领]到[^，。]{0,12}(?:红包|[钱款费])|[饭菜车药]钱|小票[^，,\d]{0,5}|随礼|份子钱?|礼金|生活费|买[一-龥]{1,8}|报了[^，,。]{1,8}[班课])(?:[花用发交付到]?钱?了|费)?(?:一共|总共)?[:：\s-]*$/

/** The first that fits. */
const CATEGORIES: readonly [RegExp, string][] = [
  [/工资|薪水|奖学?金|年终奖|退休金|养老金/, '工资'],
  [/红包|随礼|份子|礼金/, '红包'],
  [/兼职|稿费|外快/, '兼职'],
  [/基金|股票|理财/, '投资'],
  [/奥数|书法|编程|画画|[舞蹈画棋琴球]班|培训|辅导|兴趣班|补习|报班/, '教育'],
  [/药|医院|挂号|体检|看病|[洗补拔看]牙|拍片|[Cc][Tt]|[Bb]超|化验|打针|输液|布洛芬|疫苗|住院|手术/, '医疗'],
  [
    /咖啡|拿铁|美式|瑞幸|星巴克|茶|外卖|食堂|火锅|烧烤|聚餐|菜|(?<![里外前后见上下对方桌])面(?![膜试积子对前])|餐|宵|吃|喝|水果|零食|饮料|饭|[肉鱼虾鸡鸭蛋米瓜酒奶]|排骨|酱油|[豆饼粥糕]|苹果/,
    '餐饮',
  ],
  [/打车|滴滴|打的|地铁|公交|高铁|[车机]票|加油|油钱|加了?[^，,。]{0,8}油|油费|停车|过路费|坐车/, '交通'],
  [/电影|游戏|演出|门票/, '娱乐'],
  [/房租|房贷|[水电]费|水电|(?:燃|煤|天然)气|暖气费|[供取]暖|物业/, '居住'],
  [/书|课|学费/, '教育'],
  [/话费|流量|宽带/, '通讯'],
  [/买|衣服|裤|鞋|超市|网购|日用品|快递/, '购物'],
]
export const categoryOf = (words: string) => CATEGORIES.find(([pattern]) => pattern.test(words))?.[1]

const PAID =
  /买|抓了|花了|[转还]了?我|[付交充][了完过]|刚[付交充]|加了|[转寄扣出得]了|退了\d|[吃喝点][了的]|[一每]人\s*\d|AA|[收抢领]到|发了|发下来|[赚挣卖]了|收回来?|收了[^，,。]{0,10}[款钱租费]|^(?:早上|上午|中午|下午|晚上|刚才?|一共|总共|店里|我)*收了\d|进了\d+[元块]?的?货|进[账帐]|营业额|流水|到账|报销|退款|退回|退休金|养老金|给我[发转]|给我打了?\d|给了?我\d|\d(?:元|块)?钱?[给还转]我/
/** Those who give there: 妈妈给生活费, 老板付了工钱 */
const BY_OTHERS = '(?<!妈|爸|爷|奶|姥|[哥姐弟妹叔姑舅姨公婆嫂]|老板|[客人方户家主学儿女友]|子)'
/** 给我妈转了一千 · 护工工资付了三千八 */
const GIVEN = new RegExp(
  `把欠[^，]{1,8}还了|[发转包塞]了?\\d+[^，,我]{0,6}给(?!我(?!们?家?[妈爸爷奶姥哥姐弟妹叔姑舅姨老儿女孙]))|(?:红包|礼金|份子钱?)给了(?!我)|(?:^|我(?:刚|已经|又)*)[转打付]给(?!我)|还我[爸妈爷奶姥哥姐弟妹叔姑舅姨]|满减|券后|用了?券|${BY_OTHERS}(?:转|[发打寄])?给(?!我(?!们?家?[妈爸爷奶姥哥姐弟妹叔姑舅姨老儿女孙])|了|咱(?!妈|爸))[^，,。]{1,8}?[转发打汇塞包随][了过]?|${BY_OTHERS}[付交缴][了清过]|已付|师傅[^，,]{0,4}收|[扣罚]了我|^[扣罚]了\\d|花了|请客|我[付出掏垫给][的了]`,
)
/** 雇人收玉米 · 工人工钱 · 两个人干活: they are paid. */
const HIRED =
  /^(?!.*(?:给我|我们|咱|借|卖))(?=.*(?:师傅[^给我]{0,12}收了|[请雇叫喊找]了?[\d两二三四五六七八九十]*个?(?:小?工(?!资)|人(?!吃)|师傅|阿姨)|工人|(?:保姆|护工|员工)[^，]{0,2}工资|钱?我[转给]了?[他她]|给(?!我)[^，我]{1,5}发了?工资|[\d两二三四五六七八九十]个人[干做帮摘挖搬装种收割砌打修刷]))/
/** 卖了二十只鸡，一只 65 · 一斤 260，钱他转过来了 */
const SOLD =
  /(?<![外专])卖(?:了|掉|出|得)(?!.*花)|[转打汇]过?来了|营业额|(?<!如)流水|工资[^，给付]{0,5}发|收了[^，给]{0,4}租|[挣赚]了\d|打了?[^，]{0,6}零工|闲鱼[^，]*出了?[个台套件本辆条把]|租出去|[费租款金]收了|[拉送跑]了?[^，]{0,4}(?:趟|外卖|\d+单)|[帮给](?:别人|人|客人|顾客)[剪修做洗装搬画写]|(?:^|[，,])(?:刚才?|我|又|已经)*收了[^，,给\d]{0,6}[费款钱]|收了?\d+个?(?:学生|学员|徒弟|孩子)/
/** 顾客扫码付了 75 */
const PAYER =
  /(?<!给)(?:家长|顾客|客[人户]|[租房]客|甲方|学[生员](?![证票餐])|老板|公司|单位)[^，,。给]{0,5}(?:[转结付]|发(?!票)|打(?=了|来|过|款|钱)|交[了来])|[爷奶公婆姨舅叔伯姑][^，,给]{0,3}给了?[^，,]{0,8}(?:压岁钱|红包)/
const RECEIVED =
  /^(?!.*给).*开了\d{3}|[转发打寄给赔退还塞][了来过]*我(?![妈爸爷奶姥哥姐弟妹老儿女孙])|给我[发转打]|进[账帐]|到账|收入|(?:跑了?|拉了)\s*\d+\s*(?:元|块|$|，)|[抢收]到?了?[^，]{0,4}红包/

/** 婴儿床下单了，620 · 抚养费转了，4000 */
const BOUGHT =
  /(?<!客[人户]|顾客|[给帮替]我)下单|打车|[砍讲]到\s*\d|自动扣|单子?出?来了|师傅[^，]{0,4}结账|续费|(?:房东|物业|学校|幼儿园)[^，,]{0,4}收|^(?!.*[收退]).*押金|(?<![跑送])外卖[，,\s]*\d|往(?!我)[^，,]{1,4}(?:汇|转|打|寄)了?|垫付|订[好了]|到货|原价|标价|吊牌|券后|优惠|打[完了]?\d?折|拿下|进了?(?:一批)?货|^[^，,给]{0,8}(?<!课时|稿|劳务|加工|手工|辛苦|服务|家教|补课|跑腿|设计|运)(?:费|房租|房贷|月供)(?:已经|都|也)?转(?:过去)?了(?!我)/
/** 李老板拿了二十公斤春茶，钱到了 · 香梨发走42箱，一箱65 */
const FETCHED = new RegExp(
  `^(?!.*(?:快递|顺丰|[运邮]费|[给寄]我?[爸妈家]))(?:(?!.*我[也就]?[拿提订拉])[^，,。\\d]{1,6}(?:拿|提|订|拉|搬|称|带|要|装)[了走].*(?:[钱款账]|微信|现金|支付宝)[^，,。我]{0,4}(?:到|付|给|结|清|收|转)|[^，,。]{1,8}(?:发走|发出|发了|拉走|出[了鱼货栏]|走了)[\\d.一二两三四五六七八九十百千]+${COUNT})`,
)

/** What comes in by the words is told from what is spent as 小汐 tells their gists apart. */
function isIncome(clause: string, all: string): boolean {
  if (all.startsWith('支出')) return false
  if (PAYER.test(clause) && !clause.includes('垫')) return true
  if (GIVEN.test(clause) || HIRED.test(all) || /我(?:付|请|买|垫)的/.test(all)) return false
  if (RECEIVED.test(clause) || SOLD.test(all) || FETCHED.test(all) || ORDERS.test(all)) return true
  if (BOUGHT.test(all)) return false
  const gists = gistOf(all).map(({ name }) => name)
  return gists.indexOf('income') < gists.indexOf('bill')
}

const NUMBER = '[\\d一二三四五六七八九十]{1,3}'
/** 比上个月多一点 and 大了一号 name no day. */
const DAY = new RegExp(
  `(?<![比跟像大小]了?)(?:大?前天|昨[天日晚]|今[天日早晚]|上个?月(?!的)(?:${NUMBER}[号日])?|(?:${NUMBER}月)?${NUMBER}[号日](?![线楼院店门游桌机库房])|上*个?(?:周|星期|礼拜)[一二三四五六日天])`,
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
  if (!/(?<!周|期|拜)[号日]$/.test(named)) return dayAfter(day, -7)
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
  const { told, name, ownDay } = takeOwnDay(said, clock)
  const { day: date = clock.day(), rest } = IS_LATER_DAY.test(told) ? { rest: told } : takeDay(told, clock)
  // 咖啡 22 / 地铁 4
  const words = withProducts(numbersInDigits(inDigits(rest.replace(/\s+\/\s+/g, '，')))).trim()
  if (!isAsked && (NOT_PAID.test(said) || NOT_PAID.test(words) || isStory(said) || isOfOthers(words))) return []
  // "This morning" says when it was not.
  const time = date !== clock.day() || /[早午晚夜]/.test(said) ? undefined : clock.time()
  const bills = withoutTotal(readParts(words, clock, isAsked))
  // 看病花了一千三，我跟叔叔一人出一半
  const [only, ...more] = bills
  if (only && !more.length && !only.isTrue && HALVED.test(words))
    only.bill.amount = Math.round(only.bill.amount * 50) / 100
  // 这双鞋三百二，穿了一次就开胶了，退款到了
  if (only && !more.length && REFUNDED.test(words)) only.bill.type = 'income'
  // 四个人吃了 400，AA
  const [, before, many = before ?? ''] = AMONG.exec(words) ?? []
  if (only && !more.length && !only.isTrue && many)
    only.bill.amount = Math.round((only.bill.amount / readNumber(many)) * 100) / 100
  // 超市花了156，里面有60是帮邻居带的
  const [, ofOthers] = FOR_OTHERS.exec(words) ?? []
  if (only && !more.length && Number(ofOthers) < only.bill.amount) only.bill.amount -= Number(ofOthers)
  if (bills.length > 1) for (const part of bills) part.bill.description = titleOf(part)
  for (const part of bills) if (ownDay && (bills.length === 1 || part.told.includes(name))) part.day = ownDay
  // 给教研组买书垫了186，这个要报销的: told apart in the books
  if (TO_REFUND.test(said)) for (const { bill } of bills) if (bill.type === 'expense') bill.description += REFUNDABLE
  return bills.map(({ bill, day }) => ({ ...bill, date: day ?? date, ...(time && !day && { time }) }))
}

const TO_REFUND =
  /(?:[要能可得找]|可以|回头|之后|公司|单位|学校|财务)[^，,。不没]{0,4}报(?:销(?!了|完|下来|到账)|(?=$|[，,。的]))|(?<![不没])给报(?:销|(?=$|[，,。的]))|是(?:公司|单位)的|(?:公司|单位)(?:出|的账|的钱)/
/** Stands behind the name. */
export const REFUNDABLE = '（报销）'

/** 午饭 26，昨天打车 11: said of the second alone */
const IS_LATER_DAY = new RegExp(
  `^(?:(?!${DAY.source})[^])*?[\\d元块毛一二两三四五六七八九十百千万][，,。；;\\s]+(?:(?:还有|另外|对了|哦)[，,\\s]*)?(?:${DAY.source})(?!的?[，,。])[^，,。\\d一二两三四五六七八九十]{1,10}[\\d一二两三四五六七八九十]`,
)

const OF_ONE = new RegExp(
  `[，,。\\s]([^，,。\\d\\s都全]{1,6}?)(?:那|这)?[个笔顿次杯份]?(?:钱|的)?是(${DAY.source})[^，,。\\d]{0,3}的?[^，,。\\d]{0,6}[。！!]*$`,
)
/** 午饭 32，打车 11，打车那个是昨天的: the day of only one of them */
function takeOwnDay(said: string, clock: UserClock): { told: string; name: string; ownDay?: string } {
  const [all = '', name = '', named = ''] = OF_ONE.exec(said) ?? []
  const told = said.slice(0, said.length - all.length)
  return name && told.includes(name) ? { told, name, ownDay: readDay(named, clock) } : { told: said, name }
}

const FOR_OTHERS =
  /(?:其中|里面|里头|[，,]有)[^\d，,]{0,4}(\d+(?:\.\d+)?)(?:元|块)?钱?是?(?:[帮替给]|别人|同事|朋友|[他她])/
const REFUNDED = /退(?:款|的?钱)(?:也|都|已经)*(?:到|回来|收到)/

interface Part {
  bill: Omit<BillFields, 'date'>
  /** Another than that of the first: 昨天加油 350，前天停车 20 */
  day?: string
  /** Of what was told before it, if it isn't less: 一共 53 */
  isTotal: boolean
  /** What was paid in the end, whatever was told before: 我出了 8 块 */
  isTrue: boolean
  /** The clauses that tell of it. */
  told: string
}

/** 今儿带俩娃去游乐场，门票 180，吃饭 110: each is called by its own clause, if that names anything. */
function titleOf({ bill: { type, description = '' }, told }: Part): string {
  const gist = type === 'income' ? 'income' : 'bill'
  const plain = tidy(description, told)
  const named = [told.split('，').at(-1)!, told]
    .map((words) => tidy(titleIn(words, gist), words))
    .find((name) => name && !/^(?:微信|支付宝|现金|出的|一共.*|总共.*|我.*|自己.*)$/.test(name))
  // 买管件 rather than 买管, 午饭 rather than 午饭吃
  const isNear = named && Math.abs(plain.length - named.length) < 2 && (plain.includes(named) || named.includes(plain))
  return named && (!isNear || plain.length < 2) ? named : plain
}

/** "原价 20 元" tells more of the same. */
const ASIDE =
  /^\d{3,4}(?:室|那家)?的$|^[^，,\d]{1,6}没算[^，,\d]{0,3}$|^(?:那|剩下?的?|零头|[多少]的)*\d*(?:元|块)?钱?(?:我?[就也都]|他|我)*(?:(?:不[要用收]|免|抹|算)(?:了|掉|给)+|砍了)|[砍抹让]掉?了?价?\s*\d|平台[^，\d到]{0,4}\d|抽[了成]\s*\d|等[^，]{1,8}再[给付结]|^(?:昨天|前天|上次|去年|平时|上个?[月周])[^，\d]{0,4}[才只][^，\d]{0,2}\d|(?<!没)记过了|\d[^，]{0,4}[涨降]价|[涨降][价到了]*\s*\d|一[斤个把盒瓶](?:都|就)?要\s*\d|以前[^，\d]{0,4}\d|原价|其中|用了?[^，]{0,5}券|里[头面](?:[^，]{0,6}占|[还就]?有\s*\d)|说好|原来|减了?\s*\d|开口|讲下来|砍[价掉下了]|抹[零掉]|从[^，]{0,4}\d+[^，]{0,4}里|^(?:一天|每天|平均)[^，\d]{0,2}[吃花用]|(?:也就|只|才)[^，\d]{0,3}[赚挣]|(?:卖家|老板|人家|师傅)要\s*\d|比(?:上[次回个月周]|去年|昨天|以前|平时)|要价|都给|[少没]给了?\s*\d|抵[了掉扣]*\s*\d|挂[的了价]+\s*\d|^[^，,\d]{0,4}比[^，,\d]{1,6}[多少贵]了?\s*\d|^一[节次堂天斤个把盒瓶顿杯](?:都|就|才|合)+[^，,\d]{0,2}\d|^有\s*\d|百分之|[%％]|^[^，,\d]{0,10}(?:一天|每天|平均)(?:都|就|得|要|小|快|差不多)+\s*\d|^赚\d+(?:元|块)?\D{0,3}$|大家都|骗|还[差欠]|没[转给还]|送了?\d|[涨降]了\s*\d|扣掉|除[开去]|本来|[虾鱼肉菜蛋果][光就]+要|光[^，]{1,6}就|净[赚利]|本钱|成本|优惠|便宜|省了|找(?:[我零回]|了(?!.*人))|剩|余额|医保|(?<!扣[完掉了除]?)社保|人均|[元块]钱?\s*[一每][^，]{0,2}(?:$|买)/
/** 奶茶 16，跟室友一人一半，我出了 8 块 */
const SHARED = /拼单|我那份|一半|对半|平[分摊]|分摊|AA|[一每]人|人[分平]|各[付出]|凑|报了|医保|券/
const HALVED =
  /一人[出付掏]?一半|对半[分出]|各[出付]一半|(?<!说)(?:[爸妈哥姐弟妹夫妻公婆友他她]|室友|同事)[也就]?[出付掏]了?一半/
const AMONG =
  /^(?!.*(?:[一每]人|人均|我[出付掏的份]|各)).*?(?:([\d两三四五六七八九十]{1,2})个?人[^，,\d]{0,6}\d[^]*(?:AA|平[分摊])|\d[元，,]*([两三四五六七八九十])个?人(?:AA|平[分摊]))/
const OWN_SHARE = /我(?:自己|只|就|这|那|的|[一那]?份)*(?:[出付掏摊]了?|[份边]|\s*(?=\d))/
const TOTAL =
  /^(?:那|所以|今[天儿]|这样|等于|[，,\s])*就?是\s*\d|也就|拢共|统共|一共|总共|合计|共计|加起来|(?:^|[就一])共\s*\d/
const TRUE_SUM =
  /^我[和跟][^，,\d]{1,6}[一每]人[出付掏]了?\s*\d|自己[掏付出]|自付|实付|先[付交给]了?\s*\d|到手|准数|具体|确切|(?:最后|实际)[给付交花]|最后\d+(?:元|块)?[出卖成]|^(?:那|就|所以|按)*算\s*\d|^(?:那|就)*按\s*\d/

/** 刨掉进货180 · 成本250 */
const COST =
  /^(?:(?:刨|除|扣|减)[去掉开了]*(?=.))?([^，,\d]{0,6}?(?:本钱|成本)|进货|材料|油[钱费]|[运邮摊][^，,\d]{0,2}费)[^，,\d]{0,4}?(\d+(?:\.\d+)?)(?:元|块)?$/
const ALSO = /^[又也是才\s]*$/
const AT_OTHER_HOUR = /^(?:[上下中]午|[早晚]上|现金|微信|支付宝|又|也|是|才|\s)+$/
const ONLY_TOTAL =
  /^(?=.*(?:算|按|共|合计|加起来|最后|实际|到手)|给了)(?:那|就|所以|按|最后|实际|一共|总共|合计|加起来|拢共|算|按|是|到手|[给付交花收拿]了?|\s)+\d+(?:\.\d+)?(?:元|块)?钱?吧?$/
const IS_ANOTHER = new RegExp(`^(?:另外?|还有)?一(?:${THING}|[笔趟单])$`)

/** Each sum has a bill of its own, with the clauses before it: 去了趟菜市场，买了排骨，花了 45 块 */
function readParts(words: string, clock: UserClock, isAsked: boolean): Part[] {
  const parts: Part[] = []
  let before: string[] = []
  const clauses = words.split(/[，。,；;、！!\n]+/).flatMap((each) => apart(each, isAsked))
  const isPaid = isAsked || PAID.test(words) || clauses.some((clause, at) => isPaidFor(clause, clauses[at - 1]))
  let day: string | undefined
  for (const [at, told] of clauses.entries()) {
    // 今天摆摊收了640，成本250: both tell what is left.
    const [, what = '', cost] = (/卖|收了|流水|[赚挣]/.test(words) && COST.exec(told)) || []
    if (cost && parts.length) {
      const bill = { type: 'expense' as const, amount: Number(cost), category: '其他', description: what }
      parts.push({ bill, isTotal: false, isTrue: false, told })
      continue
    }
    if (ASIDE.test(told) && clauses.some((other) => other !== told && /\d/.test(other))) continue
    const { day: own, rest: clause } = takeDay(told, clock)
    // 上个月电费两百三，这个月一百八
    day = own ?? (/这个?月/.test(told) ? clock.day() : day)
    const sum = sumIn(clause, isAsked || isLine(clause), before.at(-1))
    if (!sum || !Number.parseFloat(sum)) before.push(clause)
    // 买了俩西瓜，一个18，一个22
    else if (parts.length && !before.length && IS_ANOTHER.test(clause.replace(sum, '').trim()))
      parts.at(-1)!.bill.amount += Number.parseFloat(sum)
    // 打车昨天36，今天又28 · 上午卖了230，下午410
    else if (
      parts.length &&
      !before.length &&
      (own ? ALSO : AT_OTHER_HOUR).test(clause.replace(sum, '')) &&
      (own || parts.at(-1)!.bill.type === 'income')
    ) {
      const { bill, ...last } = parts.at(-1)!
      parts.push({ ...last, bill: { ...bill, amount: Number.parseFloat(sum) }, day })
    } else {
      const after = parts.length || /\d/.test(clauses[at + 1] ?? '') ? '' : clauses[at + 1]
      const part = readPart(clause, sum, before, after)
      // 今早买菜，排骨38，豆角5块，螺蛳24: the first clause tells of all.
      const { category, type } = part.bill
      if (category === '其他' && type === 'expense' && !/\d/.test(clauses[0]!))
        part.bill.category = categoryOf(clauses[0]!) ?? category
      // 工钱680，还多给了20，那就算700吧 comes in like the rest.
      const [first] = parts
      if (first && ONLY_TOTAL.test(clause)) part.bill.type = first.bill.type
      parts.push({ ...part, day })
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
  const pieces = clause.split(
    /(?<=\d\s*(?:元|块钱?)?)(?<!\s)\s*(?![箱斤件盒袋瓶桶捆只台条人位名尾节堂次张]|个人)(?=[^\d\s元块]{2,14}\s*\d)|(?<=\d(?:元|块钱?)?)\s+(?=[药菜肉鱼蛋奶米面油水酒烟茶糖书花]\s*\d)/,
  )
  return pieces.every((piece) => isLine(piece) || sumIn(piece, isAsked)) ? pieces : [clause]
}

/** 爸住院押金刷了五千，先把这五千写上 */
const isSaidAgain = ({ bill: { amount }, told }: Part, before: readonly Part[]) =>
  /[这就都所]/.test(told) && before.some(({ bill }) => bill.amount === amount)

/** "排骨 45，青菜 8，一共 53" is two bills; a sum that holds more stands for all of them. */
function withoutTotal(all: Part[]): Part[] {
  const parts = all.filter((part, at) => !isSaidAgain(part, all.slice(0, at)))
  const sumOf = (some: readonly Part[]) => some.reduce((sum, { bill }) => sum + Math.round(bill.amount * 100), 0)
  const total = parts
    .filter((part) => {
      const others = sumOf(parts.filter((other) => other !== part))
      // 挂号 25，拍片一共 420，拿药 136: that is the sum of one of them.
      return (
        part.isTrue || (part.isTotal && (part === parts.at(-1) ? sumOf([part]) >= others : sumOf([part]) === others))
      )
    })
    .at(-1)
  // 工资到手5230，先还花呗1800: the one says nothing of the other.
  const others = parts.filter((part) => part !== total)
  if (total?.isTrue && others.some(({ bill }) => bill.type !== total.bill.type)) {
    // 流水四百六，到手三百七，油钱一百
    const [first, ...more] = others.filter(({ bill }) => bill.type === total.bill.type)
    if (!first || more.length) return parts
    const real = { ...first, bill: { ...first.bill, amount: total.bill.amount } }
    return parts.flatMap((part) => (part === first ? [] : part === total ? real : part))
  }
  if (!total || !others.length) return parts
  const { amount, description } = total.bill
  if (sumOf(others) === sumOf([total]) && !/算/.test(total.told)) return others
  const names = others.map(({ bill }) => bill.description).join('、')
  return [{ ...total, bill: { ...others[0]!.bill, type: total.bill.type, amount, description: description || names } }]
}

const BARE = new RegExp(String.raw`${SUM}(?=\s*(?:元|块钱?)?整?${END})`)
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

function readPart(clause: string, sum: string, before: readonly string[], after = ''): Part {
  const amount = Number.parseFloat(sum)
  const all = [...before, clause].join('，')
  const category = categoryOf(clause.replace(sum, '')) ?? categoryOf(all)
  const type = isIncome(clause, after ? `${all}，${after}` : all) ? 'income' : 'expense'
  const isOther = type === 'income' && !['工资', '红包', '兼职', '投资'].includes(category ?? '')
  const [own, behind] = namesIn(clause, sum)
  const names = [own, ...[...before].reverse().map(nameIn), behind]
  // 跟同事拼的外卖，我那份 19 块 5
  const description =
    names.find(
      (name) =>
        name &&
        name.length > 1 &&
        !/^(?:我?[那这]|[啊哦嗯]?对了?$|出的|最后|实际|自己|一共|总共|合计|加起来)/.test(name),
    ) ??
    /^(.{1,8}?)(?:买|付|交|花|用|换)[了到]/.exec(all)?.[1] ??
    ''
  return {
    bill: { type, amount, category: isOther || !category ? '其他' : category, description },
    isTotal: TOTAL.test(clause),
    // 四十二块五，老板抹了零头，给了四十二
    isTrue:
      TRUE_SUM.test(clause) ||
      (/抹|便宜|少收/.test(all) && /^我?给了\d/.test(clause)) ||
      (SHARED.test(`${all}，${after}`) && OWN_SHARE.test(clause)),
    told: all,
  }
}
