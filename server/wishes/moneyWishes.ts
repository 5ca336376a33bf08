/** 午饭 26 · 记一笔：理发 50 · 这个月花了多少 · 上个月呢 */
import { periodOf, type Span } from '../plugins/finance/statistics.ts'
import { categoryOf, NOT_PAID, readToldBills } from '../plugins/finance/toldBill.ts'
import { createBill, tellSpending } from '../tools/moneyTools.ts'
import { dayAfter } from '../userClock.ts'
import { EDGES, POLITE } from './phrases.ts'
import { readWhen } from './readWhen.ts'
import { asks, does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

const ASK_BILL = '花了多少，花在哪儿？说一句「午饭 26」就行。'
const ASK_SUM = '花了多少？'

/** The form of an idea, as it was filled in: 金额：26 · 用途：午饭 · 日期：昨天 */
const FORM = /^[^]*金额[：:](.*)\n+用途[：:](.*)(?:\n+日期[：:](.*))?[^]*$/
const BOOK = '[记加](?:一?[笔个条]|一下|下|上)?(?:账|支出|花销|开销)?(?:一下|吧)?'
const BOOK_FIRST = new RegExp(`^${POLITE}${BOOK}[：:，,。!！\\s]*`)
const BOOK_LAST = new RegExp(`[，,。\\s](?:${POLITE}${BOOK}|[记加]到账[单本]里?)[。!！\\s]*$`)
const IS_BILL =
  /[记加]一?笔(?!记)|记个?账|记一?下账|记一?[条个](?:支出|收入|花销|开销)|金额[：:]|^(?:支出|收入|花销|消费)[：:\s]*\d/

const withoutAsking = (text: string) =>
  text.replace(FORM, '$3 $2 $1').replace(BOOK_FIRST, '').replace(BOOK_LAST, '').trim()

function book({ clock }: Hearing, words: string, isAsked: boolean): Reply | undefined {
  const bills = readToldBills(words, clock, isAsked)
  return bills.length ? { deeds: bills.map((input) => ({ tool: createBill, input })) } : undefined
}

function readBills(hearing: Hearing): Reply | undefined {
  const { text, clock } = hearing
  const words = withoutAsking(text)
  if (!IS_BILL.test(text)) return book(hearing, words, false)
  // 帮我记一笔，明天三点开会
  if (readWhen(words, clock).time || /明天|后天|下个?[周月]/.test(words)) return undefined
  if (!words.replace(/今天/, '').replace(EDGES, '')) return says(ASK_BILL)
  return book(hearing, words, true) ?? (categoryOf(words) ? says(ASK_SUM) : undefined)
}

const PERIODS: readonly [RegExp, (today: string, month: number) => Span][] = [
  [/今[天日]/, (today) => periodOf('day', today)],
  [/昨[天日晚]/, (today) => periodOf('day', dayAfter(today, -1))],
  [/前天/, (today) => periodOf('day', dayAfter(today, -2))],
  [/上个?(?:周|星期|礼拜)/, (today) => periodOf('week', dayAfter(today, -7))],
  [/[这本]个?(?:周|星期|礼拜)/, (today) => periodOf('week', today)],
  [/上个?月/, (today) => periodOf('month', dayAfter(`${today.slice(0, 7)}-01`, -1))],
  [/[这本]个?月/, (today) => periodOf('month', today)],
  [/去年/, (today) => periodOf('year', `${Number(today.slice(0, 4)) - 1}-01-01`)],
  [/今年/, (today) => periodOf('year', today)],
  [
    /(\d{1,2})月份?/,
    (today, month) => {
      const year = Number(today.slice(0, 4)) - (month > Number(today.slice(5, 7)) ? 1 : 0)
      return periodOf('month', `${year}-${String(month).padStart(2, '0')}-01`)
    },
  ],
]

const SPENT = '(?<![要会得能该])花(?:了|掉)?(?:有)?多少(?!时间|精力|心思|力气|[功工]夫|小时|分钟|天)'
const SUMS = '(?:支出|开销|花销|开支|消费|花费|收入|收支|账单|账本|账目)'
const QUESTION = new RegExp(
  [
    SPENT,
    '钱[^，。]{0,4}[花去][了到在]*哪',
    '[赚挣]了?多少',
    `^[^\\d，。]{0,16}${SUMS}(?:是|有|一共|总共)*(?:多少钱?|情况|统计|汇总|明细|怎么样|如何|大吗|高吗)*[?？。]?$`,
    '汇总[^]*记账',
  ].join('|'),
)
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
  赚: '收入',
  挣: '收入',
}
const TOPIC = new RegExp(
  `^${POLITE}(?:看看|看一下|查一?下?|算一?下?|在|买)*(.{0,8}?)(?:一共|总共|都)*(?:${SPENT}|呢[?？]?$)`,
)

const IN_WORDS = /餐饮|交通|购物|娱乐|居住|医疗|教育|通讯|收入(?!.*支出)|[赚挣](?=了?多少)/

/** Days and things that a question names. */
function readQuestion(text: string, today: string): Partial<Span & { name: string; about: string }> {
  const [pattern, spanOf] = PERIODS.find(([words]) => words.test(text)) ?? []
  const [name = '', month] = pattern?.exec(text) ?? []
  const [topic] = IN_WORDS.exec(text) ?? [TOPIC.exec(text.replace(name, ''))?.[1]?.replace(EDGES, '')]
  return {
    ...(spanOf && { name: name.replace('本月', '这个月').replace('本', '这'), ...spanOf(today, Number(month)) }),
    ...(topic && { about: CALLED[topic] ?? topic }),
  }
}

/** "上个月呢" asks the same of other days. */
function tell({ text, today, earlier }: Hearing): Reply | undefined {
  const asked = [text, ...earlier]
  const first = asked.findIndex((words) => !MORE.test(words))
  if (!QUESTION.test(asked[first] ?? '') || /明天|后天|下个?[周月]/.test(text)) return undefined
  const questions = asked.slice(0, first + 1).reverse()
  const thisMonth = { name: '这个月', ...periodOf('month', today) }
  return does(tellSpending, Object.assign(thisMonth, ...questions.map((words) => readQuestion(words, today))))
}

export const moneyWishes: readonly Wish[] = [
  {
    heard: /(?:怎么|如何|能|会|可以)[^，。\d]{0,6}记账/,
    lead: () =>
      says('花了什么、多少钱，说一句就行，我来记。想知道花了多少，也可以问我。', ['午饭 26', '这个月花了多少']),
  },
  { heard: QUESTION, lead: tell },
  { heard: MORE, lead: tell },
  { heard: /\d|[一二两三四五六七八九十百千万]|记/, lead: readBills },
  {
    // 裤子 199 元
    isOffer: true,
    heard: /^(?!.*(?:有|剩|余额|存))[^，,。\d]{2,16}\d{1,6}(?:\.\d{1,2})?\s*(?:元|块钱?)[。!！]?$/,
    lead: ({ text }) => (NOT_PAID.test(text) ? undefined : asks('这笔要记账吗？', [`记一笔：${text}`, '不用了'])),
  },
  {
    after: ASK_BILL,
    lead: (hearing, [words = '']) => book(hearing, words, true) ?? (categoryOf(words) ? says(ASK_SUM) : undefined),
  },
  {
    after: ASK_SUM,
    lead: (hearing, [words = '']) => book(hearing, `${withoutAsking(hearing.earlier[0] ?? '')} ${words}`, true),
  },
]
