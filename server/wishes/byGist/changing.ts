/** 疫苗挪到周四了 · 早半小时说 · 太晚了，两点半就喊 · 周二那个不用叫我了 */
import { quoted } from '../../steward/wording.ts'
import { nameOfDay } from '../../tools/nameOfDay.ts'
import { isReminder } from '../../tools/remindBefore.ts'
import { changeSchedule, repeatedOf, stopSchedule } from '../../tools/scheduleTools.ts'
import { deleteTodo, moveTodos } from '../../tools/todoChanges.ts'
import { dayAfter } from '../../userClock.ts'
import { likeliest } from '../likeliest.ts'
import { NUMBER } from '../phrases.ts'
import { readMinutes } from '../readMinutes.ts'
import { inSameWeek, readNumber, readWhen } from '../readWhen.ts'
import { asks, does, type Hearing, type Reply } from '../Wish.ts'
import { ASKS_TO_REMIND, clausesOf, minutesOf, nearestHour, shift } from './readPlan.ts'

const NO_MORE = /不用|不要|不去|别|取消|算了|删|不来|黄了|停掉|停了吧|cancel/i
/** Before it stands what was. */
const TO = /^[^]*(?:[改挪推换移延提放]前?[到成为至做]了?|[改挪换](?=[今明后下周一二三四五六七八九十\d]))/
/** 早半小时说 · 推迟一个小时 · 往后推一天 */
const BY = new RegExp(
  `(早|提前|往前|晚|推迟|推后|延后|往后)(?:点|挪|推)?((?:半|${NUMBER})个?半?(?:小时|钟头|分钟|刻钟|天|周|星期))`,
)
/** 能不能早半小时说: the reminder is meant, and not what it is for. */
const OF_REMINDER = /说(?:一[声下])?(?=[?？，,。]|$)|提醒|[叫喊催]我|ping|push/

interface Plan {
  id: string
  title: string
  time: string | null
  /** Comes once. */
  date?: string
  /** What it reminds of stands there, too. */
  isReminder?: boolean
}

function plansOf({ world, userId, todos }: Hearing): Plan[] {
  const once = todos().map((todo) => ({ ...todo, isReminder: isReminder(todo) }))
  return [...once, ...repeatedOf(world, userId).map(({ id, title, time }) => ({ id, title, time }))]
}

/** How far the hour that is named may lie from that of a plan without a name. */
const NEAR_MINUTES = 90

/** By its name, or else by its hour, or as the one that 小汐 has spoken of last; the latter is only a guess. */
function findPlan(hearing: Hearing): { plan: Plan; isGuess: boolean } | undefined {
  const { text, clock, answers } = hearing
  const plans = plansOf(hearing)
  const events = plans.filter(({ isReminder }) => !isReminder)
  const words = text.replace(BY, '').replace(/时间|提醒|往[后前]|[改挪推]到?/g, ' ')
  const { time } = readWhen(text, clock)
  const isNear = (plan: Plan) =>
    !!time &&
    !!plan.time &&
    Math.abs(minutesOf(nearestHour(time, text, plan.time)) - minutesOf(plan.time)) <= NEAR_MINUTES
  const told = answers.find((answer) => plans.some(({ title }) => answer.includes(quoted(title)))) ?? ''
  // 组会改到下周一了，改ppt那个挪到周日
  const last =
    clausesOf(text)
      .filter((each) => TO.test(each))
      .at(-1) ?? ''
  const [named] = [last, words].flatMap((each) => likeliest(events, ({ title }) => title, each)?.one ?? [])
  const plan =
    named ??
    events.find(isNear) ??
    events.find(({ title }) => told.includes(quoted(title))) ??
    likeliest(events, ({ title }) => title, words, true)?.one
  if (!plan) return undefined
  const reminder =
    OF_REMINDER.test(text) &&
    !/跟着|提醒[也都]/.test(text) &&
    plans.find((each) => each.isReminder && each.title.includes(plan.title))
  return { plan: reminder || plan, isGuess: !named }
}

const OF_PLAN = /提醒|[叫喊催]|取消|算了|不[去来]|那个|那次|闹钟/
/** Whoever says little means what was just spoken of. */
const SHORT = 18

export function changePlan(hearing: Hearing): Reply | undefined {
  const { text } = hearing
  const { plan, isGuess } = findPlan(hearing) ?? {}
  const reply = plan && change(hearing, plan)
  // 周末别跟我提工作的事 means no plan.
  if (isGuess && reply?.deeds?.some(({ tool }) => /delete|stop/.test(tool.name)) && !OF_PLAN.test(text))
    return undefined
  if (!reply || !isGuess || (text.length < SHORT && (TO.test(text) || BY.test(text)))) return reply
  return { ...asks(`${reply.question}要这样改吗？`, ['改吧', '不用了']), wanted: reply }
}

function change({ text, clock, today }: Hearing, { id, title, time: from, date: day }: Plan): Reply | undefined {
  const [, way = '', span = ''] = BY.exec(text) ?? []
  const sign = /早|前/.test(way) ? -1 : 1
  const minutes = sign * (readMinutes(span).minutes ?? 0)
  const days = span.endsWith('天') ? 1 : /周|期$/.test(span) ? 7 : 0
  // 六点不行，五点半！
  const lastTimed = clausesOf(text).filter((each) => readWhen(each, clock).day)
  // 晨会改到九点了，那就七点五十再叫我
  const asked = clausesOf(text).find((each) => each.search(ASKS_TO_REMIND) >= 0 && readWhen(each, clock).time)
  const to = asked ?? (TO.test(text) ? text.replace(TO, '') : (lastTimed.at(-1) ?? text))
  const said = readWhen(to, clock, day)
  const named = said.time ? nearestHour(said.time, to, from) : from ? undefined : said.about
  const time = minutes && from ? shift(from, minutes) : days || minutes ? undefined : named
  const isOther = !!time && time !== from
  if (!day && from) {
    if (isOther)
      return { ...does(changeSchedule, { id, from, change: { time } }), question: `${quoted(title)}改到 ${time}，` }
    return NO_MORE.test(text)
      ? { ...does(stopSchedule, { id, only: from }), question: `${quoted(title)}停掉，` }
      : undefined
  }
  if (!day) return undefined
  const date = days
    ? dayAfter(day, sign * days * readNumber(/^[\d一两三四五六七]+/.exec(span)?.[0] ?? '一'))
    : minutes
      ? day
      : said.day
        ? inSameWeek(said.day, to, day)
        : day
  if (date < today) return undefined
  if (isOther || date !== day)
    return {
      ...does(moveTodos, { ids: [id], date, time: time ?? from ?? undefined }),
      question: `${quoted(title)}改到${[nameOfDay(today, date), time].filter(Boolean).join(' ')}，`,
    }
  return NO_MORE.test(text) ? { ...does(deleteTodo, { ids: [id] }), question: `${quoted(title)}删掉，` } : undefined
}
