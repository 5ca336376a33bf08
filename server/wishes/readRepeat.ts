/** How often a sentence wants something: 每天, 工作日, 每周一三五, 每月 1 号. */
import { namedDay } from './namedDay.ts'
import { readNumber } from './readNumber.ts'

export interface Repeat {
  frequency: 'daily' | 'weekly' | 'monthly'
  /** 0 is Sunday. */
  daysOfWeek?: number[]
  dayOfMonth?: number
  /** 每月5号、15号 */
  moreDates?: number[]
  months?: number[]
  /** 隔天: 2; with a day of the week 隔周周五 */
  everyDays?: number
  /** 每月第一个周六; 5 is the last. */
  weekOfMonth?: number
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
  [
    /每个?月的?(?:第([一二三四1-4])|(最后)一?)个(?:周|星期|礼拜)([一二三四五六日天])的?/,
    (which, last, day) => ({
      frequency: 'weekly',
      daysOfWeek: weekdays(day!),
      weekOfMonth: last ? 5 : readNumber(which!),
    }),
  ],
  // 隔周周五 · 每两周的周三
  [
    /(?:[隔双]一?个?(?:周|星期|礼拜)|每隔?[两2]个?(?:周|星期|礼拜))[的，,]*(?:周|星期|礼拜)([一二三四五六日天])的?/,
    (day) => ({ frequency: 'daily', everyDays: 14, daysOfWeek: weekdays(day!) }),
  ],
  // 两个礼拜换一次水，周日上午
  [
    /(?<![第每])([两二三四])个?(?:周|星期|礼拜)[^，,。一]{0,5}一[次回遍趟][^，,]{0,4}[，,](?:就|都|每)?(?:周|星期|礼拜)([一二三四五六日天])/,
    (count, day) => ({ frequency: 'daily', everyDays: 7 * readNumber(count!), daysOfWeek: weekdays(day!) }),
  ],
  // 三天换一次药 · 两个礼拜理一次发
  [
    /(?<![两二三四五六七八九十\d第每])([两二三四五六七八九十]|[2-9]|1\d)(天|个?(?:周|星期|礼拜))(?=[^，,。\d一]{0,5}一[次回遍滴趟顿])/,
    (count, unit) => ({ frequency: 'daily', everyDays: readNumber(count!) * (unit === '天' ? 1 : 7) }),
  ],
  [/[隔双]一?个?(?:周|星期|礼拜)|每隔?[两2]个?(?:周|星期|礼拜)/, () => ({ frequency: 'daily', everyDays: 14 })],
  [
    /每?隔(?:([一两二三四五六七八九十\d]{1,2})天|[天日])(?:的?(?:就|要)?(?=[早晚上下中\d]))?|每([两二三四五六七八九十2-9]|1\d)天/,
    (between, every) => ({
      frequency: 'daily',
      everyDays: every ? readNumber(every) : readNumber(between ?? '一') + 1,
    }),
  ],
  // 礼拜天不用早起，其他天六点四十叫我
  [
    /(?<![上下这本])(?:周|星期|礼拜)([一二三四五六日天])[^，,。]{1,8}[，,]?(?:其他|其它|其余|别的|平时)的?(?:天|时间|日子|几天|时候)?(?:都|每天)?/,
    (off) => ({
      frequency: 'weekly',
      daysOfWeek: [1, 2, 3, 4, 5, 6, 0].filter((day) => !weekdays(off!).includes(day)),
    }),
  ],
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
  // 周一三五要发单子
  [
    /(?<![上下这本每第])(?:周|星期|礼拜)([一二三四五六日天]{2,5})(?![点月号])的?/,
    (days) => ({ frequency: 'weekly', daysOfWeek: weekdays(days!) }),
  ],
  [/每个?季度?[末底]/, () => ({ frequency: 'monthly', months: [3, 6, 9, 12], dayOfMonth: 31 })],
  [/每个?季(?:度(?!的)|(?![度的]))/, () => ({ frequency: 'monthly', months: [1, 4, 7, 10], dayOfMonth: 1 })],
  [/每半年|半年[^，,]{0,4}一[次回]/, () => ({ frequency: 'monthly', months: [1, 7], dayOfMonth: 1 })],
  [
    /(?:每([两二三四])个月|([两二三四])个月[^，,]{0,4}一[次换回])/,
    (count = '', other = '') => {
      const step = readNumber(count || other)
      return {
        frequency: 'monthly',
        months: [...Array(12).keys()].filter((at) => at % step === 0).map((at) => at + 1),
        dayOfMonth: 1,
      }
    },
  ],
  [/每个?周末的?/, () => ({ frequency: 'weekly', daysOfWeek: [6, 0] })],
  [
    /(?:每个?|每?逢)(?:周|星期|礼拜)([一二三四五六日天](?:(?:[、，,和及到至~-]|周|星期|礼拜)*[一二三四五六日天])*)的?/,
    (days) => ({ frequency: 'weekly', daysOfWeek: weekdays(days!) }),
  ],
  [
    new RegExp(`每年的?${NUMBER}月${NUMBER}[号日]?`),
    (month, day) => ({ frequency: 'monthly', months: [readNumber(month!)], dayOfMonth: readNumber(day!) }),
  ],
  [
    new RegExp(`(?:每年|年年)的?${NUMBER}月份?(初|上旬|中旬|下旬|底)?`),
    (month, part = '') => ({
      frequency: 'monthly',
      months: [readNumber(month!)],
      dayOfMonth: { 中旬: 15, 下旬: 25, 底: 31 }[part] ?? 1,
    }),
  ],
  [
    /每个?月的?((?:(?:\d{1,2}|[一二三四五六七八九十]{1,3})[号日]?[、，,和跟及\s]*){2,5})(?<=[号日])/,
    (dates) => {
      const [dayOfMonth, ...moreDates] = dates!.match(/\d{1,2}|[一二三四五六七八九十]{1,3}/g)!.map(readNumber)
      return moreDates.length ? { frequency: 'monthly', dayOfMonth, moreDates } : undefined
    },
  ],
  // 每年国庆
  [
    /每年的?(元旦|情人节|妇女节|清明|劳动节|五一|儿童节|六一|国庆|双十一|圣诞)节?/,
    (feast) => {
      const day = namedDay(feast!, '2027-01-01')!
      return { frequency: 'monthly', months: [Number(day.slice(5, 7))], dayOfMonth: Number(day.slice(8)) }
    },
  ],
  [new RegExp(`每个?月的?${NUMBER}[号日]`), (day) => ({ frequency: 'monthly', dayOfMonth: readNumber(day!) })],
  [/每个?月的?头一?天/, () => ({ frequency: 'monthly', dayOfMonth: 1 })],
  [/每个?月的?(\d{1,2})(?=[扣交还发])/, (day) => ({ frequency: 'monthly', dayOfMonth: readNumber(day!) })],
  [/每个?月的?(?:月?[底末]|最后一天)/, () => ({ frequency: 'monthly', dayOfMonth: 31 })],
  // 每月初五 is the fifth, but for who burns incense.
  [/每个?月的?初([三四五六七八九十])/, (day) => ({ frequency: 'monthly', dayOfMonth: readNumber(day!) })],
  [/每个?月的?月?初(?![一二三四五六七八九十])/, () => ({ frequency: 'monthly', dayOfMonth: 1 })],
  [/每天|每日|天天|每(?=[早晚])/, () => ({ frequency: 'daily' })],
  // 头孢一天三次
  [/一[天日](?=[吃服喝滴喷打抹涂]?[两二三四2-4][次回顿遍包袋支])/, () => ({ frequency: 'daily' })],
  // 往后都六点半响一次
  [/(?:以后|往后|今后)(?=[^]*都)/, () => ({ frequency: 'daily' })],
]

const PART = '(?=[的都早晚上下中]|[\\d六七八九十]{1,3}点)'
/** In words that the forms know. */
const OTHERWISE: readonly [RegExp, string][] = [
  // 每天早上七点叫我起床，除了周末
  [/(?:每天|天天)([^]*?)[，,]?(?:除了?周末(?:以外|之外|外)?|周末(?:除外|不算|不用))/, '每个工作日$1'],
  [
    /(?:平时|每个?)?(?:上班|上学|上课|工作)的?(?:日子?(?!报)|那?几天|天(?=[早六七八]))(?:里|都)?|周末(?:不用|除外|不算|别叫)[，,\s]*(?:其他|其余|别的)?(?:时间|日子)?|除了?周末(?:以外|之外|外)?/,
    '每个工作日',
  ],
  [/every\s?day|daily|每一天|日日|每日|一天都别[落漏][下了]?/i, '每天'],
  [/晚晚|夜夜/, '每晚'],
  [/(?<!每个?)双休日?(?=[早上中下晚提]|都|不)/, '每周末'],
  [/每[到逢]周末/, '每周末'],
  [/(?<![单双隔两2])(周|月)\1(?![一-龥]?岁)/, '每$1'],
  [new RegExp(`(?<![\\d一二三四五六七八九十第星期周拜])(一三五|二四六|一三五七|二四|一二三四五)${PART}`), '每周$1'],
  // 逢5号交铺租 · 一到25号就叫我
  [/(?:每次?到|一到|每?逢到?)(?=(?:\d{1,2}|[一二三四五六七八九十]{1,3})[号日])/, '每月'],
  [/(?<![周期拜])一到(?=(?:周|星期|礼拜)[一二三四五六日天末])/, '每'],
  // 一周换一次床单，就周日吧
  [/^([^]*?一个?(?:周|星期|礼拜)[^，,。]*?一[次回趟][^]*?)((?:周|星期|礼拜)[一二三四五六日天])/, '$1每$2'],
  [/(?<![\d一二三四五六七八九十第星期周拜])(一三五七?|二四六)(?![\d点号月块元斤七八])/, '每周$1'],
  // 周日晚上给我爸打电话，每周都提醒 · 周五下班前都要对账
  [
    // 老大周三钢琴课，老二周四打疫苗，都提前一小时提醒 names each day for itself.
    /^((?!.*(?:[每下这本]个?(?:周|星期|礼拜)[一二三四五六日天末]|[一二三四五六][到至~-]|(?:周|星期|礼拜)[一二三四五六日天][^、和及与跟周星礼].*(?:周|星期|礼拜)[一二三四五六日天]))[^]*?)((?:周|星期|礼拜)[一二三四五六日天末][^]*?)(?:[，,\s]?每个?(?:周|星期|礼拜)(?:都[是有要]?|也|一样)*|周周|[，,\s]每次(?:都是?)?|都(?=[提叫喊催言吼])|(?<=[一二三四五六日天末][^，,。]{0,15})都(?=[要得讲买给让倒去]))/,
    '$1每$2',
  ],
  // 三八节… · 6月2号是纪念日，年年提前三天告诉我
  [/^((?!每年)[^]*?)(\d{1,2}月\d{1,2}[号日]?)([^]*?)(?:每年|年年)(?:都|的)?/, '$1每年$2$3'],
  // 28号交房租，每个月都叫我
  [/^([^]*?)((?:\d{1,2}|[一二三四五六七八九十]{1,3})[号日])([^]*)每个?月(?:都|的)?/, '每月$2$1$3'],
  [
    /^([^]*?)(?:每个?月|按月)((?:[^\d一二三四五六七八九十]){1,20})((?:\d{1,2}|[一二三四五六七八九十]{1,3})[号日])/,
    '$1每月$3$2',
  ],
]

/** 周一到周三我在外地 */
const AWAY = /[到至](?:周|星期|礼拜).(?:我|都)*(?:不?在|出差|请假)/

export function readRepeat(said: string): Repeat | undefined {
  if (AWAY.test(said)) return undefined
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

const LASTING =
  /降[压糖脂]|血[压糖脂].{0,2}药|甲状腺|优甲乐|二甲双胍|他汀|胰岛素|钙片|维生素|维[A-E]|叶酸|阿司匹林|(?:我是|都是|一直|平时|固定).*药|药.*(?:我是|都是|一直|平时|固定)/i
const TO_GET = /(?<!吃)完|[买开拿取配没带换寄查问]|(?<![饭餐])[今明后昨]|周|星期|礼拜|\d[号日]|待会|一会|分钟|小时/
/** 降压药我是早上七点吃一片: nobody takes these once. */
export const isLasting = (text: string): boolean => LASTING.test(text) && !TO_GET.test(text)

/** 明天写每日小结 and 周五准备每季度的报表 are done once. */
export function comesAgain(text: string): boolean {
  const repeat = readRepeat(text)
  if (!repeat) return isLasting(text) && /点|[早晚]/.test(text)
  return !NEAR_DAY.test(text) && !(repeat.frequency === 'monthly' && WEEKDAY.test(text))
}

const OWN_REMINDER =
  /(?:^|[，,。])[你您]?(每(?:个?月[\d一二三四五六七八九十]{1,3}[号日]|(?:周|星期|礼拜)[一二三四五六日天])[^，,。]*?(?:提醒|[叫喊催])我(?!一?[声下])[^，,。]{2,}[^]*)$/
/** 房贷每个月八号扣，你每个月七号提醒我把钱转过去: of several days that of the reminder counts. */
export const ofReminder = (text: string): string => OWN_REMINDER.exec(text)?.[1] ?? text
