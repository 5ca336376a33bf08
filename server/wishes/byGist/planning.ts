/** Todos, and reminders that come again. */
import { asksSomething } from '../../assistant/answerTo.ts'
import { findKept, FITS, isTold } from '../../memory/findKept.ts'
import { quoted } from '../../steward/wording.ts'
import { recall } from '../../tools/recallTools.ts'
import { isReminder } from '../../tools/remindBefore.ts'
import { proposeSchedule, repeatedOf, tellReminders } from '../../tools/scheduleTools.ts'
import { createTodo, createTodos, tellDay, tellDays, tellTodo } from '../../tools/todoTools.ts'
import { dayAfter } from '../../userClock.ts'
import { earlier as remindOf } from '../aheadWishes.ts'
import { findLoosely } from '../findTodos.ts'
import { keepTold } from '../keepWishes.ts'
import { likeliest, piecesOf } from '../likeliest.ts'
import { asMeant } from '../listenTo.ts'
import { DAY, HOUR as NAMED_HOUR } from '../phrases.ts'
import { asSettled } from '../putRight.ts'
import { hourBeside, readHours } from '../readHours.ts'
import { comesAgain, isLasting, ofReminder, readRepeat, type Repeat } from '../readRepeat.ts'
import { OF_NEXT_DAY } from '../readTasks.ts'
import { inSameHalf, mondayOf, readWhen } from '../readWhen.ts'
import { HOW_OFTEN, MORNING, OTHER_DAYS, tellFixed } from '../scheduleWishes.ts'
import { VERBS } from '../splitTasks.ts'
import { minutesOf, OWN_MOMENT, shift, usualHour } from '../usualHour.ts'
import { does, says, type Deed, type Hearing, type Reply } from '../Wish.ts'
import { OFTEN } from './called.ts'
import { readList } from './readList.ts'
import {
  ASKS_TO_REMIND,
  clausesOf,
  isThing,
  NAMES_DAY,
  NAMES_HOUR,
  nearestHour,
  OR_ELSE,
  readAhead,
  readPlan,
} from './readPlan.ts'
import { todoName } from './todoName.ts'
import { repeatedName } from './wholeClause.ts'

/** 隔壁老张明天去做胃镜 */
export const OF_OTHERS =
  /^(?!.*(?:[要得]去|[给帮还找向跟和约]隔壁|我))(?:大?[今明后]天|周.|[早晚]上|[上下]午|[^，,]{0,3}点|[，,]){0,5}(?:隔壁|邻居|楼[上下]的?(?:阿姨|大[爷妈叔姐]|奶奶|小伙)|[他她])/

/** 我下周要去体检，周二早上空腹: of the same week. */
const inNextWeek = (text: string) =>
  /下个?(?:周|星期|礼拜)(?![一二三四五六日天末\d])/.test(text)
    ? text
        .replace(/(?<![上下这本每个到至])(?=(?:周|星期|礼拜)[一二三四五六日天])/g, '下')
        .replace(/下个?(?:周|星期|礼拜)(?![一二三四五六日天末\d])(?=[^]*下(?:周|星期|礼拜)[一二三四五六日天])/, '')
    : text

/**
 * VERBS goes into a character class, so it has to stay a plain row of letters, without brackets or
 * bars.
 */
const HAS_VERB = new RegExp(`[${VERBS}去来]`)
/** 布丁，金毛，周二上午拆线 · 得到郑州卸货: what is to be done on that day is a part of the name. */
function withDeed(title: string, told: string): string {
  const deed = told.replace(/（[\d:]+ 前）$/, '')
  // Counts by how much the deed outgrows the title it starts with: 到郑州 and 到郑州卸货 differ by two,
  // and from one to three the longer one is taken whole.
  const rest = deed.startsWith(title.replace(/^得/, '')) ? deed.length - title.length : 0
  if (rest > 0 && rest < 4) return deed
  // With no piece in common the deed is something new. It is added if it is short and the title
  // has no verb: 布丁，金毛 gets 拆线.
  const isApart = !piecesOf(deed).some((piece) => title.includes(piece))
  return isApart && deed.length < 10 && !HAS_VERB.test(title) ? `${title}，${deed}` : title
}

/** 今晚夜班，两点跟四点都得出去巡一圈，到点叫我: one for each hour */
function atEachHour(hearing: Hearing): Reply | undefined {
  const { text, clock, today } = hearing
  if (text.search(ASKS_TO_REMIND) < 0) return undefined
  const { times, rest } = readHours(text, clock)
  if (times.length < 2) return undefined
  // 我一忙就忘喝水，下午两点和四点各叫我一次
  const title = /忘([^，,。了记]{2,8})(?=[，,。])/.exec(text)?.[1] ?? todoName(rest, { ...hearing, text: rest })
  const { day = today } = readWhen(rest, clock)
  const isAtNight = /夜班|今晚|熬夜|半夜/.test(text)
  const early = readAhead(text)?.minutes ?? 0
  const todos = times.map((at) => {
    const isNext = isAtNight && at >= '12' && at < '18'
    const time = shift(at, isNext ? -720 - early : -early)
    // An hour that has passed by now, with the time ahead already taken off, moves on a day too;
    // each hour is judged by itself.
    return { title, time, date: isNext || clock.at(day, time) <= Date.now() ? dayAfter(day, 1) : day }
  })
  return title.length > 1 ? does(createTodos, { todos }) : undefined
}

const INTO_TODOS = /[，,。]放进待办[吧。！!]*$/

/** 教练说周二的课挪到周三，你六点半叫我 */
const PUT_OFF = new RegExp(`(?:${DAY})的?([^，,。]{1,8}?)(?:又|给)?(?:挪|改|换|推迟?|调|提前)到了?(${DAY})了?`)

/** 修鞋的只有上午在，我明天九点过去把鞋拿了，别忘了: when others are there is no part of the name. */
const withoutHours = (text: string) => {
  // The split leaves every comma with its clause, so joining without a separator gives back the
  // same text.
  const clauses = text.split(/(?<=[，,])/)
  const rest = clauses.filter((clause) => !/只有?[^，,]{0,4}(?:在|开门?|上班|营业|有人)[，,]?$/.test(clause)).join('')
  // If the clause that was dropped held the only day, or nothing would be left, the text stays
  // whole: a day lost here couldn't be read later.
  return clauses.length > 1 && rest && new RegExp(DAY).test(rest) ? rest : text
}

export function keepPlan(spoken: Hearing): Reply | undefined {
  const heard = { ...spoken, text: withoutHours(spoken.text), words: withoutHours(spoken.words) }
  // 周二的课挪到周三 is turned into 周三课, so that the old day isn't read as the day of the plan. This is
  // done to `words` as well, since the name may be taken from there.
  const hearing = {
    ...heard,
    text: asSettled(inNextWeek(heard.text).replace(OF_NEXT_DAY, '$1').replace(INTO_TODOS, '')).replace(PUT_OFF, '$2$1'),
    words: asSettled(heard.words).replace(PUT_OFF, '$2$1'),
  }
  const { text } = hearing
  // 下午两点和四点各提醒我喝一次水
  const each = /(?<!每)各(?:提醒|[叫喊催]|响)/.test(text) ? atEachHour(hearing) : undefined
  if (each) return each
  // 周二和周五上午国画课
  if (comesAgain(text)) return keepRepeated(hearing)
  // What neighbours do on some day is no plan of the user's, unless a reminder is asked for in the
  // same breath.
  if (OF_OTHERS.test(text) && text.search(ASKS_TO_REMIND) < 0) return undefined
  // Several hours for a medicine mean every day, even where 每天 isn't said.
  if (hoursOf(hearing).length) return keepRepeated(hearing)
  const apart = atEachHour(hearing)
  if (apart) return apart
  // 延续注册要带身份证、执业证，先存到这儿
  if (/存(?:[到在着]|一?下|个底)|放[你您这]/.test(text) && !readWhen(text, hearing.clock).day) return keepTold(hearing)
  // 自然博物馆周一闭馆，票要提前三天约
  if (OPENS.test(text) && text.search(ASKS_TO_REMIND) < 0 && !/我|得|去|赶|取|买|拿|[今明后]天|今晚/.test(text))
    return keepTold(hearing)
  // 我11月2号生日，要记得
  if (/生日|纪念日/.test(text) && /记|[农阴]历/.test(text) && text.search(ASKS_TO_REMIND) < 0) return keepTold(hearing)
  // 降压药早饭后吃一粒，七点半提醒我
  if (
    /药|钙片|维[生D他]|叶酸|鱼油/.test(text) &&
    /[饭餐][前后]|睡前/.test(text) &&
    !/把/.test(text) &&
    !readWhen(text, hearing.clock).rest.includes('今天') &&
    !new RegExp(DAY).test(text)
  )
    return keepRepeated({ ...hearing, text: `每天${text}` })
  // 那句话能找出来吗？明天讲课要用
  if (/能(?![^，,]*帮我)[^，,]*[吗么][?？]/.test(text) && text.search(ASKS_TO_REMIND) < 0) return undefined
  // 公交车七点二十那班老是晚点
  if (
    /老是|总是|每次都/.test(text) &&
    NAMES_HOUR.test(text) &&
    !/[要得]|忘/.test(text) &&
    text.search(ASKS_TO_REMIND) < 0
  )
    return undefined
  const todos = readList(hearing)
  // One entry is no list and goes on to be read as a plan; of a longer one the first thirty are
  // kept.
  if (todos.length > 1) return does(createTodos, { todos: todos.slice(0, 30) })
  // 十点一刻的会
  const named = todoName(
    heard.text === asMeant(heard.words) ? hearing.words.replace(ABOUT, '') : text,
    hearing,
  ).replace(/^的会$/, '开会')
  // Without a plan the title is '', which leads to undefined further down, once the name has been
  // worked out.
  const { ahead, asked = '', ...read } = readPlan(hearing) ?? { title: '' }
  // 晚自习前喊我一声
  const isAll =
    !asked ||
    /^[加设定建记]|^开始$|前$|谢|待办|[列放]进/.test(asked) ||
    // 明天九点开会，今晚八点提醒我开始写材料
    2 * piecesOf(asked).filter((piece) => named.includes(piece)).length >= piecesOf(asked).length
  // What the reminder is for is added if less than half of its pieces are in the name: one shared
  // piece out of three isn't enough, one out of two is. The moment is cut from the title if an
  // hour was read, as it has its own field.
  const title = (isAll ? named : `${named}，${asked}`).replace(read.time ? OWN_MOMENT : '', '')
  // 衣服晾外面呢，三点有雨，两点五十喊我收一下
  const [, deed = ''] = /(?:提醒|[叫喊催])我去?([收关看翻熨倒拔浇喂擦])一下/.exec(text) ?? []
  // 明天早八，七点二十喊我，起不来要被点名了
  const isReason = clausesOf(text).some((each) => each.includes(named) && OR_ELSE.test(each))
  const isNamed = named.length > 1 && isThing(named) && read.title !== '起床' && !isReason
  // `named` gives the title, while day and hour come from `readPlan`. Where the name is too short,
  // no thing, or merely the reason for being called, the plan is kept as it was read.
  const plan = isNamed
    ? { ...read, title: withDeed(deed && !title.includes(deed) ? `${title}，${deed}一下` : title, read.title) }
    : read
  if (!read.title) return undefined
  if (plan.time) plan.title = plan.title.replace(OWN_MOMENT, '')
  const due = /（[\d:]+ 前）$/.exec(read.title)?.[0] ?? ''
  // A due mark such as （15:00 前） stands in the title that `readPlan` gave, and would be lost with
  // the other name.
  if (due && !plan.title.endsWith(due)) plan.title += due
  // 汤得炖一个半小时，到点喊我关火
  plan.title = [...new Set(plan.title.replace(/^\p{Script=Han}\s+(?=\p{Script=Han}{2})/u, '').split('，'))].join('，')
  const { date } = plan
  // Time ahead is read here if nobody asks to be reminded; otherwise it comes as `ahead` from
  // `readPlan`, and is dealt with at the end.
  const early = text.search(ASKS_TO_REMIND) < 0 ? readAhead(text) : undefined
  // 车审11月18到期，提前半个月吧
  if (early?.days && date && /到期|过期|截止/.test(plan.title)) {
    const reminder = remindOf({ ...plan, date }, { ...early, hour: '', before: '', after: '' }, hearing)
    return does(createTodos, { todos: [plan, reminder] })
  }
  // 二月十四号定个餐厅，提前一周
  if (early?.days && date) return does(createTodo, { ...plan, date: dayAfter(date, -early.days) })
  // 明晚八点抢票，提前五分钟
  if (early?.minutes && date && plan.time) {
    const reminder = remindOf({ ...plan, date }, { ...early, hour: '', before: '', after: '' }, hearing)
    return does(createTodos, { todos: [plan, reminder] })
  }
  // A reminder apart needs a date to count back from, and one given in minutes needs an hour as
  // well. Without these the plan is created alone.
  if (!ahead || !date || (ahead.minutes && !plan.time)) return does(createTodo, plan)
  const reminder = remindOf({ ...plan, date }, { ...ahead, before: '', after: '' }, hearing)
  const hasAll = !ahead.what || reminder.title.includes(ahead.what)
  return does(createTodos, {
    todos: [plan, { ...reminder, title: hasAll ? reminder.title : `${reminder.title}，${ahead.what}` }],
  })
}

/** 快递说四点左右到 */
const ABOUT = /(?<=点半?)(?:左右|前后|来钟|多钟)/g

const HOUR = '每次几点？'
const DATE = '每月几号？'
/** Who says so wouldn't be served by a single reminder. */
const IS_OFTEN = /每|逢|年年|[次回]回|[一两三][次回顿]|以后|往后/

/** Of medicine and the like, which comes each day: 早上七点一片，晚上七点一片 */
function hoursOf({ text, clock }: Hearing): string[] {
  if (!/(?<![换买取拿配])药(?![房店])|血[压糖]|打针|[片粒颗]/.test(text)) return []
  const { times } = readHours(text, clock)
  // If the hours don't stand in one row, each clause is read for its own. The set keeps an hour
  // named twice from giving two reminders.
  const apart = clausesOf(text).flatMap((each) => readWhen(each, clock).time ?? [])
  const hours = times.length > 1 ? times : [...new Set(apart)]
  // A single hour is returned as none, because callers take a filled list to mean several doses a
  // day.
  return hours.length > 1 ? hours : []
}

/** 医生说维D每天一粒 · 找李老师，周二周四上午在: told to be known, and not to be reminded of. */
const OPENS =
  /(?:(?:周|星期|礼拜)[一二三四五六日天末]|[上下]午|中午|早上|晚上|节假日|每天|工作日|初一|十五)[^，,。]{0,6}(?:在(?:[馆店]里?|门诊)?|开门?|闭馆|[关锁]门|打烊|收摊|休[息市馆诊]|营业|坐诊|停诊|出诊|有人|有号)(?=[，,。]|$)/
const IS_FACT = new RegExp(
  `(?:医生|大夫|药师|老师|护士|师傅|店[员家]|客服|教练|营养师|专家)[^，,。]{0,3}(?:说|讲|交代|嘱咐|叮嘱)(?!的(?=$|[，,。]))|我[^，,。]{0,3}(?:轮?休|休息日?|早班|晚班|夜班)是|${OPENS.source}`,
)
/** 每天走一万步，大夫说我血糖高: the rest tells why, or which day is left out. */
const EACH_DAY_FIRST = /^我?(?:想|要)?(?:每天|天天)(?![^，,]*(?:药|[片粒]|在|[开关]门|营业))[^，,]{3,}[，,]/
/**
 * A fact is kept as a note instead of a reminder. Any sign that the user wants something done,
 * such as 我要, 监督 or a daily limit, outweighs the doctor or the opening hours.
 */
export const isFact = ({ text }: Hearing): boolean =>
  IS_FACT.test(text) &&
  !EACH_DAY_FIRST.test(text) &&
  text.search(ASKS_TO_REMIND) < 0 &&
  // 医生又说我了，酒以后不喝了，一周最多一次
  !/打卡|我(?:想|要|得|打算)|[让叫喊]我|监督|盯|(?:以后|往后)[^，,]{0,4}不|(?:一周|一天)最多/.test(text)

/** Where no hours are named: 阿莫西林一天三次 */
const USUAL_DOSES: readonly [RegExp, readonly string[]][] = [
  [/[一每][天日][吃服喝滴喷打抹涂]?[四4][次回顿遍包袋支]/, ['08:00', '12:00', '16:00', '20:00']],
  [/早晚各?[一两半\d]?[片粒颗袋支滴次]/, ['08:00', '20:00']],
  [/[一每][天日][吃服喝滴喷打抹涂]?[两二2][次回顿遍包袋支]/, ['08:00', '20:00']],
  [/[一每][天日][吃服喝滴喷打抹涂]?[三3][次回顿遍包袋支]/, ['08:00', '12:30', '19:00']],
]
/**
 * The first row that fits wins. An empty list, not undefined, means that no usual hours are known,
 * so callers can take its length.
 */
const dosesOf = (text: string) => USUAL_DOSES.find(([often]) => often.test(text))?.[1] ?? []
export const isDose = (text: string): boolean =>
  dosesOf(text).length > 0 &&
  /药|西林|霉素|[一-龥]灵(?!魂)|空腹|[饭餐][前后][吃服]|散(?!步)|头孢|胶囊|颗粒|冲剂|[片粒袋]|口服|喷雾|软膏|滴[眼鼻耳]|胰岛素|降[压糖]/.test(
    text,
  ) &&
  !/打卡|习惯/.test(text)

/** 九点钢琴课，八点半喊我出门: the hour of the reminder, where it has one of its own. */
function askedAt({ text, clock }: Hearing): string | undefined {
  const timed = clausesOf(text).filter((each) => readWhen(each, clock).time)
  const asked = timed.filter((each) => each.search(ASKS_TO_REMIND) >= 0)
  const [first = '', ...others] = asked
  // Gives up unless exactly one clause asks, with a single hour in it, and another clause has an
  // hour too; else there is no event to set the reminder against.
  if (others.length || !first || timed.length < 2 || (first.match(ALL_HOURS)?.length ?? 0) > 1) return undefined
  const event = readWhen(
    timed.find((each) => each !== first)!,
    clock,
  ).time
  // The hour asked for is taken on the side nearest to the event: 八点半 beside 九点钢琴课.
  return nearestHour(readWhen(first, clock).time!, first, event)
}
const WAKES = /睡过(?!午)|起不来|起床|早[班读会市起]|早自习|头班/
const OTHERS_DO = /^(?:老板|领导|[他她]们?|邻居|隔壁|同事|室友|同桌|楼[上下])(?!.*(?:我得|我要|帮我|记))/
/** One of several, each with a name of its own, on the days that all of them share. */
function repeatOne(hearing: Hearing, clause: string): readonly Deed[] {
  // `rest` is taken out so that it doesn't end up in the tool's input with the spread. A text
  // without a rhythm counts as daily.
  const { rest: _rest, ...often } = readRepeat(hearing.text) ?? { frequency: 'daily' as const, rest: '' }
  const { time } = readWhen(clause, hearing.clock, dayAfter(hearing.today, 1))
  const title = repeatedName(clause.replace(/每天|天天/, ''))
  return time && title.length > 1
    ? does(proposeSchedule, { ...often, title, requirement: `提醒我${title}`, time }).deeds!
    : []
}
/**
 * Global, and used with `match` alone, which starts anew each time; `test` would remember where it
 * stopped.
 */
const ALL_HOURS = new RegExp(NAMED_HOUR, 'g')

/** 每天早上就别叫我起床了 */
const NO_CALL = /(?:别|不用|不要|甭)(?:再|来)?(?:提醒|[叫喊催])我(?!忘|迟|误)/

export function keepRepeated(heard: Hearing): Reply | undefined {
  const hearing = { ...heard, text: ofReminder(heard.text), words: ofReminder(heard.words) }
  const { text, today, clock } = hearing
  if (NO_CALL.test(text)) return undefined
  if (isFact(hearing)) return keepTold(hearing)
  const isAsked = text.search(ASKS_TO_REMIND) >= 0
  // 老板每周一都要发一通火
  if (!isAsked && (OTHERS_DO.test(text) || /以前|从前|那时|小时候|当年|讨厌|受不了|[好真很]?烦(?:死了?)?$/.test(text)))
    return undefined
  const each = clausesOf(text)
  // 组会每周三上午九点，周二晚上提醒我做PPT
  const onOwnDay = each.find(
    (clause) => /^(?:周|星期|礼拜)[一二三四五六日天]/.test(clause) && clause.search(ASKS_TO_REMIND) >= 0,
  )
  // In 组会每周三上午九点，周二晚上提醒我做PPT the rhythm belongs to the meeting and the request to another day, so
  // 每周二晚上提醒我做PPT is read afresh. The new text starts with 每 and no longer fits `onOwnDay`, which
  // ends the recursion.
  if (onOwnDay && each.some((clause) => /每(?:周|星期|礼拜)/.test(clause)))
    return keepRepeated({ ...hearing, text: `每${onOwnDay}`, words: `每${onOwnDay}` })
  const asked = each.filter((clause) => clause.search(ASKS_TO_REMIND) >= 0 && readWhen(clause, clock).time)
  const timed = each.filter((clause) => NAMES_HOUR.test(clause))
  // 我每天六点遛狗，七点送孩子，八点上班 tells of a life.
  if (timed.length > 2 && !isAsked && !/药|[片粒颗]/.test(text)) return undefined
  // 每天一点叫我午睡，一点四十叫我起来
  const both = asked.length > 1 ? asked.flatMap((clause) => repeatOne(hearing, clause)) : []
  // All or nothing: if one of the clauses gave no hour or name, the text is read as a single
  // reminder below instead of silently losing one.
  if (both.length > 1 && both.length === asked.length) return { deeds: both }
  const next = dayAfter(today, 1)
  // 八点 is that of the morning, whatever the clock says now.
  const early = { ...clock, day: () => next, time: () => '00:00' }
  const hours = hoursOf(hearing)
  // 早上七点和晚上七点要吃降压药 · 一天一片
  const isDaily =
    hours.length > 0 ||
    isLasting(text) ||
    (!NAMES_DAY.test(text) && /一天[一两三]?[片粒次颗回趟针]|都(?:要|得)?(?:[叫喊催响]|提醒)/.test(text))
  // The daily rhythm is a fallback for texts in which `readRepeat` finds none, and hands on the
  // whole text as what is left to read.
  const repeat = readRepeat(text) ?? (isDaily ? { frequency: 'daily' as const, rest: text } : undefined)
  if (!repeat && /每个?月|月月|按月/.test(text) && !OTHER_DAYS.test(text)) return says(DATE)
  if (!repeat && OTHER_DAYS.test(text) && !NAMES_DAY.test(text)) return tellFixed(text)
  // 每到月底我就开始吃土
  if (!isAsked && /我就/.test(text)) return undefined
  // `keepPlan` sends here what `comesAgain` accepts, and this sends single plans back. A text
  // accepted there has to find a rhythm or an answer here, or the two would call each other
  // without end.
  if (!repeat) return IS_OFTEN.test(text) ? says(HOW_OFTEN) : keepPlan(hearing)
  const { rest: told, ...often } = repeat
  const { times: inRow, rest } = readHours(told, clock)
  const apart = hours.length ? undefined : askedAt({ ...hearing, clock: early })
  // 六点半就要到，我怕睡过头，每天五点四十喊我
  const isWoken = WAKES.test(text) && !/晚|下午|午[睡休]|夜班/.test(text)
  const own = apart && isWoken ? hourBeside(apart, '', '07:00') : apart
  // An hour that belongs to the reminder comes before hours told in a row, and these before the
  // hours of a medicine.
  const times = own ? [own] : inRow.length ? inRow : hours
  // 每天两点五十拦住我，就说“你不饿”
  const [, quoted] = /[“"「]([^”"」]{2,20})[”"」]/.exec(rest) ?? []
  const plan = readPlan({ ...hearing, text: rest.replace(OFTEN, ''), today: next, clock: early })
  // 消防泵每个月1号要查: 查 alone names nothing.
  const learnt = repeatedName((often.everyDays ? told : text).replace(OFTEN, ''))
  // Words in quotes are the user's own wording and come first. A learnt name of a single letter,
  // such as 查, gives way to the title of the plan.
  const named = quoted ?? (learnt.length > 1 ? learnt : (plan?.title ?? learnt))
  // 三天换一次药
  // 平时上班那几天早上七点叫我
  const isOnlyWoken = isWoken && /睡过|起不来/.test(text) && plan?.asked === undefined
  const title = isOnlyWoken ? '起床' : often.everyDays ? named.replace(/一[次回遍]/, '') : named
  // 一三五下午做理疗，四点
  const only = rest.match(ALL_HOURS)?.length === 1 ? readWhen(rest, early).time : undefined
  // Compared within twelve hours, so morning against evening is no difference: 04:00 and 16:00
  // both leave 240. 15:00 leaves 180, and then the hour named in the text replaces that of the
  // plan.
  const isLost = !!only && !!plan?.time && minutesOf(only) % 720 !== minutesOf(plan.time) % 720
  const said = (isLost ? only : plan?.time) ?? readWhen(rest, early).time
  // 天天晚上量血压，你到八点说一声
  const near =
    said && /晚上|睡前|晚饭/.test(text) && !/早|上午|中午|下午/.test(text) ? inSameHalf(said, text, '20:00') : said
  // 早饭前吃药，每天六点五十喊我
  const isMorning = !!said && (isWoken || (/早[饭餐上晨]|清[早晨]|空腹/.test(text) && !/晚|下午/.test(text)))
  const at = isMorning ? hourBeside(said, '', '07:00') : near
  // 一天两顿，早饭后晚饭后
  const isOpen = !NAMES_HOUR.test(text) || !(at || usualHour(text))
  // The usual doses step in if no hour was named, or the one named led to none; hours that were
  // read are not overruled by them.
  const usual = isOpen && !times.length ? dosesOf(text) : times
  // The first hour leads and the others go into `moreTimes`. With an empty list the single hour is
  // used, less the minutes ahead: 08:00 with ten minutes becomes 07:50.
  const [time = at && plan?.ahead?.minutes ? shift(at, -plan.ahead.minutes) : at, ...moreTimes] = usual
  if (!title) return undefined
  const how = daysBefore(often, plan?.ahead?.days ?? 0)
  const hour = time ?? usualHour(text) ?? readWhen(rest, early).about
  // A daily reminder without an hour is asked about. Weekly, monthly and every-few-days ones go on
  // with 09:00, and MORNING is said along with them.
  if (!hour && how.frequency === 'daily' && !how.everyDays) return says(HOUR)
  const reply = does(proposeSchedule, {
    ...how,
    title,
    requirement: `提醒我${title}`,
    time: hour ?? '09:00',
    moreTimes,
  })
  return hour ? reply : { ...reply, said: MORNING }
}

/** 每月25号扣房贷，提前一天说 · 每年清明前一周 */
function daysBefore(often: Omit<Repeat, 'rest'>, days: number): Omit<Repeat, 'rest'> {
  const { dayOfMonth, daysOfWeek, months } = often
  // Counts back within 0 to 6: day 1 with two days ahead is 6, the week before. Seven days ahead
  // give the same weekday.
  if (daysOfWeek) return { ...often, daysOfWeek: daysOfWeek.map((day) => (day - (days % 7) + 7) % 7) }
  if (!dayOfMonth || !days) return often
  // Without named months each month is taken as thirty days: the 25th less one is the 24th, the
  // 1st less one is the 30th.
  if (!months) return { ...often, dayOfMonth: ((dayOfMonth - days + 29) % 30) + 1 }
  // With named months a real calendar is used, in a fixed year that has no leap day. April 5 less
  // seven days counts -3 from April 1, which is March 29, so month and day both change.
  const early = months.map((month) => dayAfter(`2027-${String(month).padStart(2, '0')}-01`, dayOfMonth - 1 - days))
  return { ...often, months: early.map((day) => Number(day.slice(5, 7))), dayOfMonth: Number(early[0]!.slice(8)) }
}

/**
 * The group is filled by 下周, 这周 or 本周. 最近 or 接下来 match without it and are answered with seven days
 * from today.
 */
const WEEK = /(下|这|本)?个?(?:周|星期|礼拜)(?![一二三四五六日天末\d])|最近|[这未接][几来下]/

/** 明天忙不忙 · 牙医是几号来着 */
const ASKS_PLANS =
  /忙|安排|事|空|计划|待办|日程|几[点号]|哪天|时候|提醒|[叫喊]我|[干做弄办]|剩|忘|漏|有[什啥没哪]|明天|今天|周|礼拜|最近/

export function tellPlans(hearing: Hearing): Reply | undefined {
  const { text, clock, today } = hearing
  // A longer statement that asks nothing isn't taken for a question about plans; a short one is,
  // as 明天忙不忙 may come without any mark.
  if (!asksSomething(text) && text.length > 12) return undefined
  if (!ASKS_PLANS.test(text)) return does(recall, { question: text.slice(0, 100) })
  const again = repeatedOf(hearing.world, hearing.userId)
  const asked =
    /几点|时候|哪天|多久/.test(text) && !hearing.todos().some(({ title }) => likeliest([title], String, text))
  // The words of asking become spaces, so that the thing itself is compared with the titles of
  // what repeats, and not 几点 or 提醒.
  const repeated = asked
    ? findLoosely(again, text.replace(/提醒|[叫喊催]我|来着|时候|什么|哪天|几点/g, ' '))
    : undefined
  if (repeated)
    return says(`${repeated.when}，${quoted(repeated.title)}。${repeated.isWaiting ? '还等你点确认。' : ''}`)
  // 老吴家柜子多宽来着 asks for no plan, though 去老吴家量柜子 is one.
  if (!/几点|时候|安排|忙|空/.test(text) && isTold(hearing.world, hearing.userId, text))
    return does(recall, { question: text })
  const { day } = readWhen(text, clock)
  if (!day && /提醒|闹[钟铃]/.test(text) && /哪|什么|啥|几个|有/.test(text)) return does(tellReminders, {})
  // Reminders are left out, or the answer might name the reminder's hour instead of that of the
  // event it belongs to.
  const events = hearing.todos().filter((todo) => !isReminder(todo))
  const named = likeliest(events, ({ title }) => title, text)
  if (named && named.shared > 1) return does(tellTodo, { id: named.one.id })
  if (findKept(hearing.world, hearing.userId, text).fit >= FITS) return does(recall, { question: text })
  const [, which = ''] = WEEK.exec(text) ?? []
  if (/周末/.test(text) && day) return does(tellDays, { from: day, days: 2, name: '周末' })
  if (day) return does(tellDay, { date: day })
  // 下周 starts seven days after this week's Monday. For 这周 and 本周 the days already gone by are
  // shown too.
  if (which)
    return does(tellDays, { from: dayAfter(mondayOf(today), which === '下' ? 7 : 0), days: 7, name: `${which}周` })
  return WEEK.test(text) ? does(tellDays, { from: today, days: 7, name: '接下来一周' }) : does(tellDay, {})
}
