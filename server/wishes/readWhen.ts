/** The day and hour that a sentence names, by the user's own clock, and the sentence without them. */
import { zh, type ParsedComponents, type ParsedResult } from 'chrono-node'
import { dayAfter, daysBetween, type UserClock } from '../userClock.ts'
import { BARE_MOON_DATE, bareMoonDay, MOON_DATE, namedDay } from './namedDay.ts'
import { HOUR, NUMBER, OF_MONTH, PART_OF_HOUR } from './phrases.ts'
import { readNumber } from './readNumber.ts'

export { readNumber }

export interface When {
  /** YYYY-MM-DD; none where no day and no hour is named. */
  day?: string
  /** HH:mm */
  time?: string
  endTime?: string
  /** The usual hour of "晚上" and the like, which stay in `rest`. */
  about?: string
  /** What is said besides. */
  rest: string
}

const lastOfMonth = (month: string): string => dayAfter(monthAfter(month, 1), -1)
export function monthAfter(month: string, months: number): string {
  const [year = 0, number = 1] = month.split('-').map(Number)
  return new Date(Date.UTC(year, number - 1 + months)).toISOString().slice(0, 10)
}
/** The next day with this number; shorter months are passed over. */
function nextWithDate(today: string, date: number): string {
  for (let ahead = 0; ahead < 62; ahead++) {
    const day = dayAfter(today, ahead)
    if (Number(day.slice(8)) === date) return day
  }
  return today
}
const dateIn = (month: string, date: string) => `${month.slice(0, 8)}${String(readNumber(date)).padStart(2, '0')}`
const asDate = (day: string) => `${day.slice(0, 4)}年${Number(day.slice(5, 7))}月${Number(day.slice(8))}日`

const FEAST =
  '元旦|过年|情人节|妇女节|清明节?|劳动节|五一|儿童节|六一|国庆节?|圣诞节?|大?年三十|除夕|大年初一|春节|腊八节?|(?:农历|腊月)?(?:[二廿]十?[三四])?小年|元宵节?|端午节?|七夕节?|中秋节?|重阳节?'

/** What the reader of times doesn't know, in words that it does. */
const OTHERWISE: readonly [RegExp, (today: string, ...groups: string[]) => string][] = [
  [/钟头/g, () => '小时'],
  [
    /([\d一二三四五六七八九十]{1,2}月份?|下个?月|(?:这个?|本)?月?)(上旬|中旬|下旬)/g,
    (_, month, part) => `${month!.replace('份', '')}${{ 上旬: 5, 中旬: 15 }[part!] ?? 25}号`,
  ],
  [/(?<![\d一二三四五六七八九十个本])(?:下个?)?月初(?![\d一二三四五六七八九十])/g, () => '下个月1号'],
  [
    /(?<![\d.])(20\d\d)(0[1-9]|1[0-2])([0-2]\d|3[01])(?!\d)/g,
    (_, year, month, date) => `${year}年${Number(month)}月${Number(date)}日`,
  ],
  // 1.15 上午十点面试
  [
    /(?<=^|[：，,])(1[0-2]|[1-9])\.([12]\d|3[01]|[1-9])(?=[，,\s]*(?:早|[上下]午|晚|\d{1,2}[:：点]))/,
    (_, month, date) => `${month}月${date}日`,
  ],
  [
    /(?<![\d:])(\d{1,2})(:\d\d)?\s*([ap])m(?![a-z])/gi,
    (_, hour, minutes, half) => `${/a/i.test(half!) ? '上午' : '下午'}${hour}${minutes ?? '点'}`,
  ],
  // 晚上一点睡觉
  [/(?:今天?晚上?|晚上)(?=[1-4一二两三四]点)/g, () => '凌晨'],
  [
    /(?:过完年|春节)(?:之?后|以后|过后)?(?=[，,]?(?:就|再|记得)*(?:提醒|[叫喊]我))|(?<![\d一二三四五六七八九十几两半去今明后多])年后/g,
    (today) => asDate(namedDay('正月初八', today)!),
  ],
  // 护照3月到期 · 车险还有一个月到期
  [
    new RegExp(`(?<![年\\d一二三四五六七八九十])(${NUMBER})月份?(?=(?:就|要|快|该)*(?:到期|过期|失效|年检|年审))`, 'g'),
    (_, month) => `${readNumber(month!)}月1日`,
  ],
  [
    new RegExp(`还有(${NUMBER}个?(?:天|周|星期|礼拜|月))(?=(?:就|要|快)*(?:到期|过期|失效))`, 'g'),
    (_, span) => `${span}后`,
  ],
  // 农历三月十八
  [new RegExp(`(${MOON_DATE.source})`, 'g'), (today, said) => asDate(namedDay(said!, today) ?? today)],
  [
    new RegExp(`(${BARE_MOON_DATE})`, 'g'),
    (today, said, ...groups) => asDate(bareMoonDay(said!, String(groups.at(-1)), today) ?? today),
  ],
  // 除夕晚上八点 · 元宵节那天 · 小年，提醒我买糖瓜
  [
    new RegExp(
      `((?:${FEAST})(?:那天|当天|(?=${PART_OF_HOUR}|${HOUR}|[，,]?(?:提醒|[叫喊])我))|(?<=^|[，,])(?:${FEAST})(?=$|[，,]))`,
      'g',
    ),
    (today, said) => asDate(namedDay(said!, today) ?? today),
  ],
  // 下午两点图书馆自习，四点结束
  [
    new RegExp(`(${HOUR})([^点，,]{1,20})[，,\\s]*(?:大概|差不多)?到?(${HOUR})(?:结束|散会|下课|完事)`, 'g'),
    (_, from, what, to) => `${from}到${to}${what}`,
  ],
  [/(?<![\d/])(1[0-2]|0?[1-9])\/(3[01]|[12]\d|0?[1-9])(?![\d/])/g, (_, month, date) => `${month}月${date}日`],
  [/([今明])晚\s*(?=(?:1[3-9]|2[0-3])[:：点])/g, (_, day) => `${day}天`],
  [/(?:下午|傍晚|晚上)\s*(?=(?:1[3-9]|2[0-3])[:：点])/g, () => ''],
  [/(?<=[天周月年时钟期拜头])[以之]后/g, () => '后'],
  [
    new RegExp(`再?过((?:半|${NUMBER})个?(?:半?小时|半?钟头|分钟|天|周|星期|礼拜|月))后?`, 'g'),
    (_, span) => `${span}后`,
  ],
  [/([一两三])刻钟/g, (_, count) => `${15 * readNumber(count!)}分钟`],
  // 差五分钟八点 · 八点差五分
  [
    new RegExp(`差(${NUMBER})分钟?(${NUMBER})点|(${NUMBER})点差(${NUMBER})分钟?`, 'g'),
    (_, before, late, hour, less) => `${readNumber(late ?? hour!) - 1}点${60 - readNumber(before ?? less!)}分`,
  ],
  // 八分钟喊我
  [
    new RegExp(
      `(?<!提[前早][\\d一二两三四五六七八九十]{0,2})((?:半|${NUMBER})个?(?:小时|钟头|分钟))(?=(?:[，,]?到(?:点|时候?)?)?(?:[叫喊催]我|提醒我))`,
      'g',
    ),
    (_, span) => `${span}后`,
  ],
  [/([今明后])儿个?|([今明后])(?=晚上)/g, (_, day, evening) => `${day ?? evening}天`],
  [/中午\s*(?=(?:[12一两]|1[34])[点:：])/g, () => '下午'],
  // 暖一点的白
  [/(?<=[暖冷大小快慢高低亮暗淡深浅松紧长短软硬多少好开])一点/g, () => '一些'],
  [/八月十五(?=[^]*(?:月饼|团圆|赏月))/g, (today) => asDate(namedDay('中秋', today)!)],
  [/下个?月的?今天/g, (today) => asDate(dateIn(monthAfter(today, 1), today.slice(8)))],
  // 快十二点的时候提醒我做饭
  [new RegExp(`快到?(?=${HOUR}钟?(?:的?时候?|[，,]?(?:提醒|[叫喊催]我)))`, 'g'), () => ''],
  // 九点过五分
  [new RegExp(`点过(${NUMBER})分`, 'g'), (_, minutes) => `点${String(readNumber(minutes!)).padStart(2, '0')}分`],
  // 下午三四点: the earlier of both
  [
    /(?<![周期拜])(?:([一])二|([两二])三|(三)四|(四)五|(五)六|(六)七|(七)八|(八)九)(?=点)/g,
    (_, ...found) => found.slice(0, 8).find(Boolean)!,
  ],

  // 八点一定要叫我 is no minute past eight.
  [/点(?=[一两三]?[片粒颗次杯顿碗支])|点(?=一[定下起直个]|二手|三轮)/g, () => '点，'],
  // 4点1on1
  [/点(?=\d{0,2}[a-z])/gi, () => '点，'],
  [/(?:大?半夜|深夜|夜里)(?=[1-5一二两三四五]点)/g, () => '凌晨'],
  [/大?半夜|(?:深夜|夜里)(?=\d|[一二两三四五六七八九十]+点)/g, () => '晚上'],
  [/点一刻/g, () => '点15分'],
  [/点三刻/g, () => '点45分'],
  [/点半钟/g, () => '点半'],
  [/(?<![今明昨当前后])([早晚])(?=\d|[一二三四五六七八九十]+点)/g, (_, part) => `${part}上`],
  [/(今天|明天|后天)一大?早(?:上)?/g, (_, day) => `${day}早上`],
  [/(一|两|三|\d)个半(?:小时|钟头)(?=之?后)/g, (_, hours) => `${readNumber(hours) * 60 + 30}分钟`],
  [/(\d+)\.5个?小时(?=之?后)/g, (_, hours) => `${Number(hours) * 60 + 30}分钟`],
  [new RegExp(`(${NUMBER})个?(?:周|星期|礼拜)(?=之?后)`, 'g'), (_, weeks) => `${readNumber(weeks) * 7}天`],
  [
    /(上上|上|下下|下|这个?|本)?个?(?:周|星期|礼拜)([一二三四五六日天])/g,
    (today, week, name) => {
      const day = dayAfter(mondayOf(today), '一二三四五六日'.indexOf(name!.replace('天', '日')))
      const weeks = { 上上: -2, 上: -1, 下: 1, 下下: 2 }[week ?? ''] ?? (!week && day <= today ? 1 : 0)
      return asDate(dayAfter(day, 7 * weeks))
    },
  ],
  [
    /(下)?(?:这|本)?个?周末/g,
    (today, next) => {
      const saturday = dayAfter(mondayOf(today), next ? 12 : 5)
      return asDate(saturday < today ? today : saturday)
    },
  ],
  [
    /([明后])年(?=[\d一二三四五六七八九十]+月)/g,
    (today, year) => `${Number(today.slice(0, 4)) + (year === '明' ? 1 : 2)}年`,
  ],
  [
    /(\d{4}年)([\d一二三四五六七八九十]+)月(?!\d|[一二三四五六七八九十]+[日号])/g,
    (_, year, month) => `${year}${month}月1日`,
  ],
  [
    new RegExp(`下个?月(?:(${NUMBER})[号日]|([底末]))?`, 'g'),
    (today, date = '1', end) => {
      const month = monthAfter(today, 1)
      return asDate(end ? lastOfMonth(month) : dateIn(month, date))
    },
  ],
  [new RegExp(`(?:这个?|本)月(${NUMBER})[号日]`, 'g'), (today, date) => asDate(dateIn(today, date!))],
  [
    new RegExp(`(?<![年\\d一二三四五六七八九十])(${NUMBER})月[底末]`, 'g'),
    (today, number) => {
      const year = Number(today.slice(0, 4)) + (readNumber(number!) < Number(today.slice(5, 7)) ? 1 : 0)
      return asDate(lastOfMonth(`${year}-${String(readNumber(number!)).padStart(2, '0')}-01`))
    },
  ],
  [/(?:这个?|本)?月(?:的?最后一天|[底末])/g, (today) => asDate(lastOfMonth(today))],
  [/(?:([今明])年?)?年[底末]/g, (today, year) => `${Number(today.slice(0, 4)) + (year === '明' ? 1 : 0)}年12月31日`],
  [
    new RegExp(`(?<![月\\d一二三四五六七八九十])(${NUMBER})${OF_MONTH}`, 'g'),
    (today, date) => asDate(nextWithDate(today, readNumber(date))),
  ],
]

export const mondayOf = (day: string) => dayAfter(day, -((new Date(day).getUTCDay() + 6) % 7))

/** "有一点累", "调大一点" and "第三点" name no hour. */
const NO_HOUR = /[有第差早晚快慢多少大小高低好轻重亮暗长短近远]$/
const PART_OF_DAY = /(早上|早晨|上午|中午|下午|傍晚|晚上|夜里|凌晨|晚)$/
const NOON = /中午(?![饭餐休])/
const ONLY_PART = /^(?:早上|早晨|上午|中午|下午|傍晚|晚上)$/
/** 收工给我妈回个电话，十一点吧 */
export const AFTER_WORK = '收工|收摊|打烊|下班|放学|晚饭|睡前'
const LATE_BEFORE = new RegExp(`(?:下午|傍晚|晚上|[今明]晚|${AFTER_WORK})(?!.*(?:早|上午|大?[今明后]天|提醒)).*${HOUR}`)
/** 刚下夜班，我睡会儿，两点把我喊起来 */
const NAP = /[睡眯躺歇](?:一?会儿?|一下|一觉|[\d一二三四五六]+(?:分|十))|午[睡休]|补觉/
/** 十一点催我上床 */
const ENDS_DAY =
  /^(?!.*(?:早上|上午|中午|午睡|午休|夜班|[叫喊弄]醒)).*(?:[叫喊催]|提醒)我[^，,。]{0,3}(?:收工|收摊|打烊|上床|去?睡|关灯)/
/** 我想四点五十起 · 三点二十就得起 */
export const GETS_UP = new RegExp(
  `起床|早点?起(?!来)|[叫喊弄]醒|(?<!提)醒我|我(?:叫|喊)?起来|${HOUR}(?:就|得|要|必须)*起来?(?=$|[，,。吧])`,
)
/** 明天六点半叫我，要赶车: on another day than today one is called to get up. */
const CALLED_EARLY =
  /[叫喊]我(?:一[下声])?(?=$|[，,。吧])|早点?(?:去|到|走|出[门发])|赶(?:车|早|集|海|飞机|高铁|火车|大巴)|去机场|出车|钓鱼|爬山/
const EARLY = new RegExp(
  `${GETS_UP.source}|起来|早起|晨跑|早饭|早餐|日出|早班|早会|早自习|早读|早课|到校(?!门)|头班|班车|校车|早市|出摊`,
)
/** Where only the part of the day is named. */
const USUAL_HOURS: readonly [part: string, hour: string][] = [
  ['早上', '08:00'],
  ['早晨', '08:00'],
  ['上午', '10:00'],
  ['下午', '15:00'],
  ['傍晚', '18:00'],
  ['晚上', '20:00'],
]
const AFTERWARDS =
  /^(?:[点钟]|来钟|多钟|多(?=[，,提叫喊])|出头|整(?!理)|左右|前后(?!左右)|之?前|以前|[之以]后|[之以]内|的?时候?(?!间)|[，,、的]|\s)+/

const BARE_WEEKDAY = /(?<![上下这本每个])(?:周|星期|礼拜)[一二三四五六日天]/

const two = (number: number) => String(number).padStart(2, '0')
const dayIn = (at: ParsedComponents) => `${at.get('year')}-${two(at.get('month')!)}-${two(at.get('day')!)}`
const hasDay = (at: ParsedComponents) => at.isCertain('day') || at.isCertain('weekday')
/** "3 天后" is reckoned from today, so nothing in it is certain for the reader. */
const isLater = ({ text }: ParsedResult) => text.endsWith('后') && !/^大?后/.test(text)

/** `usual` is the day that is meant where none is named. */
export function readWhen(said: string, clock: UserClock, usual?: string): When {
  const [today, now] = [clock.day(), clock.time()]
  const text = OTHERWISE.reduce(
    (words, [from, to]) => words.replace(from, (_, ...groups: string[]) => to(today, ...groups)),
    said,
  )
  // The reader counts from the clock of this computer: it is given the user's as if it were that.
  const found = zh.hans.parse(text, new Date(`${today}T${now}:00`), { forwardDate: true })
  const when: When = { rest: '' }
  let hour: ParsedResult | undefined
  let rest = ''
  let end = 0
  for (const result of found) {
    const { start, index } = result
    // 二十六十月周三 is read as a month that no calendar has, 三十十月三 as one of the year 310.
    if (Number.isNaN(Date.parse(`${dayIn(start)}T00:00:00Z`))) continue
    // 老婆那天夜班 is of no night in particular.
    if (result.text === '夜') continue
    const isLittle = text
      .slice(index)
      .replace(/^[，,]/, '')
      .startsWith('一点点')
    // 老大18:00钢琴课 has one all the same.
    // 早上别太早，九点半叫我
    const isOther = !/:|^[，,]/.test(result.text) && !hasDay(start) && NO_HOUR.test(text.slice(0, index))
    const isHour = start.isCertain('hour') && !isLittle && !isOther
    const isNew = (isHour && !hour) || ((hasDay(start) || isLater(result)) && !when.day)
    if (!isNew) continue
    // The reader takes the mark before an hour for a part of it.
    rest += text.slice(end, index) + (index > 0 && /^[，,]/.test(result.text) ? '，' : '')
    end = index + result.text.length
    // "下午" alone is that of the day which is meant.
    if (isLater(result) || (hasDay(start) && !ONLY_PART.test(result.text))) {
      const day = dayIn(start)
      // The reader takes today's date for that of next year once it is past noon.
      when.day = !start.isCertain('year') && day.slice(5) === today.slice(5) ? today : day
    }
    if (isHour) hour = result
    else {
      const [part = ''] = PART_OF_DAY.exec(result.text) ?? []
      if (part === '中午') when.time = '12:00'
      else rest += part === '晚' ? '晚上' : part
    }
    end += AFTERWARDS.exec(text.slice(end))?.[0].length ?? 0
  }
  when.rest = (rest + text.slice(end)).replace(/\d{4}年(?=\d+月\d+日)/g, '')
  // 周三中午约票: the reader has the day alone.
  if (!hour && when.day && !when.time && NOON.test(when.rest)) {
    when.time = '12:00'
    when.rest = when.rest.replace(NOON, '')
  }
  if (hour) {
    const at = hourOf(hour, when.day ?? usual, { today, now, said })
    // "周四下午两点", said on a Thursday evening, is that of next week.
    const isOver = at.day === today && !!at.time && at.time <= now && BARE_WEEKDAY.test(said)
    return { ...when, ...at, ...(isOver && { day: dayAfter(today, 7) }) }
  }
  // 上午第二节课前 has an hour that only the user knows.
  const [, about] = USUAL_HOURS.find(([part]) => when.rest.includes(part) && !/第.{1,2}节/.test(when.rest)) ?? []
  return { ...when, ...(about && !when.time && { about }) }
}

/** What people mean by an hour: "三点" is in the afternoon, "八点" the next one to come. */
function hourOf(
  result: ParsedResult,
  named: string | undefined,
  { today, now, said }: { today: string; now: string; said: string },
): Pick<When, 'day' | 'time' | 'endTime'> {
  const { start, end, text } = result
  const shown = (hours: number, at: ParsedComponents) => `${two(hours)}:${two(at.get('minute') ?? 0)}`
  if (isLater(result)) return { day: dayIn(start), time: shown(start.get('hour')!, start) }
  let hours = start.get('hour')!
  const isCalled =
    !!named && named > today && (hours === 5 || hours === 6) && CALLED_EARLY.test(said) && !/下午|傍晚|晚/.test(said)
  // 一点半左右叫醒我, said in the morning
  const isNap = !named && hours > 0 && hours < 4 && now > '06' && shown(hours + 12, start) > now
  const isOpen =
    !isCalled &&
    !start.isCertain('meridiem') &&
    hours < 12 &&
    !/0\d[:：]/.test(text) &&
    (!EARLY.test(said) || NAP.test(said) || /夜班|大夜/.test(said) || isNap) &&
    !(hours > 4 && /[明后]早|(?:早[上晨]|清[早晨])(?!.*(?:下午|傍晚|晚上))/.test(said))
  if (
    isOpen &&
    hours > 0 &&
    (hours < 7 || ((named ?? today) === today && shown(hours, start) <= now && shown(hours + 12, start) > now))
  )
    hours += 12
  // 后天晚上跟闺蜜看电影，七点四十的
  if (isOpen && hours < 12 && (LATE_BEFORE.test(said) || (hours > 6 && ENDS_DAY.test(said)))) hours += 12
  const isMidnight = hours % 12 === 0 && /[晚夜]/.test(text)
  if (isMidnight) hours = 0
  const time = shown(hours, start)
  const day = dayAfter(named ?? (time > now || isMidnight ? today : dayAfter(today, 1)), isMidnight ? 1 : 0)
  if (!end?.isCertain('hour')) return { day, time }
  const ends = shown(end.get('hour')!, end)
  const endTime = ends > time ? ends : shown(end.get('hour')! + 12, end)
  return { day, time, ...(endTime > time && endTime < '24' && { endTime }) }
}

/** "改到周四" of what stands next week means the Thursday of that week. */
export function inSameWeek(day: string, said: string, before: string): string {
  // 改到18号, of what stands on the 8th of next month
  const date = `${before.slice(0, 8)}${day.slice(8)}`
  if (/(?<![月\d])\d{1,2}[号日]/.test(said) && !/月/.test(said) && date > day) return date
  const monday = mondayOf(before)
  return BARE_WEEKDAY.test(said) && day < monday ? dayAfter(day, daysBetween(mondayOf(day), monday)) : day
}

/** 下周二学校来检查，周一要搞干净; but 下周二要交，周日提醒我写 means the Sunday before. */
export function besideEvent(day: string, said: string, event: string, isReminder: boolean): string {
  const near = inSameWeek(day, said, event)
  return isReminder && near > event ? day : near
}

/** "改成七点" of what stands at 18:30 means the evening. */
export function inSameHalf(time: string, said: string, before: string | null | undefined): string {
  const isOpen = before && before >= '12' && time < '12' && !/早|上午|凌晨|0\d[:：]/.test(said)
  return isOpen ? `${Number(time.slice(0, 2)) + 12}${time.slice(2)}` : time
}

/** 4点50起床，5点40点名: whichever of both comes first after the one before it. */
export function hourAfter(time: string, said: string, before: string): string {
  if (time < before) return inSameHalf(time, said, before)
  const early = `${two(Number(time.slice(0, 2)) - 12)}${time.slice(2)}`
  return time >= '12' && early > before && !/中午|下午|傍晚|晚|1[2-9][:：点]|2\d[:：点]/.test(said) ? early : time
}
