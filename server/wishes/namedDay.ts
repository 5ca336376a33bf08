/** The day that goes by a name or by the calendar of the moon: 中秋 · 大年三十 · 农历三月十八 */
import { dayAfter } from '../userClock.ts'
import { readNumber } from './readNumber.ts'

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
  [/年三十|除夕/, '1/0'],
  [/过年|春节|新年|大年初一/, '1/1'],
  [/腊八/, '12/8'],
  [/(?<!过)小年(?![轻纪])/, '12/23'],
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

export const MOON_DATE =
  /(?:(?:农历|阴历|旧历)的?|(?=[正冬腊]月)|(?=[\d一二三四五六七八九十]{1,2}月(?:初[一二三四五六七八九十](?![起直定家])|廿)))([正冬腊\d一二三四五六七八九十]{1,2})月初?([\d一二三四五六七八九十廿]{1,3})[号日]?/
const IS_MOON = /农历|阴历|旧历/
/** 八月十六，农历的 */
const BARE_DATE = /(?=[\d一二三四五六七八九十]{1,2}月[\d一二三四五六七八九十])/

/** A date of the moon, and the next day on which it falls. */
export function moonDay(text: string, today: string): { said: string; day: string } | undefined {
  const told = IS_MOON.test(text) ? text.replace(BARE_DATE, '农历') : text
  const [said = ''] = MOON_DATE.exec(told) ?? /腊八/.exec(told) ?? []
  const day = said && namedDay(said, today)
  return day ? { said: text.includes(said) ? said : said.replace(/^(?:农历|阴历|旧历)的?/, ''), day } : undefined
}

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

/** 初八住院, of the month of the moon that runs, but 初一拜年 */
export const BARE_MOON_DATE =
  '(?<![月高年份])初(?:[四五六七八九十](?![点个])|[一二三](?=[^]*(?:拜年|红包|亲戚|娘家|烧香|上香|庙|开工|开门|复工)))'
export function bareMoonDay(said: string, text: string, today: string): string | undefined {
  const date = readNumber(said.slice(1))
  const isNewYear = /年|红包|亲戚|娘家|开工|复工/.test(text)
  if (isNewYear) return namedDay(`正月初${said.slice(1)}`, today)
  return Array.from({ length: 31 }, (_, ahead) => dayAfter(today, ahead)).find((day) =>
    MOON.format(new Date(day)).endsWith(`/${date}`),
  )
}
