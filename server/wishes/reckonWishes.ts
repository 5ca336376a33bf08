/** 离3月20号还有几天 · 还有几天考试 · 帮我算下 38+76+32 */
import { findAnswer, findKept, type Kept } from '../memory/findKept.ts'
import { inDigits, numbersInDigits, withProducts } from '../plugins/finance/readAmounts.ts'
import { listGoals } from '../resources/goals.ts'
import { quoted } from '../steward/wording.ts'
import { activeGoals } from '../tools/goalTools.ts'
import { dayName } from '../tools/nameOfDay.ts'
import { daysBetween, type UserClock } from '../userClock.ts'
import { likeliest } from './likeliest.ts'
import { namedDay } from './namedDay.ts'
import { readNumber } from './readNumber.ts'
import { readWhen } from './readWhen.ts'
import { says, type Hearing, type Reply, type Wish } from './Wish.ts'

const DAYS = '(?:几|多少)个?(?:天|日子|周|星期|礼拜|月)|多久|多长时间'
/** 离考试还有几天 · 还有多久放假, but not how long a timer still runs */
const COUNT = new RegExp(
  `(?:还有|还剩|还要|还得|再过|还差|剩|差)(?:${DAYS})|(?<=[离距][^]{1,24})(?:有|是)?(?:${DAYS})|倒计时(?![\\d一二三四五六七八九十百]+天)`,
)
const NO_COUNT = /年假|下[班课]|放学|吃饭|到家|番茄|专注|(?<!倒)计时|结束|停|做完|分钟|小时/

/** "明天考试" was told on its own day; a birthday comes again. */
function dayIn({ kind, text, day }: Kept, clock: UserClock): string | undefined {
  if (kind === 'todo') return day
  // Relative words count from the day of keeping: 明天考试 kept on the 1st means the 2nd, even when
  // asked on the 20th.
  const then = /生日|纪念日/.test(text) ? clock : { ...clock, day: () => day, time: () => '00:00' }
  return namedDay(text, then.day()) ?? readWhen(text, then).day
}

const ASK_DAY = '我不知道那是哪一天。告诉我几月几号，我来算。'

function countDays({ text, clock, today, world, userId }: Hearing): Reply | undefined {
  if (NO_COUNT.test(text)) return undefined
  // A comma takes the place of the count, so the words on either side do not run together: 离考试还有几天
  // becomes 离考试，.
  const asked = text.replace(COUNT, '，')
  const day = namedDay(asked, today) ?? readWhen(asked, clock).day
  if (day) {
    const days = daysBetween(today, day)
    const name = dayName(today, day)
    // Yesterday, today and tomorrow are told by name, without a count.
    if (Math.abs(days) < 2) return says(`就是${name}。`)
    return says(days > 0 ? `离${name}还有 ${days} 天。` : `${name}已经过去 ${-days} 天了。`)
  }
  // What is left names the event for the searches below: 离考研， becomes 考研.
  const about = asked.replace(/[离距]|[^\p{L}\p{N}]|帮我|算一?[算下]/gu, '')
  // The first entry found that yields a day is the answer; those without one are passed over.
  // Goals are asked after that.
  for (const kept of findKept(world, userId, about).found) {
    const keptDay = dayIn(kept, clock)
    if (!keptDay) continue
    const days = daysBetween(today, keptDay)
    return says(
      `${quoted(kept.text)}，${dayName(today, keptDay)}，${days < 0 ? `过去 ${-days} 天了` : `还有 ${days} 天`}。`,
    )
  }
  // 离考研还有几天
  const goal = likeliest(activeGoals(listGoals(world, userId)), ({ title }) => title, about)?.one
  const end = goal?.targetDate?.slice(0, 10)
  if (end) return says(`${quoted(goal!.title)}定在${dayName(today, end)}，还有 ${daysBetween(today, end)} 天。`)
  // With an event named but no day known, this asks for the day, and the ASK_DAY wish below takes
  // the answer. With no event there is nothing to ask about.
  return about ? says(ASK_DAY) : undefined
}

/**
 * Applied in this order. Spaces go first, so that 38 + 76 becomes one unbroken run that SUM can
 * match.
 */
const SIGNS: readonly [RegExp, string][] = [
  [/\s/g, ''],
  [/[×x乘]以?/gi, '*'],
  [/÷|除以/g, '/'],
  [/加上?|＋/g, '+'],
  [/减去?|－/g, '-'],
]
/** 38+76*2, but neither a date nor a telephone number */
const SUM = /(?<![\d.:年月])\d+(?:\.\d+)?(?:[+*/-]\d+(?:\.\d+)?){1,20}(?![\d.:年月日])/

/** 1280减去365再除以3: one after the other */
function inTurn(sum: string): number {
  // The first number has no sign and starts the total; each later step is a sign with its number.
  // 1280-365/3 gives 915, then 305, where the usual precedence would give 1158.33.
  const [first = '', ...steps] = sum.match(/[+*/-]?\d+(?:\.\d+)?/g) ?? []
  return steps.reduce((total, step) => {
    const number = Number(step.slice(1))
    if (step.startsWith('+')) return total + number
    if (step.startsWith('-')) return total - number
    return step.startsWith('*') ? total * number : total / number
  }, Number(first))
}

function addUp(text: string): Reply | undefined {
  const withSigns = (said: string) => SIGNS.reduce((words, [sign, plain]) => words.replace(sign, plain), said)
  // 再 or 然后 before an operation means that it applies to the result so far, so such words go to
  // inTurn and not to the precedence below.
  const [steps] = /(?:再|然后)[加减乘除]/.test(text)
    ? (SUM.exec(withSigns(text.replace(/再|然后|[，,]/g, ''))) ?? [])
    : []
  if (steps && Number.isFinite(inTurn(steps))) return says(`最后是 ${Number(inTurn(steps).toFixed(2))}。`)
  // 午饭26加打车32: the sums alone count.
  const bare = text.replace(/[^\d.+*/×÷加减乘除-]/g, '')
  // The words as they stand come first. If they hold no sum, all but digits and signs is dropped:
  // 午饭26加打车32 becomes 26加32, then 26+32.
  const [sum] = SUM.exec(withSigns(text)) ?? SUM.exec(withSigns(bare)) ?? []
  if (!sum) return undefined
  // Works from left to right within one term. A first factor without a sign multiplies the
  // starting 1, and a leading minus is left to the sum below.
  const product = (factors: string) =>
    Array.from(factors.matchAll(/([*/]?)([\d.]+)/g)).reduce(
      (total, [, sign, number]) => (sign === '/' ? total / Number(number) : total * Number(number)),
      1,
    )
  // Splitting at plus and minus gives products their precedence: 38+76*2 becomes 38 and +76*2, so
  // 190 in all.
  const terms = sum.match(/[+-]?[^+-]+/g) ?? []
  const total = terms.reduce((all, term) => all + (term.startsWith('-') ? -1 : 1) * product(term), 0)
  // Dividing by 0 ends in Infinity or NaN, which both fail this check. Results below 1 keep four
  // decimals, so 1/8 shows as 0.125 and not as 0.13.
  return Number.isFinite(total)
    ? says(`${sum} = ${Number(total.toFixed(Math.abs(total) < 1 ? 4 : 2))}`)
    : says('除数是 0，算不出来。')
}

const PAST_YEAR: Partial<Record<string, number>> = { 今: 0, 去: 1, 前: 2, 大前: 3 }
const SINCE =
  /(?:(\d{4})|(大?前|[去今]))年(?:的)?(?:(\d{1,2}|[一二三四五六七八九十]{1,2})月(?:份)?(?:(\d{1,2}|[一二三四五六七八九十]{1,3})[号日]?)?)?/

/** 我们结婚几年了: from the day that was told. */
function countSince({ text, today, world, userId }: Hearing): Reply | undefined {
  const { found, isSure } = findAnswer(world, userId, text)
  // Counts from a memory or a note, and just when the search is sure of it.
  const [kept] = isSure ? found.filter(({ kind }) => /memory|note/.test(kind)) : []
  const [, year, which = '今', month = '', date = ''] = (kept && SINCE.exec(kept.text)) || []
  if (!kept || !month) return undefined
  // 去年 is relative to the year in which the entry was kept, not to the present one.
  const first = Number(year ?? Number(kept.day.slice(0, 4)) - PAST_YEAR[which]!)
  // A missing date counts as the 1st. Padding gives the two-digit parts that a written day needs.
  const day = [first, readNumber(month), date ? readNumber(date) : 1]
    .map((part) => String(part).padStart(2, '0'))
    .join('-')
  const days = daysBetween(day, today)
  // Put this way round, the test also turns away NaN, which days <= 0 would let pass.
  if (!(days > 0)) return undefined
  const months = Math.floor(days / 30.44)
  // 45 days add nothing, 400 days add 13 个月, and 800 days, being 26 months, add 2 年多.
  const long = months < 2 ? '' : months < 24 ? `，差不多 ${months} 个月` : `，${Math.floor(days / 365.25)} 年多`
  return says(`${quoted(kept.text)}，到今天 ${days} 天了${long}。`)
}

export const reckonWishes: readonly Wish[] = [
  { heard: /(?:多久|多长时间|多少[天年]|几[年天]|几个月)了[呀啊呢]*[?？]*$/, lead: countSince },
  { heard: COUNT, lead: countDays },
  {
    after: ASK_DAY,
    // The answer to ASK_DAY is counted as a question of its own, provided that it names a day.
    lead: (hearing) => (readWhen(hearing.text, hearing.clock).day ? countDays(hearing) : undefined),
  },
  {
    // 帮我算算，一斤茶叶三百八，卖了六斤半，多少钱
    heard: /(?:算|多少钱?|总共|一共).*(?:算|多少钱?|总共|一共)/,
    lead({ text }) {
      // Drops up to four characters of a ware's name between unit and price, so 一斤茶叶380 becomes
      // 一斤380 before products are looked for.
      const plain = numbersInDigits(inDigits(text)).replace(/([一每][斤个只件天])[^，,。\d]{1,4}(?=\d)/g, '$1')
      const told = withProducts(plain.replace(/一共|总共/g, ''))
      const [, total] = /(?<![\d.])(\d+(?:\.\d+)?)元/.exec(told) ?? []
      // Taking out 一共 already makes told differ from plain. The last check therefore matters: an
      // amount that the user named is not handed back as the total.
      return /算/.test(text) && /多少|[?？]/.test(text) && told !== plain && total && !plain.includes(`${total}元`)
        ? says(`一共 ${total} 元。`)
        : undefined
    },
  },
  {
    heard: /\d.*(?:等于|是多少|得多少|=)|算一?[算下]|^[\d.]+(?:\s*(?:[+*/×÷-]|[加减]去?上?|[乘除]以?)\s*[\d.]+)+$/,
    lead: ({ words }) => addUp(words),
  },
]
