/** What is repeated, put right: 改成七点吧 · 周六不跑了，改成周日 · 晚上八点也提醒我 · 那个不用了 */
import type { Todo } from '../resources/todos.ts'
import { quoted } from '../steward/wording.ts'
import { nameOfDay } from '../tools/nameOfDay.ts'
import { changeSchedule, proposeSchedule, repeatedOf, stopSchedule, type Repeated } from '../tools/scheduleTools.ts'
import { createTodo } from '../tools/todoTools.ts'
import { dayAfter } from '../userClock.ts'
import { daysInRow } from './daysInRow.ts'
import { findNamed, findTodos, lastNaming } from './findTodos.ts'
import { EDGES, NUMBER, PART_OF_DAY, POLITE, REMIND } from './phrases.ts'
import { hourBeside, readHours } from './readHours.ts'
import { readRepeat } from './readRepeat.ts'
import { inSameHalf, inSameWeek, mondayOf, monthAfter, readNumber, readWhen } from './readWhen.ts'
import { isAction } from './splitTasks.ts'
import { PUT_OFF } from './todoChangeWishes.ts'
import { usualHour } from './usualHour.ts'
import { asks, does, type Hearing, type Reply, type Wish } from './Wish.ts'

/**
 * Compares HH:MM as strings, which needs two-digit hours: 09:30 sorts before 12, while 12:00 sorts
 * after it and is afternoon.
 */
const partOf = (time: string) => (time < '12' ? 'morning' : time < '18' ? 'afternoon' : 'evening')

/** Those that are named, by thing or hour, or else what 小汐 has just spoken of. */
function findRepeated(hearing: Hearing, words: string): Repeated[] {
  const { world, userId, clock } = hearing
  // A leading weekday is given 每, so that 周六 is read as something that comes each week.
  const repeat = readRepeat(/^周|^星期/.test(words) ? `每${words}` : words)
  const said = (repeat?.rest ?? words).replace(/刚[才刚]/g, '')
  // "周末改成八点" means not every day.
  const isMeant = ({ daysOfWeek }: Repeated) => !repeat?.daysOfWeek || repeat.daysOfWeek.join() === daysOfWeek?.join()
  const all = repeatedOf(world, userId).filter(isMeant)
  const reply = lastNaming(hearing)
  const { time, about, rest } = readWhen(said, clock)
  const name = rest.replace(
    new RegExp(
      `的?(?:提醒|定时任务|时间|标题|名字|内容)|以后|都|刚[才刚]?|[这本下]个?(?:周|星期|礼拜|月)|${PART_OF_DAY}`,
      'g',
    ),
    '',
  )
  const wanted = name.replace(/[这那][个条次]?|的/g, '').replace(EDGES, '')
  // A todo may be called alike.
  const todos = /每|天天/.test(words) ? [] : hearing.todos()
  // One character is too little to look up by name. It still counts as a name, though, so it ends
  // in no match and not in a guess from the last reply.
  const found = wanted.length > 1 ? findNamed<Repeated | Todo>([...all, ...todos], name) : []
  const named = found.some((each) => !('frequency' in each)) ? [] : all.filter((each) => found.includes(each))
  // The last reply must speak of 每 and hold both title and hour, which tells apart two hours of
  // the same medicine.
  const spokenOf = all.filter(
    ({ title, time }) => /每/.test(reply) && reply.includes(quoted(title)) && reply.includes(time),
  )
  // A name counts first, then what the last reply spoke of. A bare hour searches all schedules,
  // narrowed below; with none of these, nothing is meant.
  const meant = wanted ? named : spokenOf.length ? spokenOf : time || about ? all : []
  const isThen = (each: string) =>
    (!time || each.slice(0, 2) === time.slice(0, 2) || each === inSameHalf(time, said, each)) &&
    (!about || partOf(about) === partOf(each))
  // Hours agree by their first two digits, so 08:00 finds 08:30, or through the other half of the
  // day. A part of the day finds whatever lies within it.
  return meant.filter((each) => isThen(each.time))
}

/**
 * Leaves out id and state, so that the rest can be proposed as a new schedule.
 */
const planOf = ({ id: _id, isWaiting: _isWaiting, when: _when, ...plan }: Repeated) => plan

const CHANGE = new RegExp(`^${POLITE}(?:把|将)?(.{0,30}?)(?:的?时间)?${PUT_OFF}(.{1,24}?)[吧啦了。!！~]*$`)
/** 周六不跑了，改成周日 */
const OTHER_DAY =
  /^(?:把)?(?:周|星期|礼拜)([一二三四五六日天])(?:的?不.{0,4}了|的)?[，,]?(?:改|换|挪|调)[成到为](?:周|星期|礼拜)([一二三四五六日天])[吧啦了。!！~]*$/
const WEEK = '日一二三四五六'
/**
 * Counts as getUTCDay does: 日 and 天 are 0, 六 is 6.
 */
const numberOf = (day: string) => WEEK.indexOf(day.replace('天', '日'))

/** 周五, of what comes each week */
function weekdayIn(words: string): number[] | undefined {
  const [, name] = /(?:周|星期|礼拜)([一二三四五六日天])/.exec(words) ?? []
  return name ? [numberOf(name)] : undefined
}

const NAMES_ONE = /[^，,。]{2}[那这][个条](?:提醒|闹钟)?(?:[，,]|$)/

/** 国画课这个礼拜改到三点了 */
export const ONLY_ONCE = /^(?!.*(?:以后|往后|都|每)).*(?:[这本下]个?(?:周|星期|礼拜|月)|这[次回])(?!.*(?:以后|开始|起))/

/**
 * A plain day is parsed as midnight UTC, so getUTCDay gives its weekday whatever the server's time
 * zone. Monthly schedules compare the day of the month.
 */
const comesOn = ({ frequency, daysOfWeek = [], dayOfMonth }: Repeated, day: string): boolean =>
  frequency === 'daily' ||
  (frequency === 'weekly' ? daysOfWeek.includes(new Date(day).getUTCDay()) : Number(day.slice(8)) === dayOfMonth)

/** All hours of a medicine. */
export const changeAll = ({ world, userId }: Hearing, again: Repeated, change: Partial<Repeated>): Reply => ({
  deeds: (again.isWaiting ? [again] : repeatedOf(world, userId).filter(({ title }) => title === again.title)).flatMap(
    ({ id, time }) => does(changeSchedule, { id, from: time, change }).deeds!,
  ),
})

/** 这周三 · 这周 · 明后两天 · 这次: the days on which it would come, and is not wanted for once. */
function daysMeant(again: Repeated, text: string, { clock, today }: Hearing): string[] {
  // Set for a whole week only: 这周 matches, 这周三 does not and is read as a single day.
  const [, which] = /([这本下])个?(?:周|星期|礼拜)(?![一二三四五六日天末\d])/.exec(text) ?? []
  const { day } = readWhen(text, clock)
  // A week starts on its Monday even if that has passed; isToCome removes the days gone by.
  const from = which ? dayAfter(mondayOf(today), which === '下' ? 7 : 0) : today
  const next = Array.from({ length: 7 }, (_, ahead) => dayAfter(from, ahead))
  const [, month] = /([这本下])个?月/.exec(text) ?? []
  // The hour counts too: today drops out once its reminder time has passed.
  const isToCome = (each: string) => comesOn(again, each) && clock.at(each, again.time) > Date.now()
  // From here the order decides: a row of days, a week, a month, a few days, a weekend, one day,
  // and last 这次.
  const row = daysInRow(text, clock)?.days
  if (row) return row.filter(isToCome)
  if (which) return next.filter(isToCome)
  if (month) {
    // Starts at the 1st and takes just the first occurrence that is still to come.
    const first = `${monthAfter(today, month === '下' ? 1 : 0).slice(0, 8)}01`
    return Array.from({ length: 31 }, (_, ahead) => dayAfter(first, ahead))
      .filter(isToCome)
      .slice(0, 1)
  }
  // 这两天 and 这几天 alike cover three days, today included.
  if (/这[几两三]天/.test(text)) return next.slice(0, 3).filter(isToCome)
  if (/周末/.test(text) && day) return [day, dayAfter(day, 1)].filter(isToCome)
  if (day) return [day].filter(isToCome)
  // The next occurrence within seven days. Anything later gives an empty list, and so no rest.
  return /[这一][次回]|[停歇]一/.test(text) ? next.filter(isToCome).slice(0, 1) : []
}

/** 这周三的不用提醒: it rests on those days alone. */
export function restOnce(again: Repeated, text: string, hearing: Hearing): Reply | undefined {
  const { daysOff = [] } = again
  const days = daysMeant(again, text, hearing)
  const named = days.map((day) => nameOfDay(hearing.today, day)).join('、')
  // Earlier days off are kept and the new ones added. Without a day to rest the result is
  // undefined, so that a caller can try other words.
  return days.length
    ? {
        ...changeAll(hearing, again, { daysOff: [...daysOff, ...days] }),
        said: `\n\n${named}不提醒，之后照旧。`,
      }
    : undefined
}

/** 这周改到周四: what comes each week rests for once, and the one time that is different stands among the todos. */
export function besides(again: Repeated, to: string, hearing: Hearing): Reply | undefined {
  const { clock, today, text } = hearing
  const { title, time: from } = again
  const { day, time, about } = readWhen(to, clock)
  const isNext = /下个?(?:周|星期|礼拜)/.test(text)
  const [said] = /[这本下]个?月/.exec(text) ?? [isNext ? '下周' : '这周']
  // Tries the week or month that was named, then falls back to the next occurrence.
  const rest = restOnce(again, said, hearing) ?? restOnce(again, '这次', hearing)
  // The first day that rests; the single replacement falls on it unless another day is named.
  const [off = today] = daysMeant(again, said, hearing)
  // 三点 names no day, so the date stays that of the occurrence replaced. With 下周, a day read as
  // earlier than that occurrence is moved into its week.
  const date = /[周期拜号天]/.test(to) && day ? (isNext && day < off ? inSameWeek(day, to, off) : day) : off
  if (!rest) return undefined
  const once = does(createTodo, {
    title,
    date,
    time: time ? hourBeside(time, to, from) : about && partOf(about) !== partOf(from) ? about : from,
  })
  return { ...rest, deeds: [...once.deeds!, ...rest.deeds!] }
}

function change(hearing: Hearing, [said = '', which = '', to = '']: readonly string[]): Reply | undefined {
  if (/[?？]|吗/.test(said)) return undefined
  // 装证据的那个提醒，改成九点半吧 names another.
  if (!which && NAMES_ONE.test(hearing.words.split(said)[0]!)) return undefined
  // Takes the match of CHANGE or a list built in the same shape: whole match, what is meant, what
  // it becomes. An empty middle part leaves the choice to the last reply.
  const found = findRepeated(hearing, which)
  const [one] = found
  if (!one) return undefined
  if (ONLY_ONCE.test(hearing.text)) return besides(one, to, hearing)
  const { rest: other, ...how } = readRepeat(to) ?? { rest: to }
  const { time, about, rest } = readWhen(other, hearing.clock, dayAfter(hearing.today, 1))
  // 换成早饭后
  const usual = usualHour(to)
  // A clock time is fitted to the old hour. Failing that, a part of the day or a meal such as 早饭后
  // supplies the hour.
  const at = time ? hourBeside(time, to, one.time) : (about ?? usual)
  // Whatever is neither time nor repetition becomes a new title. The words of a meal that gave the
  // hour are not one.
  const title = (usual && !time ? '' : rest).replace(new RegExp(PART_OF_DAY), '').replace(EDGES, '')
  const { times } = readHours(to, hearing.clock)
  if (times.length > 1) {
    // A waiting proposal is replaced with all the hours. For a running schedule its present hour
    // is left out, so 08:00 changed to eight and twenty proposes 20:00.
    const [first = one.time, ...moreTimes] = one.isWaiting ? times : times.filter((each) => each !== one.time)
    return does(proposeSchedule, { ...planOf(one), time: first, moreTimes })
  }
  if (found.length > 1 && at) {
    // Each choice is a full request that names its old hour, so picking one says which is meant.
    // At most three are offered.
    const choices = found.slice(0, 3).map((each) => `把 ${each.time} 的${each.title}改成${to}`)
    return asks('改哪一个？', choices)
  }
  // Leftover words that are no action would otherwise overwrite the title.
  if (title && !isAction(title)) return undefined
  const weekday = one.frequency === 'weekly' && !('frequency' in how) && weekdayIn(to)
  // Only the day that is named gives way: 周四没空，换成周五
  const [off] = weekdayIn(hearing.text.replace(to, '')) ?? []
  // With Tuesday and Thursday, 周四没空，换成周五 gives Friday and Tuesday. If no old day is named, the new
  // one replaces them all. The test is against undefined because Sunday is 0.
  const others = (one.daysOfWeek ?? []).filter((day) => off !== undefined && day !== off)
  const [, date] = one.frequency === 'monthly' ? (new RegExp(`(${NUMBER})[号日]`).exec(to) ?? []) : []
  // A part that was not mentioned spreads to nothing and so keeps its old value. A new title also
  // rewrites the requirement built from it.
  const changes = {
    ...how,
    ...(date && { dayOfMonth: readNumber(date) }),
    ...(weekday && { daysOfWeek: weekday.concat(others) }),
    ...(at && { time: at }),
    ...(title && { title, requirement: `提醒我${title}` }),
  }
  if (!Object.keys(changes).length) return undefined
  // A new title goes to every running schedule found; other changes touch the first alone.
  const all = title && !one.isWaiting ? found : [one]
  return { deeds: all.flatMap(({ id, time: from }) => does(changeSchedule, { id, from, change: changes }).deeds!) }
}

const LAST_CHANGE = new RegExp(`[，,](?:那就?|就)?${PUT_OFF}([^，,]{1,12}?)[吧。!！~]*$`)

/** 周五不用了 */
const DAY_OFF = /^(?:周|星期|礼拜)([一二三四五六日天])(?:就|先|那天)?不.{1,5}了[。!！]*$/

function changeDay(hearing: Hearing, [, from = '', to = '']: readonly string[]): Reply | undefined {
  // Empty words limit the search to what the last reply spoke of; of those, the first that comes
  // on the named day is taken.
  const one = findRepeated(hearing, '').find(({ daysOfWeek = [] }) => daysOfWeek.includes(numberOf(from)))
  if (!one) return undefined
  // Serves two patterns. 周六不跑了，改成周日 turns Wednesday and Saturday into Wednesday and Sunday, while
  // DAY_OFF has no second group and just drops the day. The Set merges a day that was already
  // there.
  const daysOfWeek = [
    ...new Set(one.daysOfWeek!.flatMap((day) => (day === numberOf(from) ? (to ? numberOf(to) : []) : day))),
  ]
  // With no weekday left, that hour is stopped and not kept as a weekly schedule without days.
  return daysOfWeek.length
    ? does(changeSchedule, { id: one.id, from: one.time, change: { daysOfWeek } })
    : does(stopSchedule, { id: one.id, only: one.time })
}

/** 晚上八点也要吃一次，也提醒我: the same again, at another hour. */
function again(hearing: Hearing): Reply | undefined {
  const { text, clock } = hearing
  // 再说一遍，明天几点家长会
  if (text.length > 40 || /[?？]|几[点号]|[吗呢]$|了[。!！]*$/.test(text)) return undefined
  const { rest: other } = readRepeat(text) ?? { rest: text }
  const repeated = findRepeated(hearing, '')
  const [one] = repeated
  const [todo] = one ? [] : findTodos(hearing, '')
  const { day, time, about, rest } = readWhen(other, clock, todo?.date)
  const at = time ?? about
  // Strips time, filler and request words. Anything that remains must match the title below, or
  // the sentence is about something else.
  const left = rest
    .replace(new RegExp(`${REMIND}|${PART_OF_DAY}|一[次遍下个针粒片顿回]|加|来|定|设|提醒|需要`, 'g'), '')
    .replace(/[也有再还要得的一请你我帮给吧哦，,。!！\s]/g, '')
  // 喂过了。晚上九点还有一次
  const [, over = ''] = /^「([^」]+)」完成了/.exec(hearing.question) ?? []
  const { title = over } = one ?? todo ?? {}
  if (!title || (left && !findNamed([{ title }], left).length)) return undefined
  if (todo && (day || at))
    return does(createTodo, {
      title,
      date: day ?? todo.date,
      time: (at && hourBeside(at, text, todo.time)) ?? todo.time ?? undefined,
    })
  if (over && !one && at) return does(createTodo, { title, date: day, time: at })
  if (!one || !at) return undefined
  const weekday = one.frequency === 'weekly' && weekdayIn(text)
  if (weekday) {
    // A further weekday joins the schedule only at the same hour, because one schedule holds one
    // time for all its days.
    if (at !== one.time) return undefined
    const daysOfWeek = [...new Set([...(one.daysOfWeek ?? []), ...weekday])]
    return does(changeSchedule, { id: one.id, from: one.time, change: { daysOfWeek } })
  }
  // What waits for consent is agreed to together.
  const waiting = one.isWaiting ? repeated.filter(({ id }) => id === one.id).map((each) => each.time) : []
  // The waiting hours and the new one are proposed as one set, without duplicates. For a running
  // schedule the new hour is proposed alone.
  const [first = at, ...moreTimes] = [...new Set([...waiting.reverse(), at])]
  return does(proposeSchedule, { ...planOf(one), time: first, moreTimes })
}

/** 那个不用了 */
const NO_MORE =
  /^(?:算了|[，,\s])*(?:[^，,]{2,14}了[，,])?(.{0,20}?)[这那]?[个条]?(?:提醒)?(?:算了|不(?:用|要|想|上|去|练|学)?(?:提醒)?(?:我)?了|取消|停了|停掉|删掉?)[了吧啦]*(?:[，,。！!](?![^]*(?:改|换|[点号]))[^]*)?$/

export const scheduleChangeWishes: readonly Wish[] = [
  {
    // 七点, said of what waits for consent
    heard: /^.{2,12}$/,
    lead(hearing) {
      const { text, question, clock } = hearing
      const { time, rest } = readWhen(text, clock, clock.day())
      const isHour = time && !rest.replace(/[吧就那，,。\s]/g, '')
      // A bare hour counts only while the question asks for a confirmation. The list imitates a
      // match of CHANGE, so 那七点吧 arrives as 七点.
      return isHour && question.includes('你点了确认')
        ? change(hearing, [text, '', text.replace(/^那|就|吧[。！]?$/g, '')])
        : undefined
    },
  },
  { heard: OTHER_DAY, lead: changeDay },
  { heard: DAY_OFF, lead: changeDay },
  { heard: CHANGE, lead: change },
  // 爸妈说周四没空，换成周五
  { heard: LAST_CHANGE, lead: (hearing, [said = '', to = '']) => change(hearing, [said, '', to]) },
  { heard: /也|再|还[要有]/, lead: again },
  {
    heard: NO_MORE,
    lead(hearing, [, which = '']) {
      const [one] = findRepeated(hearing, which)
      // Stops the first match at its own hour, leaving its other hours in place.
      return one && does(stopSchedule, { id: one.id, only: one.time })
    },
  },
]
