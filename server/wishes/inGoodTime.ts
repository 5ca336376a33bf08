/** 驾照三月到期 · 周三前交报表 · 妈妈生日要买礼物: of use only if one hears of it before the day. */
import { quoted } from '../steward/wording.ts'
import { nameOfDay } from '../tools/nameOfDay.ts'
import { createTodo, createTodos } from '../tools/todoTools.ts'
import { dayAfter, daysBetween } from '../userClock.ts'
import { earlier } from './aheadWishes.ts'
import { ASKS_TO_REMIND, clausesOf, NAMES_DAY } from './byGist/readPlan.ts'
import { DAY, HOUR } from './phrases.ts'
import type { Told } from './readTasks.ts'
import { readWhen } from './readWhen.ts'
import { asks, does, type Hearing, type Reply } from './Wish.ts'

const EXPIRES = /(?:到|过)期(?!末)|失效|作废|有效期|年检|年审/
/**
 * 前 must not be followed by 台, 后 or certain numbers, as 前台, 前后 and 前三 set no deadline.
 */
const IS_DUE = new RegExp(
  `(?:${DAY}|[月年周]底|周末|过年|春节|放假|开学|元宵|清明|国庆)(?:的?时候)?(?:[之以]?前(?!台|[一两三几半]|后)|截止)|(?:最[晚迟]|不超过|截止(?:日期|时间)?(?:是|到|在)?|ddl(?:是|在)?|deadline(?:是|在)?)[^，,。]{0,3}(?:${DAY}|月底)|[这本下]个?[周月]内`,
  'i',
)
const NEEDS_GIFT = /(?:生日|纪念日|满月|婚礼|结婚|乔迁).*(?:买|送|订|准备|挑|选|包)/
/** 国考11月29号，你给我记着这个日子 */
const KEEPS_DAY = /记[着住下牢上]?一?下?(?:[这那]?个?日子|[这那]个?时间)/
/** They have a reminder ahead already, or want none. */
const HAS_AHEAD = /提[前早](?=[一两三几半\d])|[头前]一?[天晚]|早点说|[改挪推换]到|过了/

/** How many days before it one still can do something about it. */
function daysAhead(text: string, left: number): number {
  // The longer the time left, the earlier the notice: 60 days left gives 30, 20 gives 7, 5 gives 3
  // and 4 gives 1. Expiry is tested first, so it decides even if the text also reads as a
  // deadline.
  if (EXPIRES.test(text)) return left > 45 ? 30 : left > 10 ? 7 : left > 4 ? 3 : 1
  if (NEEDS_GIFT.test(text)) return left > 5 ? 3 : 1
  if (KEEPS_DAY.test(text)) return left > 45 ? 30 : left > 10 ? 7 : 1
  // 0 means that no early reminder is called for.
  return IS_DUE.test(text) ? 1 : 0
}

/** 15号之前要报税，13号上午提醒我: who names the moment needs no other one. */
const NAMES_MOMENT = new RegExp(`${HOUR}|(?:凌晨|[早晚]上|[上下中]午|傍晚)(?![餐饭])|(?:${DAY})[^]*[，,][^]*(?:${DAY})`)

/**
 * Has a word for each lead that daysAhead can return apart from 0. A new lead needs its entry
 * here, or the choice would read 提前undefined提醒我.
 */
const SPANS: Partial<Record<number, string>> = { 1: '一天', 3: '三天', 7: '一周', 30: '一个月' }

function onlyTodo({ deeds = [] }: Reply, text: string): Told | undefined {
  const [deed, ...others] = deeds
  // With several deeds it's unclear which one the day belongs to.
  if (!deed || others.length) return undefined
  if (deed.tool === createTodo) return deed.input as Told
  // 社保卡十号到期，得去换
  const { todos = [] } = deed.input as { todos?: Told[] }
  const isOne =
    (EXPIRES.test(text) || NEEDS_GIFT.test(text)) &&
    todos.length === 2 &&
    todos.every(({ date, time }) => date === todos[0]!.date && !time)
  return isOne ? { title: todos.map(({ title }) => title).join('，'), date: todos[0]!.date } : undefined
}

/** 下次休息要去洗牙: only the user knows the day. */
const DAY_OFF =
  /(?:等我?|到)?(?:下次|下回|下个?)(?:轮?休息?|休假|调休|放假)(?:那天|的?时候|日)?|(?:等我?|我)(?:轮?休息?|休假|调休|放假)(?:那天|的?时候|了)/
function askDayOff({ title }: Told): Reply | undefined {
  // 下次休息要去洗牙 loses 下次休息 and then 要, which leaves 去洗牙. Each choice puts a real day in its place, as
  // in 待办：周六去洗牙.
  const [when] = DAY_OFF.exec(title) ?? []
  const thing = when && title.replace(when, '').replace(/^[，,我要得想就再]+/, '')
  if (!thing || thing.length < 2) return undefined
  return asks(
    `${quoted(thing)}放在哪天？`,
    ['明天', '周六', '周日'].map((day) => `待办：${day}${thing}`),
  )
}

export function inGoodTime(reply: Reply | undefined, hearing: Hearing): Reply | undefined {
  const { text, today, clock } = hearing
  // An offer keeps its deeds in `wanted`, so that is looked at before the reply itself.
  const open = onlyTodo(reply?.wanted ?? reply ?? {}, text)
  const whichDay = open && !open.date ? askDayOff(open) : undefined
  if (whichDay) return whichDay
  // 前两天半夜两点楼上还在装修
  if (reply?.wanted?.deeds?.some(({ tool, input }) => tool === createTodo && ((input as Told).date ?? today) < today))
    return undefined
  // A question without `wanted` still waits for its own answer, which a second question would
  // displace.
  if (!reply || HAS_AHEAD.test(text) || NAMES_MOMENT.test(text) || (reply.question && !reply.wanted)) return reply
  const made = reply.wanted ?? reply
  const isNote = made.deeds?.every(({ tool }) => /jotting|remember/.test(tool.name))
  // Notes carry no date of their own, so the day is read from the text, and only if it speaks of
  // expiry or a deadline.
  const { day, rest } = isNote && [EXPIRES, IS_DUE, /截止/].some((form) => form.test(text)) ? readWhen(text, clock) : {}
  const [name = ''] = rest?.split(/[，,。]/) ?? []
  const told = day ? { title: name, date: day } : onlyTodo(made, text)
  // 车险还有一个月到期
  const plan = told && { ...told, title: told.title.replace(/(?:还有|再过|再有)[^，,]{2,5}(?=到期|过期)/, '') }
  const left = plan?.date ? daysBetween(today, plan.date) : 0
  const days = daysAhead(text, left)
  // If no more days are left than the lead, the early reminder would fall on today or before.
  // 周三前交报表 said on Sunday has 3 left and a lead of 1, so it passes; said on Tuesday it doesn't.
  if (!plan?.date || !days || left <= days) return reply
  const date = plan.date
  // 11点前 has its reminder on that day.
  const event = { ...plan, date, title: plan.title.replace(/（[\d:]+ 前）$/, '') }
  // The hour is dropped, as it belongs to the day itself and not to the notice ahead of it.
  const early = earlier(
    { ...event, time: undefined },
    { days, minutes: 0, isEvening: false, hour: '', before: '', after: '' },
    hearing,
  )
  const both = does(createTodos, { todos: [plan, early] })
  if (reply.wanted && isNote)
    return {
      ...asks(`${nameOfDay(today, date)}${quoted(event.title)}要放进待办吗？`, ['放进待办', '不用了']),
      wanted: both,
    }
  // The question stays as it was; only what a yes will do grows by the early reminder.
  if (reply.wanted) return { ...reply, wanted: both }
  // 月底前把水电费给他，你二十八号提醒我
  const hasOwnDay = clausesOf(text).some((each) => each.search(ASKS_TO_REMIND) >= 0 && NAMES_DAY.test(each))
  // Who asked for a reminder gets both at once without a question. If the request names its own
  // day and the plan has an hour, the reply stands as it is.
  if (!isNote && text.search(ASKS_TO_REMIND) >= 0) return hasOwnDay && plan.time ? reply : both
  return {
    ...(isNote ? reply : does(createTodo, plan)),
    said: undefined,
    question: `${nameOfDay(today, dayAfter(date, -days))}先提醒你${isNote ? quoted(event.title) : '一声'}吗？`,
    choices: [`提前${SPANS[days]}提醒我`, '不用了'],
    wanted: isNote ? both : does(createTodo, early),
  }
}
