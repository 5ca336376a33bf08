/**
 * Finds the days that a text mentions: 后天 · 下周三 · 月底 · 去年夏天 · 中秋. The result has a first and a last day,
 * which are mostly the same. The library chrono-node understands few of these Chinese expressions, so `FORMS` has a row
 * for each kind.
 */
import { dayAfter, mondayOf } from '../../userClock.ts'
import { daysOfHoliday, HOLIDAY_NAMES, monthRange, type DateRange } from './holidays.ts'
import { lunarToSolar } from './lunarToSolar.ts'
import { addDuration, DURATION, readDuration } from './parseDuration.ts'
import { NUMBER, parseNumber } from './parseNumber.ts'
import { joinTimes } from './parseTime.ts'

const one = (day: string): DateRange => ({ from: day, to: day })

/** How many days, weeks, months or years from now: 前天 · 上周 · 下个月 · 明年 */
const OFFSETS = new Map(
  Object.entries({ 大前: -3, 前: -2, 上上: -2, 昨: -1, 去: -1, 上: -1, 明: 1, 下: 1, 后: 2, 下下: 2, 大后: 3 }),
)
const offsetOf = (name = '') => OFFSETS.get(name) ?? 0
/**
 * Expressions such as 周三 and 国庆 come again each week or year. Returns the previous, the current and the next one,
 * and `parseDates` chooses among them.
 */
const around = (read: (away: number) => DateRange) => [-1, 0, 1].map(read)

/** `name` is a day such as 一 or 日, or 末 for the weekend. Without a name, the whole week is meant. */
function inWeek(today: string, away: number, name = ''): DateRange {
  const monday = dayAfter(mondayOf(today), 7 * away)
  if (name && name !== '末') return one(dayAfter(monday, '一二三四五六日'.indexOf(name.replace('天', '日'))))
  return { from: dayAfter(monday, name ? 5 : 0), to: dayAfter(monday, 6) }
}

/**
 * The beginning or the end of a month, or a date in it: 月底 · 3号. In a shorter month, the 31st means the last day.
 */
function partOf({ from, to }: DateRange, edge?: string, date?: string): DateRange {
  if (edge) return one(edge === '初' ? from : to)
  const day = date && dayAfter(from, parseNumber(date) - 1)
  return day ? one(day < to ? day : to) : { from, to }
}
function inMonth(today: string, away: number, ...part: Groups): DateRange {
  return partOf(monthRange(Number(today.slice(0, 4)), Number(today.slice(5, 7)) + away), ...part)
}

/** `named` is a year such as 去年 or 2024年. Without it, last year, this year and next year are returned. */
function inYear(today: string, named: string | undefined, read: (year: number) => DateRange): DateRange[] {
  const year = Number(today.slice(0, 4))
  return named ? [read(Number.parseInt(named, 10) || year + offsetOf(named[0]))] : around((away) => read(year + away))
}

const LUNAR_MONTHS = new Map(Object.entries({ 正: 1, 冬: 11, 腊: 12 }))
const onLunarDate = (year: number, month: string, date: string) =>
  one(lunarToSolar(year, LUNAR_MONTHS.get(month) ?? parseNumber(month), parseNumber(date)))

const DIGIT = '[\\d一二两三四五六七八九十]'
const WEEK = '(?:周|星期|礼拜)'
const MONTH = '(?<!\\d)(1[0-2]|0?[1-9]|十[一二]?|[一二三四五六七八九])\\s*月份?'
const YEAR = '(?:(前年|去年|今年|明年|后年|\\d{4}\\s*年)的?\\s*)'
const EDGE = '([初底末]|的?最后一天)'
/** Matches a date such as 3号, but not 3号楼, 大一号 or 中山路 8 号. */
const DATE = '(?<![\\d大小路街弄巷])(3[01]|[12]\\d|0?[1-9]|[一二三四五六七八九十]{1,3})\\s*[号日](?![线楼桌床门厅])'

/** Matches 2026-03-08 · 2026/3/8 · 2026.3.8 */
const NUMERIC_DATE = '(?<!\\d)(\\d{4})[-/.](0?[1-9]|1[0-2])[-/.](3[01]|[12]\\d|0?[1-9])(?!\\d)'
/** Matches 3/8, but not the blood pressure 120/80. */
const SHORT_DATE = '(?<![\\d./-])(1[0-2]|0?[1-9])/(3[01]|[12]\\d|0?[1-9])(?![\\d/])'
/**
 * Writes such dates as 3月8日, and removes the spaces in 3 月 8 号. The classifier has learned only from sentences with
 * these forms.
 */
export const rewriteNumericDates = (text: string): string =>
  joinTimes(text)
    .replace(new RegExp(NUMERIC_DATE, 'g'), (_, _year, month, date) => `${Number(month)}月${Number(date)}日`)
    .replace(new RegExp(SHORT_DATE, 'g'), '$1月$2日')

type Groups = (string | undefined)[]
const FORMS: readonly [form: string, read: (today: string, ...groups: Groups) => DateRange[]][] = [
  // 后天 · 今早 · 明儿
  ['(大?[前后]|[今明昨])天(?!天)', (today, name) => [one(dayAfter(today, offsetOf(name)))]],
  ['([今明昨])(?:[日儿]|(?=[早晚]))', (today, name) => [one(dayAfter(today, offsetOf(name)))]],

  // 两周后 · 过三天 · 最近三天
  [`${DURATION}[之以]?后`, (today, ...length) => [one(addDuration(today, readDuration(length)))]],
  [`过${DURATION}`, (today, ...length) => [one(addDuration(today, readDuration(length)))]],
  [
    `(?:最近|过去|近|这)${DURATION}`,
    (today, ...length) => [{ from: dayAfter(addDuration(today, readDuration(length), -1), 1), to: today }],
  ],

  // 下周三 · 上周 · 周末. In 记一下周日, 下 belongs to 一下, so the coming Sunday is meant.
  [
    `(?<!一)(上上|上|这|本|下下|下)个?${WEEK}([一二三四五六日天末](?!次))?`,
    (today, week, name) => [inWeek(today, offsetOf(week), name)],
  ],
  // 每周一次 isn't Monday.
  [
    `${WEEK}([一二三四五六日天末])(?!次)`,
    // Nobody calls today by its weekday, so another week is meant.
    (today, name) => around((away) => inWeek(today, away, name)).filter(({ to }) => to !== today),
  ],

  // 下个月3号 · 月底 · 5号
  [
    `(?<!一)(上|这|本|下)个?月(?:${EDGE}|\\s*${DATE})?`,
    (today, month, ...part) => [inMonth(today, offsetOf(month), ...part)],
  ],
  [`(?<!${DIGIT}|个)月${EDGE}|${DATE}`, (today, ...part) => around((away) => inMonth(today, away, ...part))],

  [
    SHORT_DATE,
    (today, month, date) =>
      inYear(today, undefined, (each) => partOf(monthRange(each, Number(month)), undefined, date)),
  ],

  [NUMERIC_DATE, (_, year, month, date) => [partOf(monthRange(Number(year), Number(month)), undefined, date)]],

  // 去年五月 · 六月底 · 3月1日
  [
    `${YEAR}?${MONTH}(?:([初底末])|\\s*(${NUMBER})\\s*[号日]?)?`,
    (today, year, month, ...part) =>
      inYear(today, year, (each) => partOf(monthRange(each, parseNumber(month!)), ...part)),
  ],
  // 农历八月十二 · 八月初二 · 腊月十二
  [
    `${YEAR}?(?:农历的?|(?=[正冬腊]|.{1,2}月初.))([正冬腊]|${NUMBER})月初?(${NUMBER})`,
    (today, year, month, date) => inYear(today, year, (each) => onLunarDate(each, month!, date!)),
  ],

  // 去年 · 明年底 · 年底
  [
    `${YEAR}(?:年?([底末]))?`,
    (today, year, edge) => inYear(today, year, (each) => partOf(monthRange(each, 1, 12), edge)),
  ],
  [`(?<!${DIGIT}|半)年[底末内]`, (today) => inYear(today, undefined, (each) => one(`${each}-12-31`))],

  // 去年夏天 · 中秋节
  [
    `${YEAR}?(?<!${DIGIT}|[半几多])(${HOLIDAY_NAMES.join('|')})节?`,
    (today, year, name) => inYear(today, year, (each) => daysOfHoliday(each, name!)),
  ],
]

/**
 * Finds the first single day in a text, or else the first period. If two expressions begin at the same place, the
 * longer one counts. 国庆 means the next one, or with `looksBack` the latest one that has begun.
 */
export function parseDates(text: string, today: string, looksBack = false): (DateRange & { said: string }) | undefined {
  const found = FORMS.flatMap(([form, read]) => {
    const match = new RegExp(form).exec(text)
    const all = match ? read(today, ...match.slice(1)) : []
    const near = looksBack ? all.filter(({ from }) => from <= today).at(-1) : all.find(({ to }) => to >= today)
    const days = near ?? all[0]
    return match && days ? [{ ...days, said: match[0], index: match.index }] : []
  })
  const isStretch = ({ from, to }: DateRange) => Number(from !== to)
  const [first] = found.sort(
    (a, b) => isStretch(a) - isStretch(b) || a.index - b.index || b.said.length - a.said.length,
  )
  if (!first) return undefined
  const { index, said, from, to } = first
  // "Before" a period means until the day before it (国庆前), but "before" a single day includes that day (周五前).
  const isBefore = from !== to && /^[之以]?前/.test(text.slice(index + said.length))
  return { said, ...(isBefore ? one(dayAfter(from, -1)) : { from, to }) }
}
