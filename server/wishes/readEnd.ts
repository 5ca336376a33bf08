/** Until when a goal runs: 三个月读完 12 本书 · 明年国庆前 · 到六月底 · 暑假 */
import { dayAfter, daysBetween } from '../userClock.ts'
import { likeliest } from './likeliest.ts'
import { namedDay } from './namedDay.ts'
import { EDGES } from './phrases.ts'
import { monthAfter, readNumber, readWhen } from './readWhen.ts'
import type { Hearing } from './Wish.ts'

const YEARS_AHEAD: Partial<Record<string, number>> = { 今: 0, 明: 1, 后: 2 }
const YEAR = '(?:([今明后])年)?的?'
const BEFORE = '(?:之前|以前|前头?|结束前|过完前)?'
/** Nobody reads twelve books in what is left of December. */
const FEW_DAYS = 7

/** Parts of the year by their first and last day. */
const SEASONS: readonly [name: string, first: string, last: string][] = [
  ['开春', '03-01', '03-31'],
  ['春天', '03-01', '05-31'],
  ['夏天|热天|夏季', '06-01', '08-31'],
  ['秋天|秋季', '09-01', '11-30'],
  ['入冬|冬天', '11-01', '12-31'],
  ['暑假', '07-01', '08-31'],
  ['寒假', '01-20', '02-20'],
  ['上半年', '01-01', '06-30'],
  ['下半年', '07-01', '12-31'],
]
const FEASTS =
  '元旦节?|[五六]一(?:[劳儿][动童]节)?|情人节|腊八|春节|过年(?:回家)?|除夕|元宵|清明|五一|端午节?|七夕节?|中秋节?|重阳节?|国庆节?|圣诞节?|双十一|高考|中考|开学|放假|生日'
const COUNT = '(?<!\\d)(?:\\d{1,3}|[一两俩二三四五六七八九十半百]{1,3})'

interface End {
  found: string
  day: string
  /** Of several the surest is meant, and of those the last. */
  rank: number
}

/**
 * The forms are written without the flag g, which endsIn adds. The function gets the groups in
 * order and gives one day, two days set apart by a space, or undefined where the words name none.
 */
type Reader = readonly [form: RegExp, read: (today: string, ...groups: (string | undefined)[]) => string | undefined]

const yearOf = (today: string, which: string | undefined) => Number(today.slice(0, 4)) + (YEARS_AHEAD[which ?? ''] ?? 0)
const endOfMonth = (first: string) => dayAfter(monthAfter(first, 1), -1)
const firstOf = (year: number, month: number) => `${year}-${String(month).padStart(2, '0')}-01`

const READERS: readonly Reader[] = [
  ...SEASONS.map(([name, first, last]): Reader => [
    new RegExp(`${YEAR}(?:${name})(结束|过完)?${BEFORE}`),
    (today, year, isWhole) => {
      // 暑假 said on 09-10 means next year's, since 08-31 is past; dates written this way compare
      // rightly as plain text. With 明年 the year is fixed and nothing is skipped.
      const days = [0, 1].map((ahead) => `${yearOf(today, year) + ahead}-${last}`)
      const end = year ? days[0]! : days.find((day) => day > today)!
      // After 结束 or 过完 just the last day is given, so 暑假结束前 ends on 08-31, while 暑假前 counts back
      // from 07-01 to 06-30.
      return isWhole ? end : `${end} ${end.slice(0, 5)}${first}`
    },
  ]),
  [
    new RegExp(`${YEAR}(${FEASTS})${BEFORE}`),
    (today, year, name = '') => {
      const from = year && year !== '今' ? `${yearOf(today, year)}-01-01` : today
      const day = name === '双十一' ? `${yearOf(today, year)}-11-11` : namedDay(name, from)
      // A feast is a single day, given as both last and first, so that 国庆前 can end on the day
      // before it.
      return day && `${day} ${day}`
    },
  ],
  [/(?<![\d一二两三四五六七八九十几多去今明后过])年前(?!后)/, (today) => dayAfter(namedDay('春节', today)!, -1)],
  [
    new RegExp(
      `${YEAR}(?<![\\d个])(\\d{1,2}|[一二两三四五六七八九十]{1,2})月份?([底末]|(?:\\d{1,2}|[一二三四五六七八九十]{1,3})[号日])?${BEFORE}`,
    ),
    (today, year, name = '', date = '') => {
      const month = readNumber(name)
      // 六月 said in August means next year's. The month now running still counts as this year's.
      const isNext = !year && month < Number(today.slice(5, 7))
      const first = firstOf(yearOf(today, year) + (isNext ? 1 : 0), month)
      if (month < 1 || month > 12) return undefined
      if (/[号日]/.test(date)) return dayAfter(first, readNumber(date.slice(0, -1)) - 1)
      // 六月底 has one end, 06-30. Bare 六月 gives 06-30 and 06-01, so that 六月前 comes to 05-31.
      return date ? endOfMonth(first) : `${endOfMonth(first)} ${first}`
    },
  ],
  [/(?:这|本)个?月[底内里]?|(?<![\d一二三四五六七八九十])月底前?/, (today) => endOfMonth(`${today.slice(0, 7)}-01`)],
  [/下个?月[底内里]?/, (today) => endOfMonth(monthAfter(`${today.slice(0, 7)}-01`, 1))],
  [
    /(?:这|本)个?季度[内里]?/,
    (today) => endOfMonth(firstOf(Number(today.slice(0, 4)), Math.ceil(Number(today.slice(5, 7)) / 3) * 3)),
  ],
  [
    /(?:这|本)个?学期[内里末]?|期末(?:考试)?(?:之前|以前|前)?/,
    (today) =>
      [0, 1]
        .flatMap((ahead) => ['01-20', '07-10'].map((day) => `${Number(today.slice(0, 4)) + ahead}-${day}`))
        .find((day) => day > today),
  ],
]
/** About when they are held. */
const EXAMS: readonly [RegExp, string][] = [
  [/毕业/, '07-01'],
  [/[四六4-6]级|cet/, '06-12 12-11'],
  [/考研|研究生|初试/, '12-18'],
  [/教资|教师资格/, '03-13 09-11'],
  [/国考/, '11-28'],
  [/省考|公务员/, '03-13'],
  [/中考/, '06-18'],
  [/小升初/, '06-25'],
  [/期中/, '04-25 11-10'],
  [/法考/, '09-12'],
  [/注会|cpa/, '08-28'],
  [/初会|初级会计/, '05-15'],
  [/护考|护士资格/, '04-17'],
  [/一建/, '09-11'],
  [/二建/, '05-29'],
  [/放假|学期结束/, '01-20 07-01'],
]
/** 教资考试之前 · 毕业前 · 驾照考试前, if that stands among the todos */
const EVENT = /(?:赶?在|等|到)*([^，,。的想要我在]{2,8}?)(?:考试|那会儿)?(?:之前|以前|前(?![天面后几往]))/

function beforeEvent({ today, todos }: Hearing, words: string): End | undefined {
  const [found = '', event = ''] = EVENT.exec(words) ?? []
  const [, dates = ''] = EXAMS.find(([name]) => name.test(event.toLowerCase())) ?? []
  const known = event && likeliest(todos(), ({ title }) => title, event)?.one.date
  const day =
    known ||
    [0, 1]
      .flatMap((ahead) => dates.split(' ').map((date) => date && `${Number(today.slice(0, 4)) + ahead}-${date}`))
      .find((each) => each > today)
  // The goal ends on the day before the event. For an event that neither source knows, dates is
  // empty, nothing compares as later than today, and the result is undefined.
  return day && day > today ? { found, day: dayAfter(day, -1), rank: 2 } : undefined
}

const LATER: readonly Reader[] = [
  [
    /([今明后]|这一)?年(?:年?[底末]|之?内|以内|里)(?:[之以]?前|为止)?|([今明后全])年的?/,
    (today, late, only) => {
      const which = late ?? only ?? '今'
      const end = `${yearOf(today, which)}-12-31`
      // On 12-27 there are 4 days left, fewer than 7, so 年底 means the end of next year. 明年 and 后年
      // have entries above zero and are exempt.
      return !YEARS_AHEAD[which] && daysBetween(today, end) < FEW_DAYS ? `${yearOf(today, '明')}-12-31` : end
    },
  ],
]

/** 三个月 · 俩月 · 半年, but neither 一天五根 nor 干了十五年, nor 一个月还三千 */
const SPAN = new RegExp(
  `(?<![每第下上大前后]|[了过完近]\\S{0,2})(?:在|用|花|争取|打算|计划|还有|给自己|给我)*(${COUNT})\\s*(个半|个)?(年(?!级|前)|周|星期|礼拜|天|月)(半)?(?:之?内|以内|的?时间|里)?(?!多|[\\d一二两三四五六七八九十](?![\\d一二三四五六七八九十百千]{0,3}万)|流水|收入|工资|营业|存(?![够到满])|最多|不超过|以前|(?<=一个?(?:月|周|星期|礼拜))[我能再大概]*(?:[还存攒匀省放扣]|拿出)[^，,]{0,2}[\\d一二两三四五六七八九十])[，,\\s]*`,
  'g',
)

function spanEnd(
  today: string,
  [, count = '', half, unit = '', more]: readonly (string | undefined)[],
): string | undefined {
  // 一个月 is a span, 六月 a month.
  if (unit === '月' && !half && !/[俩半]/.test(count!)) return undefined
  if (count === '一' && unit === '天') return undefined
  const whole = count === '半' ? 0.5 : count === '一百' ? 100 : readNumber(count!.replace('俩', '两'))
  // The half can stand before the unit or after it: 一个半月 comes to 1.5 months and 三年半 to 3.5 years,
  // which is 42 months.
  const number = whole + (half === '个半' || more ? 0.5 : 0)
  const months = unit === '年' ? number * 12 : unit === '月' ? number : 0
  if (!months) return dayAfter(today, Math.round(number * (unit === '天' ? 1 : 7)))
  // Months are counted from the first of the month, so today's day need not exist in the month
  // that is reached. 一个半月 from 05-10 goes to 06-01, then 9 and 15 days on to 06-25.
  const first = `${monthAfter(today, Math.floor(months)).slice(0, 8)}01`
  return dayAfter(first, Number(today.slice(8)) - 1 + (months % 1) * 30)
}

function endsIn(today: string, words: string): End[] {
  // A 前 adds 2 to the rank, so 年底 has 0, 年底前 2, 国庆 2 and 国庆前 4. Ends that are not after today are
  // left out.
  const read = (readers: readonly Reader[], rank: number): End[] =>
    readers.flatMap(([form, day]) =>
      [...words.matchAll(new RegExp(form, 'g'))].flatMap((found) => {
        // Two days are the last and the first of a time: 六月前 ends before it.
        const [last, first] = day(today, ...found.slice(1))?.split(' ') ?? []
        const isBefore = found[0].includes('前')
        const end = isBefore && first ? dayAfter(first, -1) : last
        return end && end > today ? [{ found: found[0], day: end, rank: rank + (isBefore ? 2 : 0) }] : []
      }),
    )
  const spans = [...words.matchAll(SPAN)].flatMap((found): End[] => {
    const day = spanEnd(today, found)
    // A span said as a limit, like 三个月内, has 3 and beats a feast or month named without 前. A bare
    // 三个月 has 1 and yields to them.
    return day ? [{ found: found[0], day, rank: /内|时间|里|给|用|还有/.test(found[0]) ? 3 : 1 }] : []
  })
  return [...read(READERS, 2), ...read(LATER, 0), ...spans]
}

const DANGLING = /^(?:[的就到在]|，)+|(?:[，,](?:给自己|就|到|的|用|在)*|(?:给自己|赶?在|截止|截至|到|在|用|争取))$/g
const AROUND = '(?:赶?在|争取在?|截止到?|截至|到|是|等)*'

/** The end that a sentence names, and the goal without it. */
export function readEnd(hearing: Hearing, words: string): { title: string; targetDate?: string } {
  const { clock, today } = hearing
  const told = endsIn(today, words)
  // An event is looked up just when nothing above rank 1 was found, and its own rank of 2 then
  // wins.
  const ends = told.some(({ rank }) => rank > 1) ? told : [...told, ...[beforeEvent(hearing, words) ?? []].flat()]
  // With no ends this is -Infinity, the filter leaves nothing, and end is undefined.
  const best = Math.max(...ends.map(({ rank }) => rank))
  const end = ends
    .filter(({ rank }) => rank === best)
    .sort((a, b) => words.indexOf(a.found) - words.indexOf(b.found))
    .at(-1)
  if (end) {
    const found = end.found.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')
    // EDGES runs again because each step can lay bare work for the other: once a comma is gone a 到
    // may stand at the end, and behind that another comma.
    const title = words
      .replace(new RegExp(`${AROUND}${found}`), '')
      .replace(EDGES, '')
      .replace(DANGLING, '')
      .replace(EDGES, '')
    return { title, targetDate: end.day }
  }
  const { day, rest } = readWhen(words, clock)
  // A plain day that no reader above knows is tried last. If it is today or earlier, the words
  // stay whole and no end is given.
  return day && day > today
    ? { title: rest.replace(EDGES, '').replace(/^(?:截止|截至)?到?(?:之?前|为止)?/, ''), targetDate: day }
    : { title: words }
}
