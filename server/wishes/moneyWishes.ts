/** 午饭 26 · 记一笔：理发 50 · 这个月花了多少 · 上个月呢 */
import { gistOf } from '../gist/gistOf.ts'
import { isTold } from '../memory/findKept.ts'
import { billsOf } from '../plugins/finance/bills.ts'
import { inDigits, sumIn } from '../plugins/finance/readAmounts.ts'
import { periodOf, type Span } from '../plugins/finance/statistics.ts'
import { isAbout } from '../plugins/finance/tellMoney.ts'
import { categoryOf, isLine, readToldBills } from '../plugins/finance/toldBill.ts'
import { isOfOthers, isStory, NOT_PAID } from '../plugins/finance/toldOtherwise.ts'
import { listGoals } from '../resources/goals.ts'
import { quoted } from '../steward/wording.ts'
import { isPartPaid, isToPayBack } from '../tools/debtTools.ts'
import { activeGoals, noteProgress } from '../tools/goalTools.ts'
import { remember } from '../tools/memoryTools.ts'
import { createBill, listBills, tellSpending } from '../tools/moneyTools.ts'
import { recall } from '../tools/recallTools.ts'
import { isReminder } from '../tools/remindBefore.ts'
import { completeTodo } from '../tools/todoTools.ts'
import { dayAfter } from '../userClock.ts'
import { claimOn } from './claimOn.ts'
import { findBills, nameOf } from './findBills.ts'
import { findTodos } from './findTodos.ts'
import { likeliest } from './likeliest.ts'
import { EDGES, POLITE } from './phrases.ts'
import { readWhen } from './readWhen.ts'
import { savedFor } from './savings.ts'
import { asks, does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

/**
 * Reads sentences about money and books bills, tells or lists sums, or asks for what is lacking.
 * For booking, withoutAsking parts what was spent from the request to keep it, and book turns the
 * rest into deeds; questions go through readQuestion, which finds the days and the thing meant, to
 * tellSums or list. The ASK_ texts serve both as replies and as the after keys of wishes that take
 * up the answer, so they tie two turns together. A lead that returns undefined declines the
 * sentence.
 */
const ASK_BILL = '花了多少，花在哪儿？说一句「午饭 26」就行。'
const ASK_SUM = '花了多少？'

/** The form of an idea, as it was filled in: 金额：26 · 用途：午饭 · 日期：昨天 */
const FORM = /^[^]*金额[：:](.*)\n+用途[：:](.*)(?:\n+日期[：:](.*))?[^]*$/
const KIND = '(?:支出|收入|开销|花销|消费)'
/** 记一笔支出 · 记到账上 · 加一笔 · 记下来 */
const BOOK = `(?:补(?=上|进去|一下)|补?记(?![得忆者住性错了过的不])录?|[加写录登入补](?=[^，,。\\d]{0,3}[笔条账]))(?:一?[下个笔条]|来|上|着|进|到|在|入|去|我的?|今天的?)*(?:账(?:[本单目]|[里上中])*|本子上?|支出|收入|开销|花销|消费)?(?:一下|吧|呗|哦|哈|呀|啊|谢谢)*`
const THESE = `(?:把?(?:这|那|它)[些几两个们]?笔?(?:账|钱)?|把?(?:今天的?)?${KIND})?(?:都|也|全)?`
const MARK = '[：:，,。；;！!\\s]'
const BOOK_FIRST = new RegExp(
  `^(?:${KIND}(?=[：:\\s\\d])|${POLITE}(?:[在往到]?账[本单]?[上里]?)?${POLITE}${BOOK})(?:[：:，,。!！\\s]+|(?=[^：:，,。!！\\s])|$)`,
)
/**
 * Finds the request inside or at the end of a sentence. It must follow the start, a mark, a digit
 * or a money word, and must itself end at a mark or the end: 午饭26记一笔 leaves 午饭26 and asks with
 * 记一笔.
 */
const BOOK_CLAUSE = new RegExp(`(?<=^|${MARK}|[\\d元块钱毛角的])${POLITE}${THESE}${POLITE}${BOOK}(?=${MARK}|$)`, 'g')
const IS_BILL = /[账笔]|支出|收入|开销|花销|消费/

/** What was spent, and the words that ask to keep it. */
export function withoutAsking(text: string): { words: string; asking: string } {
  // A filled-in form is put into the order of a spoken bill: 金额：26, 用途：午饭 and 日期：昨天 become 昨天 午饭
  // 26. Without a date, trim removes the blank left in front.
  const [form, sum = '', what = '', date = ''] = FORM.exec(text) ?? []
  if (form) return { words: `${date} ${what} ${sum}`.trim(), asking: '记一笔' }
  // 我要开始记账了，今天第一笔：豆浆油条 7 块
  const [heading = ''] = /^[^：:\d]{0,16}(?:记账|第?一笔)[：:]/.exec(text) ?? []
  // A heading counts as a request, though it holds none of the words of BOOK. Without one, asking
  // starts out empty.
  let asking = heading && '记一笔'
  // Used as the replacer: the found words leave the text and are gathered in asking, where
  // readBills looks for 账, 笔 or 支出.
  const take = (found: string) => {
    asking += found
    return ''
  }
  // 给孩子买练习册45.6忘了记了
  const missed = /(?<=\d(?:元|块)?)[，,]?忘了?记(?:账|上)?了?$/
  // The heading has to go first, since BOOK_FIRST matches only at the start of what is left.
  const words = text
    .slice(heading.length)
    .replace(missed, () => take('记一笔'))
    .replace(BOOK_FIRST, take)
    .replace(BOOK_CLAUSE, take)
  return { words: words.replace(EDGES, ''), asking }
}

/** Who tells of a car or a flat mostly tells of somebody else's. */
const LARGE = 10_000

export function book(hearing: Hearing, words: string, isAsked: boolean): Reply | undefined {
  // 刚才那个记成65了吧，应该是56 is nothing new.
  if (/刚才?|那[个笔]/.test(words) && /记[成错]/.test(words)) return undefined
  // 托我买的药，八十六，她给我钱了，不用记
  if (/(?:不用|别|甭|莫)记[了吧啊]*[。！!]*$/.test(hearing.words)) return undefined
  const bills = readToldBills(words, hearing.clock, isAsked)
  // A single unasked amount of 10000 or more, unless it is 工资, holds back all bills of the
  // sentence. The first answer offered starts with 记一笔, so sending it comes back here as a request
  // and is not asked about again.
  if (!isAsked && bills.some(({ amount, category }) => amount >= LARGE && category !== '工资'))
    return asks('这笔要记账吗？', [`记一笔：${words}`, '不用了'])
  if (!bills.length) return undefined
  // 鸡蛋也买了，花了 23: it was to be bought.
  const bought = bills.flatMap(({ description = '' }) => {
    const name = `买${description}`
    // 护膝买了，89 · 给我妈买个护膝
    const isIt = (title: string) =>
      title === name ||
      (/买[了好]/.test(words) && description.length > 1 && /买.*/.exec(title)?.[0].endsWith(description))
    return findTodos(hearing, name).find(({ title }) => isIt(title)) ?? []
  })
  // Reminders are left out here, so the guess by likeliest below can't complete one.
  const todos = hearing.todos().filter((todo) => !isReminder(todo))
  // 胎换完了，花了四百 · 后天去换冬季胎
  const done = /[^，,]{1,8}[完好罢]了|[^，,]{2,8}[交付打续换修办洗剪]了(?=$|[，,])/.exec(words)?.[0]
  // Money that came in may settle a claim, which is tried before the guess from words such as 换完了.
  // Neither is tried if a bought thing was already found or only a part was paid.
  const isPaid = bills.some(({ type }) => type === 'income')
  // 先还了五百，剩下三百下个月给
  const finished =
    bought.length || isPartPaid(words)
      ? undefined
      : ((isPaid ? claimOn(hearing, words) : undefined) ??
        (done ? likeliest(todos, ({ title }) => title, done)?.one : undefined))
  return {
    deeds: [
      ...bills.map((input) => ({ tool: createBill, input })),
      // 同桌那杯也是我付的，她明天给我
      ...(isToPayBack(words) && !isPaid ? [{ tool: remember, input: { content: words } }] : []),
      ...[...bought, ...(finished ? [finished] : [])].map(({ id }) => ({ tool: completeTodo, input: { id } })),
    ],
  }
}

/** 牛奶 12.8，面包 9 */
const isList = (words: string): boolean => {
  // A blank parts two things only after a digit, so 牛奶 12.8 面包 9 gives 牛奶 12.8 and 面包 9, and the
  // blank before each sum does no harm.
  const lines = words.split(/[，,。、；;\n]|(?<=\d)\s+/).filter(Boolean)
  // A single line such as 午饭 26 is not a list; with two or more, one that fails isLine spoils the
  // whole.
  return lines.length > 1 && lines.every(isLine)
}
const IS_MONEY = /[\d一二三四五六七八九十百千万半]\s*(?:元|块|毛)/

/** 两个孩子量了身高，大的 138 is none. */
const isOfMoney = (words: string) =>
  gistOf(words)
    .slice(0, 2)
    .some(({ name, share }) => /bill|income/.test(name) && share > 0.3)

/** 打车 23, and then 23.5 */
function askWhether(hearing: Hearing): Reply | undefined {
  // A bare number is in doubt only right after a bill was booked or changed. Without such a bill
  // the result is undefined, and readBills goes on as usual.
  const [last] = /^[记改]好了/.test(hearing.question) ? findBills(hearing, '', 'spokenOf') : []
  const name = last && nameOf(last)
  return name
    ? says(`${quoted(name)}改成 ${hearing.text}，还是另记一笔？`, [
        `把${name}那笔改成${hearing.text}`,
        `记一笔：${hearing.text}`,
      ])
    : undefined
}

/**
 * Takes two ways. If the request names a bill, as 记一笔 does, the words are booked as asked. If it
 * is vague or absent, stories are declined and the rest must look like money before it counts as
 * asked.
 */
function readBills(hearing: Hearing): Reply | undefined {
  const { text, clock } = hearing
  const isBare = /^\d+(?:\.\d+)?(?:元|块)?$/.test(text) ? askWhether(hearing) : undefined
  if (isBare) return isBare
  const { words, asking } = withoutAsking(text)
  if (!IS_BILL.test(asking)) {
    // A clause alone may sound like a bill of today.
    if (isStory(hearing.words)) return undefined
    // Sums not paid, or paid by others, never count as asked on the vague way, even with a unit
    // behind the number.
    const isPlain = !NOT_PAID.test(inDigits(words)) && !isOfOthers(words)
    // 昨天赢了 120 也记上, after another bill
    const goesOn = /^记好了.*元。/.test(hearing.question) && isOfMoney(hearing.words)
    // 打车23块记一下 holds a request but no 账 or 笔, so the unit 块 has to show that money is meant. A
    // list of priced things, or a bill booked just before, serves as well. Otherwise book still
    // runs, but with isAsked false.
    return book(hearing, words, !!asking && isPlain && (goesOn || IS_MONEY.test(words) || isList(words)))
  }
  // 帮我记一笔，明天三点开会
  if (/明天|后天|下个?[周月]/.test(words) || (readWhen(words, clock).time && !IS_MONEY.test(words))) return undefined
  // Nothing but the request was said, perhaps with 今天, so there is no bill to read yet.
  if (!words.replace(/今天/, '').replace(EDGES, '')) return says(ASK_BILL)
  // withoutAsking cut 收入 or 支出 away along with the request, so it is put back in front for book to
  // see.
  const [type = ''] = /收入|支出/.exec(asking) ?? []
  // If no bill can be read but the category is known, only the sum is lacking. The answer to
  // ASK_SUM is later joined to this sentence.
  return book(hearing, `${type}${words}`, true) ?? (categoryOf(words) ? says(ASK_SUM) : undefined)
}

/** 这周 · 上个月 */
export function periodIn(text: string, today: string): (Span & { name: string }) | undefined {
  // The first pattern in PERIODS that fits decides, wherever it stands in the text. Without one,
  // spanOf is undefined and so is the result.
  const [words, spanOf] = PERIODS.find(([named]) => named.test(text)) ?? []
  // Most patterns have no group, so month is undefined and Number makes it NaN; only the entry for
  // a numbered month reads it.
  const [name = '', month] = words?.exec(text) ?? []
  return spanOf && { name, ...spanOf(today, Number(month)) }
}

/**
 * The order is the precedence when a text names several spans. In the spans written out here
 * endDate is the day after the last one: 最近 on 2030-05-10 runs from 2030-05-04 to 2030-05-11,
 * which is seven days, and 上半年 ends on 07-01.
 */
const PERIODS: readonly [RegExp, (today: string, month: number) => Span][] = [
  [/今[天日]/, (today) => periodOf('day', today)],
  [/昨[天日晚]/, (today) => periodOf('day', dayAfter(today, -1))],
  [/前天/, (today) => periodOf('day', dayAfter(today, -2))],
  [/上个?(?:周|星期|礼拜)/, (today) => periodOf('week', dayAfter(today, -7))],
  [/[这本]个?(?:周|星期|礼拜)/, (today) => periodOf('week', today)],
  [/上个?月/, (today) => periodOf('month', dayAfter(`${today.slice(0, 7)}-01`, -1))],
  [/这几天|最近/, (today) => ({ startDate: dayAfter(today, -6), endDate: dayAfter(today, 1) })],
  [/[这本]个?月/, (today) => periodOf('month', today)],
  [/上半年/, (today) => ({ startDate: `${today.slice(0, 4)}-01-01`, endDate: `${today.slice(0, 4)}-07-01` })],
  [
    /下半年/,
    (today) => ({ startDate: `${today.slice(0, 4)}-07-01`, endDate: `${Number(today.slice(0, 4)) + 1}-01-01` }),
  ],
  [/去年/, (today) => periodOf('year', `${Number(today.slice(0, 4)) - 1}-01-01`)],
  [/今年/, (today) => periodOf('year', today)],
  [
    /(\d{1,2})月份?/,
    (today, month) => {
      // A month later than the running one must be last year's: in March 2030, 11月 means 2029-11,
      // while 3月 stays in 2030.
      const year = Number(today.slice(0, 4)) - (month > Number(today.slice(5, 7)) ? 1 : 0)
      return periodOf('month', `${year}-${String(month).padStart(2, '0')}-01`)
    },
  ],
]

/**
 * The words in front keep plans such as 要花多少 out, and those behind keep out time and effort, as in
 * 花多少时间.
 */
const SPENT = '(?<![要会得能该])花(?:了|掉)?(?:有)?多少(?!时间|精力|心思|力气|[功工]夫|小时|分钟|天)'
const SUMS = '(?:支出|开销|花销|开支|消费|花费|收入|收支|账单|账本|账目)'
const QUESTION = new RegExp(
  [
    SPENT,
    '钱[^，。]{0,4}[花去][了到在]*哪',
    '[赚挣]了?多少',
    '花(?:得|钱)?最多|省钱|省点钱',
    '(?:上次|那[个杯次顿天笔]|[昨今前]天)[^，。]{0,10}多少钱(?!一)',
    `^(?!.*记一?下)[^\\d，。]{0,16}${SUMS}(?:是|有|一共|总共)*(?:多少钱?|情况|统计|汇总|明细|怎么样|如何|大吗|高吗)*[?？。]?$`,
    '汇总[^]*记账',
    '账[^，。]{0,4}加起来',
    `(?:^|[，,])(?:那|[今昨]天|这个?(?:[周月]|星期|礼拜))*(?:一共|总共|加起来|合计)(?:是|有)?(?:多少|几|好多)(?:块|钱|元|了|啊|呀|呢|来着)*[?？。]*$`,
    '落了?多少',
    '利润(?!率)[^，。]{0,6}$|(?:刨|除)[去掉开][^，。]{1,8}[落赚挣剩]',
    '^(?!.*[离距天]).*(?:这个?[月周]|钱|[\\d一二三四五六七八九十百千]块|手[上里])[^，。]{0,4}[剩余][^，。]{0,2}(?:多少|几)',
    '比[^，。]{0,8}花',
  ].join('|'),
)
/**
 * Such a follow-up has no question of its own, so tell and tellSums look back through the earlier
 * sentences for the one it continues.
 */
const MORE = /^那?么?(.{2,8}?)呢[?？]?$/

/** What people call a category. */
const CALLED: Partial<Record<string, string>> = {
  吃: '餐饮',
  吃饭: '餐饮',
  吃喝: '餐饮',
  买东西: '购物',
  坐车: '交通',
  出行: '交通',
  看病: '医疗',
}
const IN_WORDS = /餐饮|交通|购物|娱乐|居住|医疗|教育|通讯/
/**
 * Decides whether readQuestion looks at income or spending. 卖 counts as earning except in 外卖,
 * which is something bought.
 */
const EARNED =
  /收入(?!.*支出)|[赚挣]了?(?:多少|几|好多|啥|没)|[收进][了过到]?(?:账|来)?了?(?:多少|几|好多)|到手|工资|退休金|养老金|奖金|营业额|流水|生意|利润|外快|兼职|落了?(?:多少|几)|(?<!外)卖[^，,花]{0,10}(?:多少(?!油)|几|好多)|(?:(?<!外)卖|跑)[^，,]{0,4}了(?:多少(?!油)|几|好多)/
/** 截至今天，这个月一共花了多少 asks for the month. */
const UNTIL_NOW = /(?:截[至止]|到)(?:今天|现在|目前)(?:为止)?/g
/** All of a question but the thing that it asks for. */
const ASKING =
  /(?:多少|几多|好多|几)(?:块|元|次)?钱?|一共|总共|合计|加起来|前前后后|有没有|怎么样|来着|统计|看看|看一?下|[算查报]一?[算查下]|帮我|告诉我?|[交付缴我你咱俺的了吗呢吧啊呀是在给都花用掉去到上就还要得个每天这那月年周\s\d\p{P}钱买收进赚挣卖跑]/gu

/** 钱还剩多少呀 · 我还有多少钱能花 */
const IS_LEFT = /(?:[剩余]|还有)[^，,。花]{0,3}(?:多少|几|好多)|(?:多少|几)[^，,。]{0,3}[剩余]/

/** 这个礼拜还剩多少？我想看看够不够请女朋友吃顿好的: what stands behind tells why. */
const WHY = /(?<=(?:多少|几|好多|[?？])[^，,。?？]{0,6}[，,。?？])(?!.*(?:多少|几|除|不算|[只光])).*$/
/**
 * The words behind the question stay if they hold 多少, 几, 除, 不算, 只 or 光, because they may then
 * still narrow what is asked.
 */
const askedIn = (text: string) => text.replace(WHY, '')

/** 房租不算 · 除了进货 · 扣掉油钱, which the rest is told without anyway */
const EXCEPTED =
  /(?:^|[，,])([^，,。\d]{2,6}?)(?:就|都|先)?(?:不算|不计|别算|除外|不包括)[^，,]{0,3}|(?:除了|不算上?|不包括|不含)([^，,。\d]{2,6}?)(?:以外|之外|外|的话)?(?=$|[，,]|还|都|其他|别的|花|一共|总共)/
const TAKEN_OFF = /(?:扣|刨|除|减)[掉去开][^，,]{1,8}?(?=$|[，,。]|还|我|一共|总共|剩|[赚挣落])/
/**
 * 除了进货，这周花了多少 gives 进货 as except and leaves ，这周花了多少. If nothing is excepted, said is empty and the
 * first replace changes nothing.
 */
function withoutExcepted(text: string): { asked: string; except?: string } {
  const [said = '', before, behind] = EXCEPTED.exec(text) ?? []
  return { asked: text.replace(said, '').replace(TAKEN_OFF, ''), except: before ?? behind }
}

/** 这周进了几次货 */
const STOCK = /进(?:了|过)?(?:[几多][次批回])?货/

/** Days and things that a question names: 奶茶这周一共喝掉多少钱 */
function readQuestion(
  text: string,
  { world, userId, today }: Hearing,
): Partial<Span & { name: string; about: string; isIncome: boolean; isLeft: boolean }> {
  // Exceptions are cut out before anything else is read, or the thing to leave out could be taken
  // for the thing asked about.
  const { asked, except } = withoutExcepted(askedIn(text.replace(UNTIL_NOW, '')))
  const [pattern, spanOf] = PERIODS.find(([words]) => words.test(asked)) ?? []
  const [name = '', month] = pattern?.exec(asked) ?? []
  const [kind] = IN_WORDS.exec(asked) ?? []
  // 这礼拜进货进了多少钱
  const isIncome = EARNED.test(asked) && !/花/.test(asked) && !STOCK.test(asked)
  // Only bills of the kind asked for are searched, so a question about earnings can't be matched
  // to something bought.
  const bills = billsOf(world)
    .all(userId)
    .filter(({ type }) => (type === 'income') === isIncome)
  // Without the name of the days and the words of asking, what remains is the thing: 奶茶这周花了多少
  // comes down to 奶茶.
  const thing = asked.replace(name, '').replace(ASKING, '')
  // 买菜, or else 菜
  const one = [
    STOCK.test(asked) ? '进货' : '',
    thing,
    thing.replace(/[赚挣收]/g, ''),
    thing.replace(/[钱买收进赚挣卖跑]/g, ''),
  ].find((each) => each && bills.some((bill) => isAbout(bill, each)))
  const bill = likeliest(bills, ({ description }) => description ?? '', asked)
  const named = Object.keys(CALLED).find((word) => asked.includes(word))
  // The surest sign comes first: a category said outright, 油钱, a thing that some bill is about,
  // then the most similar description if shared is above 1. The guess at a category comes last and
  // only for spending.
  const about =
    kind ??
    (/油[钱费]/.test(asked) ? '油钱' : undefined) ??
    one ??
    ((bill && bill.shared > 1 ? bill.one.description : undefined) ||
      (isIncome ? undefined : (CALLED[named ?? ''] ?? categoryOf(asked))))
  // Keys without a value are left out rather than set to undefined, because tellSums lays several
  // results over each other and an undefined would wipe out what an earlier question had set.
  return {
    ...(spanOf && { name: name.replace('本月', '这个月').replace('本', '这'), ...spanOf(today, Number(month)) }),
    ...(about && { about }),
    ...(except && { except }),
    ...(isIncome && { isIncome }),
    ...(!about && !isIncome && IS_LEFT.test(asked) && { isLeft: true }),
  }
}

/** "上个月呢" asks the same of other days. */
export function tellSums(hearing: Hearing): Reply {
  // Money owed goes to recall, a comparison of days gets one telling for each span, and the rest
  // becomes a single telling, put together from this sentence and the ones it follows up.
  const { text, words, today, earlier } = hearing
  // 花呗这个月要还多少: the books don't know.
  if (/[要该]还|[欠借]|没[收要还]/.test(text)) return does(recall, { question: words.slice(0, 100) })
  // 这个月比上个月多花了多少
  const compared = PERIODS.filter(([words]) => /比|哪个/.test(text) && words.test(text))
  // 这个月比上个月多花了多少 names two spans, so tellSpending is called twice, in the order of PERIODS: 上个月
  // and then 这个月.
  if (compared.length > 1)
    return {
      deeds: compared.map(([words, spanOf]) => ({
        tool: tellSpending,
        input: { name: words.exec(text)![0], ...spanOf(today, 0) },
      })),
    }
  const asked = [text, ...earlier]
  // If all sentences are follow-ups, findIndex gives -1 and the newest one is used alone.
  const first = Math.max(
    asked.findIndex((words) => !MORE.test(words)),
    0,
  )
  // Turned round so that the full question comes first and each later one overrides it. 上个月呢 after
  // 奶茶这周花了多少 replaces the days and, naming no other thing, keeps 奶茶. The running month underneath
  // serves when no days were named.
  const questions = asked.slice(0, first + 1).reverse()
  const thisMonth = { name: '这个月', ...periodOf('month', today) }
  const input = Object.assign(thisMonth, ...questions.map((words) => readQuestion(words, hearing)))
  // 停车费一个月多少 was told, and never booked.
  const { world, userId } = hearing
  const isBooked = billsOf(world)
    .all(userId)
    .some((bill) => isAbout(bill, input.about ?? ''))
  // A thing without any bill that was told in passing is looked up in memory, as a sum from the
  // books would miss it. The question is cut to 100 characters.
  return input.about && !isBooked && isTold(world, userId, words)
    ? does(recall, { question: words.slice(0, 100) })
    : does(tellSpending, input)
}

function tell(hearing: Hearing): Reply | undefined {
  const { text, earlier } = hearing
  const asked = [text, ...earlier].find((words) => !MORE.test(words)) ?? ''
  // 昨天呢, after 今天还没有记账
  const goesOn = /没有记账|花了 [\d.]+ 元/.test(hearing.question)
  // A follow-up is taken either because the last answer spoke of sums or because the sentence it
  // continues was a question of money. Days to come are declined.
  return (goesOn || QUESTION.test(asked)) && !/明天|后天|下个?[周月]/.test(text) ? tellSums(hearing) : undefined
}

/** 工资发了8500，还了花呗2100，我看看还剩多少 */
const ASKS_REST = /^(?:我|再|你|帮我|看看|看一?下|算算|算一?下)*还[剩有]多少钱?[了呢啊]?[。?？]*$/

/** 奶茶13，哦还有打印2块，我这周花了多少了 */
function bookAndTell(hearing: Hearing): Reply | undefined {
  // The split is made behind each mark, so the clauses keep their marks and can be joined again
  // unchanged.
  const clauses = hearing.text.split(/(?<=[，,。！!；;])/)
  const at = clauses.findIndex(
    (clause) => !/不知道|不晓得/.test(clause) && (QUESTION.test(clause) || ASKS_REST.test(clause)),
  )
  // Covers both -1, where no clause asks, and 0, where nothing was told before the question.
  if (at < 1) return undefined
  const told = clauses.slice(0, at).join('').replace(EDGES, '')
  const isBill = /\d|[一二两三四五六七八九十百千]/.test(told) && !isStory(told) && !isOfOthers(told)
  const booked = isBill ? book(hearing, withoutAsking(told).words, isOfMoney(told)) : undefined
  // If book declined, or answered with a question of its own, the whole sentence is declined and
  // nothing is told either.
  if (!booked?.deeds) return undefined
  const text = clauses.slice(at).join('')
  // A question without days gets 今天 in front, or tellSums would fall back to the month: 奶茶13，花了多少
  // asks for today. What is left over is asked as it stands.
  const { deeds = [] } = tellSums({
    ...hearing,
    text: /[剩余]/.test(text) || PERIODS.some(([named]) => named.test(text)) ? text : `今天${text}`,
  })
  // The bills come before the telling, as the sum asked for should include them.
  return { deeds: [...booked.deeds, ...deeds] }
}

/** 把今天记的账列给我看看 · 昨天记了哪些账 */
const LIST =
  /^(?!.*(?:怎么|如何|在哪|删|改|[日随笔]记))(?=.*(?:列|看|查|念|翻|显示|报一?下|哪[些几]|什么|啥|几笔|明细|呢))[^\d，。]{0,16}(?:账(?![户号])|几笔|[记花]了?些?(?:哪些|什么|啥)钱?|买了些?(?:哪些|什么|啥))[^\d，。]{0,12}[?？。!！]*$/

/** 刚才那笔账记上了没有 */
const IS_KEPT = /^(?:[^，。]{0,8}[账笔钱费][^，。]{0,4}记|[^，。]{0,6}记账)[上好下]?了?(?:吗|没有?)[?？。]*$/

function list(hearing: Hearing): Reply | undefined {
  const { text, today } = hearing
  // The month is the ground and days found in the text replace it. The thing asked about is not
  // handed on, so the list holds the whole span.
  const { name = '这个月', startDate, endDate } = { ...periodOf('month', today), ...readQuestion(text, hearing) }
  return does(listBills, { name, startDate, endDate })
}

const HOW_FAR = /(?:[离距]|到)([^，,。]{0,12}?)(?:还[差有剩要]|差)[^，,。]{0,3}(?:多少|几|好多)/

/** 又进了三百六，离九千还差多少: the goal is a sum of money, and all that came in since counts. */
function tellHowFar(hearing: Hearing, [asked = '', named = '']: readonly string[]): Reply | undefined {
  const { world, userId, text, clock, today } = hearing
  // A goal without a sum in its title gets 0, which neither test of the next filter lets through.
  const goals = activeGoals(listGoals(world, userId)).flatMap((goal) => ({ goal, target: sumIn(goal.title) ?? 0 }))
  const wanted = sumIn(named)
  // A sum that was named must equal the target. Without one, targets under LEAST_GOAL are passed
  // over.
  const [only, ...others] = goals.filter(({ target }) => (wanted ? target === wanted : target >= LEAST_GOAL))
  // With no goal or more than one left it is unclear which is meant, so nothing is told or booked.
  if (!only || others.length) return undefined
  const { title, createdDate } = only.goal
  const bills = readToldBills(text.replace(asked, '').replace(EDGES, ''), clock, true)
  const isSaved = /存|攒/.test(title)
  // Of a goal of this month all of it counts.
  const since = /月/.test(title) || !createdDate ? `${today.slice(0, 7)}-01` : createdDate.slice(0, 10)
  // For a goal of saving, savedFor gives what is there; for others, income booked since the start
  // date is added up.
  const before = isSaved
    ? [savedFor(only.goal)]
    : billsOf(world)
        .all(userId)
        .flatMap(({ type, date, amount }) => (type === 'income' && date >= since ? amount : []))
  const told = bills.map(({ amount }) => amount)
  // What was told just now isn't booked yet and is added by hand: with 2000 booked before, 又进了三百六
  // leaves 9000 - 2360 = 6640.
  const left = only.target - [...before, ...told].reduce((sum, each) => sum + each, 0)
  // Rounding to two places removes the noise of adding fractions, and Number drops the zeros that
  // toFixed leaves at the end.
  const far = left > 0 ? `离 ${only.target} 元还差 ${Number(left.toFixed(2))} 元。` : `${only.target} 元已经够了！`
  if (!bills.length) return says(far)
  // Money put by is noted on the goal and not booked as a bill. Otherwise the bills are booked as
  // income, whatever type was read.
  const deeds = isSaved
    ? does(noteProgress, { id: only.goal.id, progress: text.replace(asked, '').replace(EDGES, '') }).deeds
    : bills.map((input) => ({ tool: createBill, input: { ...input, type: 'income' as const } }))
  return { deeds, said: `\n\n${far}` }
}
const LEAST_GOAL = 100

/** 诊所的账和我自己的能分开看吗 */
const APART =
  /^(?!.*[aA]{2})(?=.*(?:[账钱笔花]|报销|支出))(?=.*(?:[能可会]|怎么|想|要)).*(?:分开|分别|单独)(?:(?:来|着)?[记看算列管放统](?!两笔)|[吗么不没]?[?？]*$)|[两几多][个本]账(?!号)[本户簿]?|[建开加][一两几]*个?(?:新的?)?账本/
const ONE_BOOK = '账本只有一本。记的时候带上名字，比如「店里进货 320」，以后问「店里花了多少」，就能单独看。'

/** 尾款到了 */
const CAME_IN =
  /^[^，,。\d]{0,8}(?:工[资钱]|薪水|[尾货]款|定金|退休金|养老金|稿费|奖金|年终奖|租金|补贴|绩效|提成)[^，,。\d]{0,4}(?:到[了账]|发了|下来了|结了|收到了)[^，,。]{0,2}$/
const ASK_INCOME = '到了多少？说个数，我就记上。'

/**
 * The pattern of readBills takes nearly anything with a numeral or 记, so the narrower wishes and
 * the questions stand before it.
 */
export const moneyWishes: readonly Wish[] = [
  {
    heard: CAME_IN,
    // Money that hasn't come, is asked about or belongs to someone else gets no question for its
    // sum.
    lead: ({ text }) => (/没|[?？吗]|[他她]|什么|多少/.test(text) ? undefined : says(ASK_INCOME)),
  },
  {
    after: ASK_INCOME,
    // The answer is often just a number, so the sentence before it supplies the thing: 工资到了 and
    // 8500 are read together.
    lead: (hearing, [words = '']) => book(hearing, `${withoutAsking(hearing.earlier[0] ?? '').words} ${words}`, true),
  },
  { heard: APART, lead: () => says(ONE_BOOK) },
  { heard: HOW_FAR, lead: tellHowFar },
  {
    heard: /(?:怎么|如何|能|会|可以)[^，。\d]{0,6}记账/,
    lead: () =>
      says('花了什么、多少钱，说一句就行，我来记。想知道花了多少，也可以问我。', ['午饭 26', '这个月花了多少']),
  },
  {
    heard:
      /^(?!.*(?:客户|[他她姐哥总]|来着)).*(?:(?:[设定有月周年]|我的)[^，。]{0,4}预算|预算[^，。]{0,6}(?:[多剩吗呢\d]|怎么))|^(?!.*(?:目标|习惯))[^，。]{0,8}控制在\s*\d+[^，。]{0,4}(?:以内|之内|以下)|还能花多少|超支/,
    lead: (hearing) => ({
      ...does(tellSpending, { name: '这个月', ...periodOf('month', hearing.today) }),
      said: '\n\n预算我还不会设，花了多少随时可以问我。',
    }),
  },
  { heard: LIST, lead: list },
  {
    heard: IS_KEPT,
    // Without days in the question today's bills are listed, since readQuestion would otherwise
    // leave list with the whole month.
    lead: (hearing) =>
      list(PERIODS.some(([words]) => words.test(hearing.text)) ? hearing : { ...hearing, text: '今天' }),
  },
  { heard: /[\d一二两三四五六七八九十百千][^]*多少/, lead: bookAndTell },
  { heard: QUESTION, lead: tell },
  {
    // 外卖这周点了几次: of drinking water the books know nothing.
    heard: /(?:[点买叫打喝吃]了?|用了)(?:几|多少)[次杯顿回单]/,
    // Answers only if some bill is about the thing; an empty about counts as unknown.
    lead: (hearing) => {
      const { about = '' } = readQuestion(hearing.text, hearing)
      const isKnown = billsOf(hearing.world)
        .all(hearing.userId)
        .some((bill) => about && isAbout(bill, about))
      return isKnown ? tellSums(hearing) : undefined
    },
  },
  { heard: MORE, lead: tell },
  { heard: /\d|[一二两三四五六七八九十百千万]|记/, lead: readBills },
  {
    after: ASK_BILL,
    // An answer to ASK_BILL counts as a request, and one that names a thing without a sum leads on
    // to ASK_SUM.
    lead: (hearing, [words = '']) => book(hearing, words, true) ?? (categoryOf(words) ? says(ASK_SUM) : undefined),
  },
  {
    after: ASK_SUM,
    lead: (hearing, [words = '']) => book(hearing, `${withoutAsking(hearing.earlier[0] ?? '').words} ${words}`, true),
  },
]
