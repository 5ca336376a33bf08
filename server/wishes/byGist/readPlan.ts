/** What is to be done, and when, out of a sentence with reasons and asides. */
import { clauseAbout } from '../../gist/gistOf.ts'
import { dayAfter } from '../../userClock.ts'
import { piecesOf } from '../likeliest.ts'
import { namedDay } from '../namedDay.ts'
import { DAY, EDGES, HOUR, NUMBER, PART_OF_HOUR } from '../phrases.ts'
import { readMinutes } from '../readMinutes.ts'
import { titleOf, type Told } from '../readTasks.ts'
import { AFTER_WORK, besideEvent, GETS_UP, mondayOf, monthAfter, readNumber, readWhen, type When } from '../readWhen.ts'
import { minutesOf, shift, usualHour } from '../usualHour.ts'
import type { Hearing } from '../Wish.ts'

/**
 * Non-capturing, so that it can be set into larger patterns without shifting their group numbers.
 */
const ME = '(?:我们?|俺们?|咱们?|额|偶|阿拉)'
// 提醒我下楼
const ONCE = '(?:[一两三几][声下遍]|[声下](?=$|[\\s，,。吧哈哦啊嘛])|哈|哦|句)*'
/** 三点半喊我一声 · remind 我一下 · 别让我睡过了 */
export const ASKS_TO_REMIND = new RegExp(
  `(?:提醒|提示|提|叫|喊|催催?|通知|招呼|告诉|吱|戳|敲|拍|call|ping|push|remind|踢)(?:一?[声下]|到|\\s)*${ME}${ONCE}|[跟和给]${ME}(?:说|提|讲|吱)${ONCE}|讲${ME}一[下声]|(?:提醒|告诉|招呼|(?<![跟和][^，,我]{0,2}[^，,我])说|喊|叫|吱|提示|通知)一?[声下](?=$|[，,。吧呗好行哈哦嘛])|(?:别|不要|莫|唔好|甭|不能)(?:让|叫|给)?${ME}?(?:又|再)?(?:忘|漏|误|迟到|错过|睡过)[^，,]{0,4}|把${ME}(?:叫|喊|弄|拍|摇)(?:起来|起床|醒)|[叫喊弄吵]醒${ME}|问问?${ME}(?:一[声下]|(?=吃|有没有))|(?<=你)问问?我(?=[^，,]{1,8}(?:样|没|完|好)了?(?:$|[，,。]))|(?:设|定|来)个?闹[钟铃]|闹[钟铃](?:定|设|调)?(?:个|到|在)?|帮忙提醒|再?[叫喊](?=吧?$)|提醒(?=$|[，,。！!])`,
  'gi',
)
/** 提前一个小时 · 早半小时 · 前一天晚上 · 头天晚上 */
const AHEAD = new RegExp(
  `(?:(?:提[前早]|早点?|[之以]?前)(?:个)?((?:半|几|${NUMBER})个?半?(?:小时|钟头|分钟|刻钟|天|晚|周|星期|礼拜|月))|头一?天)(?:的?(?:晚上|早上|下午))?(?:就|再)*`,
)
/** 前一天晚上八点 · 前一晚十点 */
const partOfDay = (ahead: string) => /早上|下午/.exec(ahead)?.[0] ?? (ahead.includes('晚') ? '晚上' : '')

/**
 * Clauses of courtesy, excuse or complaint. partsOf drops them unless they also ask for a reminder
 * or match FORGOT, which may hold the task itself.
 */
const ASIDE =
  /^(?:请问|想起来|差点忘|突然想|刚想|不好意思|抱歉|救命|快|急|喂|好不好|行不行|得唔得|好伐|可以吗|谢+谢*|唔该|拜托|麻烦|辛苦|pls|please|thanks?|btw|对了|那个|嗯+|哎+|唉|哈+)+[了啦您你]*$|^(?:我)?(?:真的?|老是|总是|成日|肯定|怕|上次|上回|快到.{1,3}了$|不然|要不然?|免得|省得|因为|去年|最近|好像|这记性)|记性|老师说(?!.*[带交])|(?:忘|哭|漏|误)[^，,]{0,6}$/i
/** What happens else: 起不来要被点名了 */
export const OR_ELSE = /^(?:起不来|要?被(?:骂|点名|扣|罚))/
/**
 * Only the opener is cut and the task behind it stays: 我怕忘了订位 becomes 订位. The lookahead asks for
 * two more characters, so a bare 忘了 does not match.
 */
const FORGOT = /^我?(?:老是|总是?|老|别|怕|又)*忘[了记](?=.{2})/
const FILLING =
  /^(?:所以|然后|那|就|这[次回]|到时候?|到点|前?一天|晚上|早上|你|您|侬|恁|小汐|请|麻烦|劳烦|唔该|帮我?|给我?|替我?|能不能|能否|可以|可不可以|记得|一定|千万|务必|要|得|必须|还|也|再|我|俺|把|先|有|来|是|在)+|(?:你|您|侬|帮我?|给我?|替我?|记得|的时候|安排上|之前|以前|一下|一声|好吗|好不好|行吗|可以吗|好伐|吧|呗|啊|呀|哦|哈|嘛|嘞|喽|跟|吗|了|pls|please)+$/gi

/**
 * One clause as read. said is its wording after FORGOT is cut and is later compared with other
 * clauses; title is empty when the clause names nothing to do, and readPlan's choices rest on
 * that.
 */
interface Part extends When {
  said: string
  asks: boolean
  title: string
}

/**
 * Gives an empty string for a single character or for words without any piece of meaning, so that
 * callers can test the title for truth.
 */
const nameOf = (words: string) => {
  const bare = words
    .replace(/\s+/g, ' ')
    .replace(EDGES, '')
    .replace(FILLING, '')
    .replace(FILLING, '')
    .replace(EDGES, '')
  const title = titleOf(bare)
  return title.length > 1 && piecesOf(title).length ? title : ''
}

/** Says what is to be done, and nothing of how one is to be reminded. */
export const isThing = (title: string): boolean =>
  piecesOf(title).length > 0 &&
  !/^(?:半|[\d一二两三四五六七八九十]+)个?(?:半?小时|钟头|分钟|天|次|遍|页|公里|步)$/.test(title) &&
  !/^(?:上午|下午|早上|晚上|中午|谢+|到时候?)$/.test(title) &&
  !/^一[声下次遍]|(?<![跟和给](?!我)[^，,]{1,8}[说讲])一声$|存一?下$|^去?[买取拿做办弄]$/.test(title) &&
  title.search(ASKS_TO_REMIND) < 0 &&
  !AHEAD.test(title)

/**
 * Whitespace splits only between Han characters or digits, or after hh, so English words stay
 * together. 、 does not split, which readList needs to find its lists. Blank text gives an empty
 * array.
 */
export const clausesOf = (text: string): string[] =>
  text
    .split(/[，,。！!；;?？\n]+|(?<=[\p{Script=Han}\d]|hh)\s+(?=[\p{Script=Han}\d])/u)
    .map((each) => each.trim())
    .filter(Boolean)

/**
 * Clauses must be read from left to right, because the day found in one is handed to the next
 * through before.
 */
export function partsOf({ clock, today }: Hearing, clauses: readonly string[]): Part[] {
  let before: string | undefined
  let isVague = false
  return (
    clauses
      .filter(
        (said) => FORGOT.test(said) || (!ASIDE.test(said) && !OR_ELSE.test(said)) || said.search(ASKS_TO_REMIND) >= 0,
      )
      // 我怕忘了订位
      .map((said) => said.replace(FORGOT, ''))
      .map((said) => {
        // Words of advance are reduced to their part of the day before the time is read: 前一天晚上八点
        // is read as 晚上八点, and 提前一小时 vanishes, so its number is not taken for an hour.
        const when = readWhen(said.replace(AHEAD, partOfDay), clock, before)
        // 月底之前把总结写了，周五提醒我
        if (when.day && before && !isVague)
          when.day = besideEvent(when.day, said, before, said.search(ASKS_TO_REMIND) >= 0)
        // Only today or a later day is carried on. A day from 月底 or 年底 is marked vague, which
        // keeps besideEvent from moving the next named day to fit it.
        if (when.day && when.day >= today) [before, isVague] = [when.day, /[月年][底末]/.test(said)]
        return {
          ...when,
          said,
          asks: said.search(ASKS_TO_REMIND) >= 0,
          title: nameOf(when.rest.replace(ASKS_TO_REMIND, ' ')),
        }
      })
  )
}

/**
 * A clause that matches has already said which half of the day it means, so the helpers that swap
 * morning and evening leave its hour alone.
 */
const IS_PLAIN_HOUR = /早|上午|中午|下午|傍晚|晚|凌晨|夜|(?:1[3-9]|2[0-3])[:：点]/
/**
 * Works by position and needs a zero-padded HH:MM. 05:30 becomes 17:30, 17:30 becomes 05:30 and
 * 12:00 becomes 00:00.
 */
const inOtherHalf = (time: string) => `${String((Number(time.slice(0, 2)) + 12) % 24).padStart(2, '0')}${time.slice(2)}`
/** 七点的高铁，六点叫我: the hour, of morning or evening, that lies nearest to the other. */
export function nearestHour(time: string, said: string, other: string | null | undefined): string {
  if (!other || IS_PLAIN_HOUR.test(said)) return time
  // 夜里十二点抄表，十一点五十叫我
  const distance = (each: string) => {
    // Measured around the clock. Against 00:00, 11:50 is 710 minutes away, but 23:50 is 1430 one
    // way and 10 the other, so 23:50 wins.
    const apart = Math.abs(minutesOf(each) - minutesOf(other))
    return Math.min(apart, 1440 - apart)
  }
  // On a tie the hour stays as read: 06:00 beside 12:00 is six hours off either way.
  return distance(inOtherHalf(time)) < distance(time) ? inOtherHalf(time) : time
}

/** 五点半叫我: whichever of both comes first. */
function nextHour(time: string, { clock, today }: Hearing): { date: string; time: string } {
  // Four candidates: both halves of today and of tomorrow. At 18:00, 五点半 has missed 05:30 and
  // 17:30 and becomes 05:30 tomorrow. Tomorrow's pair keeps the list from running empty.
  const moments = [today, dayAfter(today, 1)].flatMap((date) =>
    [time, inOtherHalf(time)].map((each) => ({ date, time: each })),
  )
  const at = (each: { date: string; time: string }) => clock.at(each.date, each.time)
  return moments.filter((each) => at(each) > Date.now()).sort((a, b) => at(a) - at(b))[0]!
}

/** 初八 · 清明 · 这周 · 这个月内 */
export function roughDay(text: string, today: string): string | undefined {
  const [, which] = /([这本下])个?(?:周|星期|礼拜)(?![一二三四五六日天末\d])/.exec(text) ?? []
  // Counted from this week's Monday: 这周 gives its Sunday (+6), 下周 the Monday after (+7), and 下周内
  // the Sunday of that week (+13). A week followed by a weekday was ruled out by the pattern
  // above.
  if (which) return dayAfter(mondayOf(today), which !== '下' ? 6 : /(?:周|星期|礼拜)[之以]?内/.test(text) ? 13 : 7)
  if (/这[两几]天/.test(text)) return dayAfter(today, 1)
  if (/[这本]个?月(?:[内里底末]|之内|以内|就?[得要])/.test(text)) return dayAfter(monthAfter(today, 1), -1)
  // Seasons and long holidays give no day at all and are not passed on to namedDay.
  return /过年|春节|开学|寒假|暑假|新年/.test(text) ? undefined : namedDay(text, today)
}

const POINTS = /新的|[他她它]|[那这][个条件]|[说讲]$|告诉[^，,]{1,4}$|^[弄搞办做结付交][掉完好]$/
/**
 * Used when a reminder is asked for a later day and neither the words nor usualHour suggest an
 * hour.
 */
const MORNING = '09:00'

/**
 * Tested only when no reminder is asked for; a request stands even if it tells of yesterday.
 */
const PAST = /那天(?!.*[去要得把买])|昨[天晚]|前天|上周(?!的)|梦见|结果|最后/
const LONGEST = 40
const OF_DAY = new RegExp(`(?:${DAY}|今天|今晚|[明后]早|[明后]晚)的?`)

/**
 * readAhead supplies the measures in ahead; readPlan adds hour and what from the asking clauses,
 * as empty strings where they say nothing.
 */
export interface Plan extends Told {
  /** What stands beside the asking: 别让我忘了跟我妈讲 */
  asked?: string
  /** What is said of an earlier reminder: 提前一小时 */
  ahead?: { days: number; minutes: number; isEvening: boolean; hour: string; what: string }
}

export function readAhead(text: string): Omit<NonNullable<Plan['ahead']>, 'hour' | 'what'> | undefined {
  const [said = '', span = ''] = AHEAD.exec(text) ?? []
  if (!said) return undefined
  // 头天 leaves span empty, which counts as one; with the unit below it makes one day.
  const [, count = '一'] = /^(半|几|[\d一两二三四五六七八九十]+)/.exec(span) ?? []
  const days = !span || /[天晚]/.test(span) ? 1 : /周|星期|礼拜/.test(span) ? 7 : span.endsWith('月') ? 30 : 0
  const number = { 半: 0.5, 几: 3 }[count] ?? readNumber(count)
  // 半个月 is 30 × 0.5 = 15 days, and 半天 rounds up to 1. Hours and minutes leave days at 0 and go
  // into minutes.
  return { days: Math.round(days * number), minutes: readMinutes(span).minutes ?? 0, isEvening: /晚/.test(said) }
}

/** 明早要带颜料，六点二十喊我: the hour of a plan by what goes with it. */
const inMorning = (time: string, said: string, text: string) =>
  !IS_PLAIN_HOUR.test(said) &&
  /[明后]早|早上|一早|早起/.test(text.slice(0, text.indexOf(said))) &&
  // 明早要送货，四点他就出车，三点五十叫我
  (time >= '16' || ((text.match(HOURS)?.length ?? 0) > 1 && !/[中下]午|晚/.test(text))) &&
  time >= '13' &&
  time < '24'
    ? inOtherHalf(time)
    : time

/** 下周一练车，六点半就得到，五点二十叫我 */
const SETS_OUT = /^(?!.*(?:下午|晚|放学|下班|接)).*(?:得到|要到|集合|赶[早车]|一早|排队)/
/**
 * Only words before the clause count, and everything up to the last 早上 or 上午 is cut first.
 * 今晚夜班，十一点 turns 11:00 into 23:00, but after 明天上午补觉 an 十一点半 stays in the morning. Hours before
 * 06:00 are kept as the small hours.
 */
const IN_EVENING = new RegExp(`今晚|晚上|夜班|${AFTER_WORK}`)
/** 今晚夜班，十一点要去巡楼 */
const inNight = (time: string, said: string, text: string) =>
  !IS_PLAIN_HOUR.test(said) &&
  // 今晚值班，明天上午补觉，十一点半叫我
  IN_EVENING.test(text.slice(0, text.indexOf(said)).replace(/^[^]*(?:早上|早晨|上午)/, '')) &&
  time < '12' &&
  time >= '06'
    ? inOtherHalf(time)
    : time

/**
 * Global so that match returns every hour for counting. Tests go through NAMES_HOUR, which has no
 * g flag and so keeps no lastIndex between calls.
 */
const HOURS = new RegExp(HOUR, 'g')
export const NAMES_DAY = new RegExp(`${DAY}|[明后][早晚]`)
export const NAMES_HOUR = new RegExp(HOUR)
const DAYS = new RegExp(`${DAY}|今晚`, 'g')
/** 三点半接娃，三点提醒 · 后天体检，头天晚上告诉我: the reminder has a time of its own. */
export function isTimedApart(text: string): boolean {
  const [hours, days] = [HOURS, DAYS].map((named) => text.match(named)?.length ?? 0) as [number, number]
  return (
    text.search(ASKS_TO_REMIND) >= 0 &&
    (hours > 1 ||
      days > 1 ||
      // 娃明天要带纸盒子，晚上提醒我找一个
      (days === 1 && !hours && /(?:要[带交]|考).*[，,\s](?:你|今天)?晚上/.test(text)) ||
      /头一?天/.test(text) ||
      (!hours && usualHour(text) !== undefined))
  )
}

/** 三点十分喊我一声 */
const CALLED_AT = new RegExp(`${HOUR}[^，,\\d]{0,2}[叫喊催]我`)
/** 四点去装货你三点二十叫我 */
const ASKED_AT = new RegExp(
  `(?<=[^，,\\s午晚早上晨夜周期拜\\d一二两三四五六七八九十])(?:那就)?[你您]?(${HOUR}[叫喊催]我)`,
  'g',
)

/** 我要是睡着了你喊我一声，七点二十五吧 */
const HOUR_LAST = new RegExp(
  `(^|[，,。])((?:(?!${HOUR})[^，,。])*(?:提醒|[叫喊催])我(?:(?!${HOUR})[^，,。])*)[，,](${PART_OF_HOUR}?${HOUR})吧?[。！!]*$`,
)

/** 周六有个新娘妆，我三点二十就得起 · 明天得早点起，五点半 */
function readWaking(parts: readonly Part[], { clock, today, text }: Hearing): Plan | undefined {
  // 周四夜班，下午补觉怕睡过头，五点半叫我
  const isByDay = /(?:下午|中午|白天)[^，,。]{0,4}(?:睡|眯|躺)|午[睡休]|补觉/.test(text)
  // 闹钟定个五点四十五
  const isAlarm = ({ said, time, title }: Part) =>
    !!time && !title && /闹[钟铃]/.test(said) && !/[上下中]午|晚/.test(said)
  const isCalled = ({ said, time, title, asks }: Part) => isByDay && asks && !!time && !title && /[叫喊催]/.test(said)
  const waking = parts.find((part) => GETS_UP.test(part.said) || isAlarm(part) || isCalled(part))
  // The waking must be asked for or told as one's own wish. Another person, a child or a closing 了
  // means it is not the speaker's plan to get up.
  if (!waking || (!waking.asks && !/^我|[要得想]/.test(waking.said)) || /[他她娃]|孩子|了$/.test(waking.said))
    return undefined
  // A waking clause without an hour takes the first hour that stands without a task, as in
  // 明天得早点起，五点半, and keeps its own day if that part has none.
  const { time, day = waking.day } = waking.time ? waking : (parts.find((part) => part.time && !part.title) ?? waking)
  if (!time || (day && day < today)) return undefined
  // Afternoon hours are turned to morning, 15:20 to 03:20, unless the clause says 下午 or 晚. For a
  // nap by day it goes the other way: 05:30 becomes 17:30.
  const isEarly = !isByDay && time >= '12' && !/下午|晚/.test(waking.said)
  const isLate = isByDay && time < '09' && !IS_PLAIN_HOUR.test(waking.said)
  const early = isEarly || isLate ? inOtherHalf(time) : time
  const isGone = clock.at(day ?? today, early) <= Date.now()
  return { title: '起床', date: isGone ? dayAfter(today, 1) : day, time: early }
}

/** 我一点要到 */
export const LEAVES = /(?:到|出门|出发|动身|走)[了吧]?$/
/** 六点关门 · 五点前: the hour by which it must be done. */
export const IS_DUE = /点(?:半|钟|[\d一二三四五十]{1,3}分?)?(?:[之以]前|前(?!台))|关门|打烊|截止|停止|最[晚迟]/

/**
 * Waking is settled first. Otherwise the task, its hour, its title and its day are chosen in that
 * order, each resting on the one before. Returns undefined when nothing is to be done or the
 * matter is already over.
 */
export function readPlan(hearing: Hearing): Plan | undefined {
  const { today, clock } = hearing
  // 四点去装货你三点二十叫我 gets a comma before 三点二十, so each hour has its clause. An hour said last is moved
  // before the request. HOUR and PART_OF_HOUR must bring no capture groups, or $3 would point
  // elsewhere.
  const text = hearing.text.replace(ASKED_AT, '，$1').replace(HOUR_LAST, '$1$3$2')
  // search rather than test, because ASKS_TO_REMIND is global and test would carry its lastIndex
  // from one text to the next.
  const ahead = text.search(ASKS_TO_REMIND) < 0 ? undefined : readAhead(text)
  const parts = partsOf(hearing, clausesOf(text))
  const waking = readWaking(parts, hearing)
  if (waking) return waking
  const isToCome = ({ day, time, about }: Part) => (day ? day >= today : !!(time ?? about))
  const asking = parts.filter(({ asks }) => asks)
  const others = parts.filter(({ asks }) => !asks)
  // 头天晚上八点告诉我别再吃东西了: hour and words of the reminder, not of what it is for.
  const reminder = ahead && others.some(isToCome) ? undefined : (asking.find(({ time }) => time) ?? asking[0])
  // What stands beside the hour of the reminder, or else what was told with a day, or what is to be done.
  const about = clauseAbout(others.flatMap(({ title, said }) => (title ? said : [])).join('，'), 'todo')
  // 下周四体育测试，周三晚上早点睡，提醒我
  const last = parts[parts.findIndex(({ asks }) => asks) - 1]
  // True when the request holds only the asking. Then the clause right before it, if it has a
  // title and a day, is what to be reminded of.
  const isBare = !!reminder && !asking.some(({ title, time, day }) => title || time || day)
  // Falls from the surest choice to the weakest: the words of the request, then tasks still to
  // come, and only at the end a title whose time is unknown or past.
  const thing =
    (isBare && last?.title && last.day ? last : undefined) ??
    (reminder && asking.find(({ title }) => title)) ??
    others.find((part) => part.title && part.said === about && isToCome(part)) ??
    others.find((part) => part.title && isToCome(part)) ??
    others.find(({ title, said }) => title && said === about) ??
    others.find(({ title }) => title)
  const event = others.find((part) => isToCome(part) && part.time) ?? others.find(isToCome)
  const when = reminder && isToCome(reminder) ? reminder : thing && isToCome(thing) ? thing : (event ?? reminder)
  // 周四加一节课，七点
  // 带我妈去拍片子，八点半就要到医院
  const isHour = ({ time: at, title: name }: Part) =>
    !!at && (!name || /^(?:就?[要得])?(?:到|出发|出门|集合|开始|关门|打烊|截止)/.test(name))
  const [timed, ...more] = parts.filter(({ time: at }) => at)
  // 浇水后天轮到我们家，早上九点开闸
  const only = timed && !more.length && when?.day === timed.day ? timed : undefined
  // Without a request, a missing hour may come from a clause about arriving or closing, 八点半就要到医院,
  // or from the only timed clause if it shares the day.
  const hour = when?.time || asking.length ? when : (parts.find(isHour) ?? only ?? when)
  // 一点半有客人来看房，我一点要到
  const leaving = asking.length
    ? undefined
    : others.find((part) => part.time && part !== hour && LEAVES.test(part.said))
  // The hour to leave goes before the hour of the event but is fitted to it: beside 13:30, 一点
  // becomes 13:00.
  const near = leaving
    ? nearestHour(leaving.time!, leaving.said, hour?.time)
    : hour?.time && (hour !== event ? nearestHour(hour.time, hour.said, event?.time) : hour.time)
  const isEarly = !!near && asking.length > 0 && !!when?.day && when.day > today && SETS_OUT.test(text)
  // The night reading comes first and the morning one works on its result. After 明早, an 18:20 for
  // 六点二十 is brought back to 06:20.
  const read = near && hour ? inMorning(inNight(near, hour.said, text), hour.said, text) : undefined
  // For a later day with an early start, 五点二十 read as 17:20 becomes 05:20. From 20:00 on the hour
  // is left as it is.
  const time =
    isEarly && read && read >= '16' && read < '20' && !IS_PLAIN_HOUR.test(hour!.said) ? inOtherHalf(read) : read
  const isOpen = time && !thing && !IS_PLAIN_HOUR.test(when!.said)
  // 明天早八，七点二十喊我
  const isDated = NAMES_DAY.test(text) && !!when?.day
  // An hour with no task and no half of the day named: a named day is kept as it is, otherwise the
  // next such hour from now is taken.
  const next = isOpen ? (isDated ? { date: when.day!, time } : nextHour(time, hearing)) : undefined
  // 顺丰四点来收件，三点半喊我: its own hour is a part of it.
  const keepsHour = thing && thing !== when && !!thing.time && thing.time !== time
  // A task with a different hour keeps it in the title, as 四点 in 顺丰四点来收件 when the reminder is at
  // half past three. With no task, a request between 04:00 and 08:59 is titled 起床, and any other
  // 时间到了.
  const bare = thing
    ? (keepsHour
        ? nameOf(thing.said.replace(OF_DAY, '').replace(ASKS_TO_REMIND, '')) || thing.title
        : thing.title
      ).slice(0, LONGEST)
    : asking.length && time
      ? (next?.time ?? time) >= '04' && (next?.time ?? time) < '09'
        ? '起床'
        : '时间到了'
      : ''
  // A closing 了 or 过, or a 才, speaks of something finished, unless the text also holds a word of
  // duty or another dated clause is still to come.
  const isOver =
    /[^要]了[啊呀]?$|才|过$/.test(thing?.said ?? '') &&
    !/要|得|该|必须|把|可以|能去/.test(text) &&
    !others.some((part) => part !== thing && part.day && isToCome(part))
  // 十一点十分才开始: what is over is no plan.
  if (!bare || (!asking.length && (PAST.test(text) || isOver))) return undefined
  const title = [thing && nameBefore(parts, thing, event, bare), bare, thing && moreOf(hearing, thing)]
    .filter(Boolean)
    .join('，')
    .slice(0, LONGEST)
  if (next) return { title, ...next }
  // 下午三点前要送去干洗，别让我忘了
  // 六点得去装货，别让我睡过头了
  const isDueBy = IS_DUE.test(hour?.said ?? '')
  // 三点半要起来熬汤 names the hour to get up.
  const isOverslept = /睡过/.test(text) && !/起/.test(hour?.said ?? '') && !next && !CALLED_AT.test(text)
  // A deadline, or a fear of oversleeping, moves the reminder an hour earlier. A stated advance
  // switches this off, so that the two are not added up.
  const isDue = !!time && !ahead && (isDueBy || isOverslept)
  // 驾照二月底到期，这个月得去换
  const [soon] = others.flatMap(
    ({ day: named, said }) => (!named && /[得要]/.test(said) && roughDay(said, today)) || [],
  )
  const named = when?.day ?? event?.day ?? roughDay(text, today)
  // In 驾照二月底到期，这个月得去换 the earlier limit wins over the expiry, but never over the day of a
  // requested reminder.
  const day = soon && named && soon < named && !asking.length ? soon : named
  const usual =
    asking.length && !ahead ? (when?.about ?? usualHour(text) ?? (day && day > today ? MORNING : undefined)) : undefined
  // If the hour before the deadline has gone by today, the deadline itself is used: at 14:30,
  // something due by 15:00 is set for 15:00 and not for 14:00.
  const isSoon = isDue && (!day || day === today) && clock.at(today, shift(time, -60)) <= Date.now()
  const at = isDue && !isSoon ? shift(time, -60) : (time ?? usual)
  // 早上交班要跟老刘讲, said at noon
  const passed = day ? day === today && !/今[天晚]/.test(text) && at : (when?.about ?? (time ? undefined : usual))
  // Moves a passed hour to tomorrow only if neither 今天 nor 今晚 was said. An hour without any day is
  // not judged here, and its date stays open.
  const isGone = !!passed && clock.at(today, passed) < Date.now()
  const told = asking.find((part) => part.title)
  // 作文明天要交，晚上九点戳我一下: in time for it.
  const isTonight =
    !!at &&
    at >= '17' &&
    !!event &&
    event !== when &&
    !event.time &&
    /[交带考穿用戴]|截止|没/.test(event.said) &&
    ![...asking, when].some((part) => NAMES_DAY.test(part?.said ?? '')) &&
    clock.at(today, at) > Date.now()
  // 晚上十二点前交作业
  const isDayBefore = isDue && !isSoon && !!at && at > time
  // For the date, tonight goes before tomorrow, and tomorrow before the day before. The last
  // applies when taking an hour off crosses midnight: 23:00 compares greater than 00:00, so the
  // date steps back by one.
  return {
    title: isDue && isDueBy ? `${title}（${time} 前）` : title,
    date: isTonight ? today : isGone ? dayAfter(today, 1) : isDayBefore && day ? dayAfter(day, -1) : day,
    asked: told?.title ?? (isBare && thing === last ? last?.title : undefined),
    time: at,
    endTime: when?.endTime,
    ahead: ahead && { ...ahead, hour: asking.find((part) => part.time)?.time ?? '', what: told?.title ?? '' },
  }
}

/** 工牌挂绳坏了，得找后勤领根新的: what is pointed at, or only done, was named before. */
function nameBefore(parts: readonly Part[], thing: Part, event: Part | undefined, bare: string): string {
  const isOpen = !thing.day && !thing.asks && bare.length < 10
  const isShort = POINTS.test(bare) || piecesOf(bare).length < 2
  // Takes the first earlier clause with a title under 20 characters. 领根新的 points back, so what
  // broke is put in front; a full title gets a prefix only if it is under ten characters, undated,
  // and that clause is the event.
  const before = parts
    .slice(0, parts.indexOf(thing))
    .find((part) => part.title && part.title.length < 20 && (isShort || (isOpen && part === event)))
  return before?.title ?? ''
}

/** …，要空腹，还得带医保卡 */
function moreOf({ text, clock }: Hearing, thing: Part): string {
  const all = clausesOf(text)
  // Only later clauses that open like an addition, or like something nearly forgotten, are joined
  // to the title. One with its own day is left out.
  return all
    .slice(all.indexOf(thing.said) + 1)
    .filter(
      (each) =>
        FORGOT.test(each) || (/^(?:还有|以及|和|要|得|还[要得]|记得带)/.test(each) && each.search(ASKS_TO_REMIND) < 0),
    )
    .filter((each) => !readWhen(each, clock).day)
    .map((each) => each.replace(FORGOT, ''))
    .join('，')
}
