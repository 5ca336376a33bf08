/** 疫苗挪到周四了 · 早半小时说 · 太晚了，两点半就喊 · 周二那个不用叫我了 */
import { todosOf } from '../../resources/todos.ts'
import { quoted } from '../../steward/wording.ts'
import { nameOfDay } from '../../tools/nameOfDay.ts'
import { isReminder, remindersOf } from '../../tools/remindBefore.ts'
import { changeSchedule, repeatedOf, stopSchedule } from '../../tools/scheduleTools.ts'
import { deleteTodo, moveTodos } from '../../tools/todoChanges.ts'
import { dayAfter } from '../../userClock.ts'
import { findLoosely } from '../findTodos.ts'
import { likeliest } from '../likeliest.ts'
import { DAY, NUMBER } from '../phrases.ts'
import { hourBeside } from '../readHours.ts'
import { readMinutes } from '../readMinutes.ts'
import { inSameWeek, readNumber, readWhen } from '../readWhen.ts'
import { besides, ONLY_ONCE } from '../scheduleChangeWishes.ts'
import { minutesOf, shift } from '../usualHour.ts'
import { asks, does, type Deed, type Hearing, type Reply } from '../Wish.ts'
import { ASKS_TO_REMIND, clausesOf } from './readPlan.ts'

/**
 * `change` looks at this after a new hour or day, so 别三点喊我了，改成两点半 moves the plan and doesn't
 * remove it.
 */
const NO_MORE = /不用|不要|不去|别|取消|算了|删|不来|黄了|停|cancel/i
/** Before it stands what was. */
const TO =
  /^[^]*(?:[改挪推换移延提放变][前后]?[到成为至做]了?|[改挪换](?=(?!一[下声些])[今明后下周一二三四五六七八九十\d]))/
/** 早半小时说 · 推迟一个小时 · 往后推一天 */
const BY = new RegExp(
  `(早|提前|往前|晚|推迟|推后|延后|往后)(?:点|挪|推)?((?:半|${NUMBER})个?半?(?:小时|钟头|分钟|刻钟|天|周|星期))`,
)
/** 能不能早半小时说: the reminder is meant, and not what it is for. */
const OF_REMINDER = /说(?:一[声下])?(?=[?？，,。]|$)|提醒|闹[钟铃]|[叫喊催]我|ping|push/
/** 周五同一个点 */
const SAME_HOUR = /(?:还是)?(?:同一?个?|老|原来的?|一样的?)(?:时间|时候|钟?点)|时间[不没]变/g

interface Plan {
  id: string
  title: string
  time: string | null
  /** Comes once. */
  date?: string
  /** Of what comes again. */
  startDate?: string
  /** What it reminds of stands there, too. */
  isReminder?: boolean
}

function plansOf({ world, userId, todos }: Hearing): Plan[] {
  const once = todos().map((todo) => ({ ...todo, isReminder: isReminder(todo) }))
  return [
    ...once,
    ...repeatedOf(world, userId).map(({ id, title, time, startDate }) => ({ id, title, time, startDate })),
  ]
}

/** How far the hour that is named may lie from that of a plan without a name. */
const NEAR_MINUTES = 90

/** By its name, or else by its hour, or as the one that 小汐 has spoken of last; the latter is only a guess. */
function findPlan(hearing: Hearing): { plan: Plan; isGuess: boolean } | undefined {
  const { text, clock, answers } = hearing
  const plans = plansOf(hearing)
  const events = plans.filter((plan) => !plan.isReminder)
  // Words that speak of the change itself are blanked out, or they would be compared with the
  // titles.
  const words = text.replace(BY, '').replace(/时间|提醒|往[后前]|还是|[改挪推]到?/g, ' ')
  const { time } = readWhen(text, clock)
  // A named hour of 14:30 is near a plan at 16:00, exactly 90 minutes away, but not one at 16:05.
  // hourBeside first settles the named hour with regard to the plan's own.
  const isNear = (plan: Plan) =>
    !!time &&
    !!plan.time &&
    Math.abs(minutesOf(hourBeside(time, text, plan.time)) - minutesOf(plan.time)) <= NEAR_MINUTES
  const told = answers.find((answer) => plans.some(({ title }) => answer.includes(quoted(title)))) ?? ''
  const isTold = ({ title }: Plan) => told.includes(quoted(title))
  // 组会改到下周一了，改ppt那个挪到周日
  const last =
    clausesOf(text)
      .filter((each) => TO.test(each) || BY.test(each))
      .at(-1) ?? ''
  // With 跟着 or 提醒也 the reminder is to follow the event, so the event is what must be found.
  const isOfReminder = OF_REMINDER.test(text) && !/跟着|提醒[也都]/.test(text)
  const among = isOfReminder ? [events, plans] : [events]
  // The last clause with a change in it is tried before the whole of the words, and events before
  // reminders; the first match wins.
  const [named] = [last, words].flatMap((each) =>
    among.flatMap((some) => likeliest(some, ({ title }) => title.replace(/^\d+月\d+日/, ''), each)?.one ?? []),
  )
  // What stands before the word of change in its own clause: 下课了，钢琴课换到周六 gives 钢琴课换到.
  const subject = words.replace(TO, '') === words ? '' : (TO.exec(words)?.[0] ?? '').split(/[，,。！!]/).at(-1)!
  const { day } = readWhen(text, clock)
  // Goes from the surest to the vaguest, and everything after `named` makes the result a guess.
  // The day is skipped when the words move something, since it may be the new day and not the
  // plan's own.
  const plan =
    named ??
    // 周四不用喊我了
    (TO.test(text) ? undefined : events.find(({ date }) => date && date === day)) ??
    findLoosely(events, subject || (clausesOf(words)[0] ?? '')) ??
    events.find((each) => isNear(each) && isTold(each)) ??
    events.find(isNear) ??
    events.find((each) => isTold(each) && (!time || each.time)) ??
    events.find(isTold) ??
    likeliest(events, ({ title }) => title, words, true)?.one
  if (!plan) return undefined
  // 周四那天别叫我, of what comes each day of the week
  const ofDay = !TO.test(text) && plans.find(({ title, date }) => title === plan.title && date === day)
  // When the words are about the reminder but the event was found, its reminder is looked up by
  // the first part of the event's title.
  const reminder =
    isOfReminder &&
    !plan.isReminder &&
    plans.find((each) => each.isReminder && each.title.includes(plan.title.split('，')[0]!))
  return { plan: reminder || ofDay || plan, isGuess: !named }
}

const CHANGES =
  /[改挪推移换延提早晚迟变停才]|不用|不要|不去|别|取消|算了|还是|[叫喊催]我|不行|来不及|不来|再[说定]|往[前后]/
const OF_PLAN = /提醒|[叫喊催]|取消|算了|不[去来]|那个|那次|闹钟/
const NAMES_OWN = new RegExp(`^[^，,]{2,8}(?:${DAY}|\\d{1,2}月\\d{1,2})(?:要|就)*(?:到期|过期|截止|[^，,不改]{0,4}$)`)
/** Whoever says little means what was just spoken of. */
const SHORT = 18

/** 接班改五点了，那就四点十分再叫我: both the event and what reminds of it. */
function changeBoth(hearing: Hearing): Reply | undefined {
  const { text, world, userId, clock } = hearing
  const all = clausesOf(text)
  const asked = all.find((each) => each.search(ASKS_TO_REMIND) >= 0 && readWhen(each, clock).time)
  const others = all.filter((each) => each !== asked).join('，')
  // Two clauses are needed: one that asks to be called at an hour, and another that moves
  // something.
  if (!asked || !TO.test(others)) return undefined
  const { plan } = findPlan({ ...hearing, text: others }) ?? {}
  const todo =
    plan?.date &&
    todosOf(world)
      .all(userId)
      .find(({ id }) => id === plan.id)
  // Just the first reminder of the event is moved along.
  const [reminder] = todo ? remindersOf(world, todo) : []
  const event = reminder && change({ ...hearing, text: others }, plan!)
  const [{ input }] = (event?.deeds ?? [{ input: {} }]) as [Deed]
  const { date } = input as { date?: string }
  // The reminder is given the event's new date before its own hour is read, so it lands on the
  // same day. If the event was deleted there is no date, and nothing is changed here.
  const own = date && change({ ...hearing, text: asked }, { ...reminder!, date })
  // Both changes or neither: without the second, changePlan goes on to look for a single plan.
  return own ? { ...event, deeds: [...event!.deeds!, ...own.deeds!] } : undefined
}

/**
 * Tries the event with its reminder first, since a single plan would leave the other one at its
 * old hour.
 */
export function changePlan(hearing: Hearing): Reply | undefined {
  const { text } = hearing
  const both = changeBoth(hearing)
  if (both) return both
  const { plan, isGuess } = findPlan(hearing) ?? {}
  // 陈太太说这礼拜五不去了，换到礼拜六，还是一点
  const again = plan && !plan.date && repeatedOf(hearing.world, hearing.userId).find(({ id }) => id === plan.id)
  // `change` would alter the whole series, so a move that holds for one time is handed to
  // `besides`.
  if (again && ONLY_ONCE.test(text) && TO.test(text)) return besides(again, text.replace(TO, ''), hearing)
  // Without a plan `reply` and `isGuess` are both undefined, so the checks for guesses are passed
  // over and undefined is returned at the end.
  const reply = plan && change(hearing, plan)
  // 周末别跟我提工作的事 means no plan.
  if (
    isGuess &&
    reply?.deeds?.some(({ tool }) => /delete|stop/.test(tool.name)) &&
    (!OF_PLAN.test(text) || /加/.test(text))
  )
    return undefined
  // 车审11月18到期，提前半个月吧 names a thing and a day of its own.
  const [first = ''] = clausesOf(text)
  if (isGuess && !TO.test(text) && NAMES_OWN.test(first) && !likeliest([plan!], ({ title }) => title, first, true))
    return undefined
  // 休息那天睡到下午两点，醒来不知道是哪一天
  if (isGuess && !CHANGES.test(text)) return undefined
  // 明天三点的会取消了 is no 取快递 at the same hour.
  if (isGuess && /取消了|黄了|泡汤/.test(text) && !TO.test(text)) return undefined
  // A plan found by its name needs no question. Neither does a guess when the words are under 18
  // characters and say where to move it or by how much.
  if (!reply || !isGuess || (text.length < SHORT && (TO.test(text) || BY.test(text)))) return reply
  // The questions of `change` end in a comma, so that this one can follow on.
  return { ...asks(`${reply.question}要这样改吗？`, ['改吧', '不用了']), wanted: reply }
}

/**
 * 两周 with 7 days to the unit gives 14. A span without a number counts as one.
 */
const countOf = (span: string, days: number) => days * readNumber(/^[\d一两三四五六七]+/.exec(span)?.[0] ?? '一')

function change(
  { text: told, clock, today }: Hearing,
  { id, title, time: from, date: day, startDate }: Plan,
): Reply | undefined {
  // 同一个点 keeps the hour, so it is cut out before an hour is looked for.
  const text = told.replace(SAME_HOUR, '')
  const [, way = '', span = ''] = BY.exec(text) ?? []
  // 早半小时 gives -1 and with it -30 minutes, which moves 15:00 to 14:30; 推迟 gives the same span
  // forwards.
  const sign = /早|前/.test(way) ? -1 : 1
  const minutes = sign * (readMinutes(span).minutes ?? 0)
  const days = span.endsWith('天') ? 1 : /周|期$/.test(span) ? 7 : 0
  // 六点不行，五点半！
  const lastTimed = clausesOf(text).filter((each) => readWhen(each, clock).day)
  // 晨会改到九点了，那就七点五十再叫我
  // 别三点喊我了，改成两点半
  const asked = clausesOf(text).find(
    (each) =>
      // 六点半的闹钟改六点
      !/别|不用|不要|闹[钟铃][^，,]{0,3}[改换挪调]/.test(each) &&
      each.search(ASKS_TO_REMIND) >= 0 &&
      readWhen(each, clock).time,
  )
  // Where the new hour or day is read: in the clause that asks to be called, else behind the word
  // of change, else in the last clause with a day. The old hour in front is left out this way.
  const to = asked ?? (TO.test(text) ? text.replace(TO, '') : (lastTimed.at(-1) ?? text))
  const said = readWhen(to, clock, day)
  // A vague hour counts only if it lies in the other half of the day: a plan at 09:00 moves for an
  // `about` of 15:00, but stays for one of 10:00.
  const named = said.time
    ? hourBeside(said.time, to, from)
    : from && from < '12' === (said.about ?? '') < '12'
      ? undefined
      : said.about
  // A shift in minutes needs an hour to start from. When whole days are shifted the hour isn't
  // touched.
  const time = minutes && from ? shift(from, minutes) : days || minutes ? undefined : named
  const isOther = !!time && time !== from
  if (!day && from) {
    // 喊我起床那个往后挪一周
    const begins = startDate && startDate > today ? startDate : today
    // The days are counted from the start if that is still ahead, else from today. A new start
    // before today is refused.
    if (days) {
      const start = dayAfter(begins, sign * countOf(span, days))
      if (start < today) return undefined
      return {
        ...does(changeSchedule, { id, from, change: { startDate: start } }),
        question: `${quoted(title)}改成从${nameOfDay(today, start)}开始，`,
      }
    }
    if (isOther)
      return { ...does(changeSchedule, { id, from, change: { time } }), question: `${quoted(title)}改到 ${time}，` }
    return NO_MORE.test(text)
      ? { ...does(stopSchedule, { id, only: from }), question: `${quoted(title)}停掉，` }
      : undefined
  }
  if (!day) return undefined
  // 这周变成周日去，还是八点叫我
  const on = said.day && (said.day !== day || !asked) ? said.day : readWhen(text.replace(TO, ''), clock, day).day
  // A shift in days goes first. One in minutes keeps the day, a named day is fitted to the week of
  // the old one, and without any of these the date stays.
  const date = days ? dayAfter(day, sign * countOf(span, days)) : minutes ? day : on ? inSameWeek(on, to, day) : day
  if (date < today) return undefined
  const isCalledOff = /取消|黄了|泡汤/.test(text) && !TO.test(text)
  // 明天三点的会取消了 says nothing of one on Monday.
  if (isCalledOff && said.day && said.day !== day) return undefined
  // In 周二那个不用叫我了 the day says which plan is meant and not where to move it, so a plan called off
  // skips the move below and is deleted.
  const isOff = isCalledOff || (/(?:别|不用|不要|甭)(?:再)?(?:提醒|[叫喊催])/.test(text) && !TO.test(text) && !isOther)
  if ((isOther || date !== day) && !isOff)
    return {
      ...does(moveTodos, { ids: [id], date, time: time ?? from ?? undefined }),
      question: `${quoted(title)}改到${[nameOfDay(today, date), time].filter(Boolean).join(' ')}，`,
    }
  return NO_MORE.test(text) ? { ...does(deleteTodo, { ids: [id] }), question: `${quoted(title)}删掉，` } : undefined
}
