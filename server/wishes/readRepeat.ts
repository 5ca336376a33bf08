/** How often a sentence wants something: 每天, 工作日, 每周一三五, 每月 1 号. */
import { readNumber } from './readWhen.ts'

export interface Repeat {
  frequency: 'daily' | 'weekly' | 'monthly'
  /** 0 is Sunday. */
  daysOfWeek?: number[]
  dayOfMonth?: number
  months?: number[]
  /** What is said besides, with the hour. */
  rest: string
}

const WEEK = '日一二三四五六'
const NUMBER = '\\s*([\\d一二三四五六七八九十]{1,3})\\s*'

const weekdays = (words: string): number[] => {
  const days = Array.from(words.replaceAll('天', '日')).flatMap((letter) =>
    WEEK.includes(letter) ? WEEK.indexOf(letter) : [],
  )
  const [first = 0, last = 0] = days
  if (!/[到至~-]/.test(words) || days.length !== 2) return [...new Set(days)]
  return Array.from({ length: ((last || 7) - first + 8) % 7 || 7 }, (_, at) => (first + at) % 7)
}

type Found = Omit<Repeat, 'rest'>

const FORMS: readonly [RegExp, (...groups: string[]) => Found | undefined][] = [
  [/(?:每个?|周一[到至]周五的?)?工作日(?:每天|的)?/, () => ({ frequency: 'weekly', daysOfWeek: [1, 2, 3, 4, 5] })],
  [
    /[下这本]?(?:周|星期|礼拜)([一二三四五六日天][到至~-](?:周|星期|礼拜)?[一二三四五六日天])的?每天/,
    (days) => ({ frequency: 'weekly', daysOfWeek: weekdays(days!) }),
  ],
  [
    /(?<![上下这本个])(?:周|星期|礼拜)([一二三四五六日天][到至~-](?:周|星期|礼拜)[一二三四五六日天])的?/,
    (days) => ({ frequency: 'weekly', daysOfWeek: weekdays(days!) }),
  ],
  // 周一周三周五
  [
    /(?<![上下这])((?:周|星期|礼拜)[一二三四五六日天](?:[、和及]?(?:周|星期|礼拜)[一二三四五六日天])+)的?/,
    (days) => ({ frequency: 'weekly', daysOfWeek: weekdays(days!) }),
  ],
  [/每个?季度?[末底]/, () => ({ frequency: 'monthly', months: [3, 6, 9, 12], dayOfMonth: 31 })],
  [/每个?季(?:度(?!的)|(?![度的]))/, () => ({ frequency: 'monthly', months: [1, 4, 7, 10], dayOfMonth: 1 })],
  [/每半年/, () => ({ frequency: 'monthly', months: [1, 7], dayOfMonth: 1 })],
  [/每个?周末的?/, () => ({ frequency: 'weekly', daysOfWeek: [6, 0] })],
  [
    /(?:每个?|每?逢)(?:周|星期|礼拜)([一二三四五六日天](?:(?:[、，,和及到至~-]|周|星期|礼拜)*[一二三四五六日天])*)的?/,
    (days) => ({ frequency: 'weekly', daysOfWeek: weekdays(days!) }),
  ],
  [
    new RegExp(`每年的?${NUMBER}月${NUMBER}[号日]?`),
    (month, day) => ({ frequency: 'monthly', months: [readNumber(month!)], dayOfMonth: readNumber(day!) }),
  ],
  [new RegExp(`每个?月的?${NUMBER}[号日]`), (day) => ({ frequency: 'monthly', dayOfMonth: readNumber(day!) })],
  [/每个?月的?(?:月?[底末]|最后一天)/, () => ({ frequency: 'monthly', dayOfMonth: 31 })],
  [/每个?月的?月?初/, () => ({ frequency: 'monthly', dayOfMonth: 1 })],
  [/每天|每日|天天|每(?=[早晚])/, () => ({ frequency: 'daily' })],
]

const PART = '(?=[的都早晚上下中]|[\\d六七八九十]{1,3}点)'
/** In words that the forms know. */
const OTHERWISE: readonly [RegExp, string][] = [
  [
    /(?:每个?)?(?:上班|上学|上课|工作)的?(?:日子?(?!报)|那?几天)(?:里|都)?|周末(?:不用|除外|不算|别叫)[，,\s]*(?:其他|其余|别的)?(?:时间|日子)?|除了?周末(?:以外|之外|外)?/,
    '每个工作日',
  ],
  [/every\s?day|daily|每一天|日日|每日/i, '每天'],
  [/(周|月)\1(?![一-龥]?岁)/, '每$1'],
  [new RegExp(`(?<![\\d一二三四五六七八九十第星期周拜])(一三五|二四六|一三五七|二四|一二三四五)${PART}`), '每周$1'],
  // 28号交房租，每个月都叫我
  [/^([^]*?)((?:\d{1,2}|[一二三四五六七八九十]{1,3})[号日])([^]*)每个?月(?:都|的)?/, '每月$2$1$3'],
  [
    /^([^]*?)(?:每个?月|按月)((?:[^\d一二三四五六七八九十]){1,12})((?:\d{1,2}|[一二三四五六七八九十]{1,3})[号日])/,
    '$1每月$3$2',
  ],
]

export function readRepeat(said: string): Repeat | undefined {
  const text = OTHERWISE.reduce((words, [from, to]) => words.replace(from, to), said)
  for (const [form, read] of FORMS) {
    const found = form.exec(text)
    const repeat = found && read(...found.slice(1))
    if (repeat) return { ...repeat, rest: text.slice(0, found.index) + text.slice(found.index + found[0].length) }
  }
  return undefined
}

const NEAR_DAY = /大?[今明后][天早晚](?!开始|起)|[这本下]个?(?:周|星期|礼拜)/
const WEEKDAY = /(?<!每个?)(?:周|星期|礼拜)[一二三四五六日天]/

/** 明天写每日小结 and 周五准备每季度的报表 are done once. */
export function comesAgain(text: string): boolean {
  const repeat = readRepeat(text)
  return !!repeat && !NEAR_DAY.test(text) && !(repeat.frequency === 'monthly' && WEEKDAY.test(text))
}
