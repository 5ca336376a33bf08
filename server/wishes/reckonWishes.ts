/** 离3月20号还有几天 · 还有几天考试 · 帮我算下 38+76+32 */
import { findKept, type Kept } from '../memory/findKept.ts'
import { listGoals } from '../resources/goals.ts'
import { quoted } from '../steward/wording.ts'
import { activeGoals } from '../tools/goalTools.ts'
import { dayName } from '../tools/nameOfDay.ts'
import { dayAfter, daysBetween, type UserClock } from '../userClock.ts'
import { likeliest } from './likeliest.ts'
import { readNumber, readWhen } from './readWhen.ts'
import { says, type Hearing, type Reply, type Wish } from './Wish.ts'

const DAYS = '(?:几|多少)个?(?:天|日子|周|星期|礼拜|月)|多久|多长时间'
/** 离考试还有几天 · 还有多久放假, but not how long a timer still runs */
const COUNT = new RegExp(
  `(?:还有|还剩|还要|还得|再过|还差|剩|差)(?:${DAYS})|(?<=[离距][^]{1,24})(?:有|是)?(?:${DAYS})|倒计时`,
)
const NO_COUNT = /年假|下[班课]|放学|吃饭|到家|番茄|专注|(?<!倒)计时|结束|停|做完|分钟|小时/

/** Days that go by a name, in the calendar of the sun or (with a stroke) of the moon. */
const FEASTS: readonly [RegExp, string][] = [
  [/元旦/, '01-01'],
  [/情人节/, '02-14'],
  [/妇女节/, '03-08'],
  [/清明/, '04-05'],
  [/双十一/, '11-11'],
  [/五一|劳动节/, '05-01'],
  [/六一|儿童节/, '06-01'],
  [/高考/, '06-07'],
  [/今年，?$/, '12-31'],
  [/国庆|十一(?!月)/, '10-01'],
  [/圣诞/, '12-25'],
  [/寒假/, '01-20'],
  [/暑假/, '07-01'],
  [/开学/, '09-01'],
  [/过年|春节|新年|大年初一/, '1/1'],
  [/元宵/, '1/15'],
  [/端午/, '5/5'],
  [/七夕/, '7/7'],
  [/中秋/, '8/15'],
  [/重阳/, '9/9'],
]
/** In some of these years the calendar of Intl begins the first month a day off. */
const SPRING_FESTIVALS = (
  '2027-02-06 2028-01-26 2029-02-13 2030-02-03 2031-01-23 2032-02-11 2033-01-31 ' +
  '2034-02-19 2035-02-08 2036-01-28 2037-02-15 2038-02-04 2039-01-24 2040-02-12'
).split(' ')
const MOON = new Intl.DateTimeFormat('en-u-ca-chinese', { timeZone: 'UTC', month: 'numeric', day: 'numeric' })

const MOON_DATE =
  /(?:(?:农历|阴历|旧历)的?|(?=[正腊]月))([正冬腊\d一二三四五六七八九十]{1,2})月初?([\d一二三四五六七八九十廿]{1,3})/

/** The next day that goes by such a name, or by a date of the moon. */
export function namedDay(text: string, today: string): string | undefined {
  const [, month, date = ''] = MOON_DATE.exec(text) ?? []
  const named = month
    ? `${{ 正: 1, 冬: 11, 腊: 12 }[month] ?? readNumber(month)}/${readNumber(date.replace('廿', '二十'))}`
    : FEASTS.find(([name]) => name.test(text))?.[1]
  if (named?.startsWith('1/'))
    return SPRING_FESTIVALS.map((first) => dayAfter(first, Number(named.slice(2)) - 1)).find((day) => day >= today)
  const isIt = (day: string) => (named?.includes('/') ? MOON.format(new Date(day)) : day.slice(5)) === named
  return named && Array.from({ length: 385 }, (_, ahead) => dayAfter(today, ahead)).find(isIt)
}

/** "明天考试" was told on its own day; a birthday comes again. */
function dayIn({ kind, text, day }: Kept, clock: UserClock): string | undefined {
  if (kind === 'todo') return day
  const then = /生日|纪念日/.test(text) ? clock : { ...clock, day: () => day, time: () => '00:00' }
  return namedDay(text, then.day()) ?? readWhen(text, then).day
}

const ASK_DAY = '我不知道那是哪一天。告诉我几月几号，我来算。'

function countDays({ text, clock, today, world, userId }: Hearing): Reply | undefined {
  if (NO_COUNT.test(text)) return undefined
  const asked = text.replace(COUNT, '，')
  const day = namedDay(asked, today) ?? readWhen(asked, clock).day
  if (day) {
    const days = daysBetween(today, day)
    const name = dayName(today, day)
    if (Math.abs(days) < 2) return says(`就是${name}。`)
    return says(days > 0 ? `离${name}还有 ${days} 天。` : `${name}已经过去 ${-days} 天了。`)
  }
  const about = asked.replace(/[离距]|[^\p{L}\p{N}]|帮我|算一?[算下]/gu, '')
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
  return about ? says(ASK_DAY) : undefined
}

const SIGNS: readonly [RegExp, string][] = [
  [/\s/g, ''],
  [/[×x乘]以?/gi, '*'],
  [/÷|除以/g, '/'],
  [/加上?|＋/g, '+'],
  [/减去?|－/g, '-'],
]
/** 38+76*2, but neither a date nor a telephone number */
const SUM = /(?<![\d.:年月])\d+(?:\.\d+)?(?:[+*/-]\d+(?:\.\d+)?){1,20}(?![\d.:年月日])/

function addUp(text: string): Reply | undefined {
  const withSigns = (said: string) => SIGNS.reduce((words, [sign, plain]) => words.replace(sign, plain), said)
  // 午饭26加打车32: the sums alone count.
  const bare = text.replace(/[^\d.+*/×÷加减乘除-]/g, '')
  const [sum] = SUM.exec(withSigns(text)) ?? SUM.exec(withSigns(bare)) ?? []
  if (!sum) return undefined
  const product = (factors: string) =>
    Array.from(factors.matchAll(/([*/]?)([\d.]+)/g)).reduce(
      (total, [, sign, number]) => (sign === '/' ? total / Number(number) : total * Number(number)),
      1,
    )
  const terms = sum.match(/[+-]?[^+-]+/g) ?? []
  const total = terms.reduce((all, term) => all + (term.startsWith('-') ? -1 : 1) * product(term), 0)
  return Number.isFinite(total)
    ? says(`${sum} = ${Number(total.toFixed(Math.abs(total) < 1 ? 4 : 2))}`)
    : says('除数是 0，算不出来。')
}

export const reckonWishes: readonly Wish[] = [
  { heard: COUNT, lead: countDays },
  {
    after: ASK_DAY,
    lead: (hearing) => (readWhen(hearing.text, hearing.clock).day ? countDays(hearing) : undefined),
  },
  {
    heard: /\d.*(?:等于|是多少|得多少|=)|算一?[算下]|^[\d.]+(?:\s*(?:[+*/×÷-]|[加减]去?上?|[乘除]以?)\s*[\d.]+)+$/,
    lead: ({ words }) => addUp(words),
  },
]
