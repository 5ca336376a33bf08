/** 周末不用叫 · 每天都要 · 还是提前两天吧: how often, and how long before, of a reminder that stands. */
import { titleIn } from '../gist/titleIn.ts'
import { quoted } from '../steward/wording.ts'
import { nameOfDay } from '../tools/nameOfDay.ts'
import { isReminder, remindersOf } from '../tools/remindBefore.ts'
import { changeSchedule, proposeSchedule, repeatedOf, type Repeated } from '../tools/scheduleTools.ts'
import { deleteTodo, moveTodos, renameTodo } from '../tools/todoChanges.ts'
import { createTodo, createTodos } from '../tools/todoTools.ts'
import { dayAfter, dayText } from '../userClock.ts'
import { earlier } from './aheadWishes.ts'
import { keepRepeated } from './byGist/planning.ts'
import { ASKS_TO_REMIND, NAMES_DAY } from './byGist/readPlan.ts'
import { daysInRow } from './daysInRow.ts'
import { findLoosely, findTodos, lastNaming } from './findTodos.ts'
import { readLimits } from './lasting.ts'
import { likeliest } from './likeliest.ts'
import { asMeant } from './listenTo.ts'
import { DAY, EDGES, NUMBER } from './phrases.ts'
import { hourBeside, readHours } from './readHours.ts'
import { readMinutes } from './readMinutes.ts'
import { readRepeat, type Repeat } from './readRepeat.ts'
import { WHEN } from './readTasks.ts'
import { readNumber, readWhen } from './readWhen.ts'
import { changeAll, restOnce } from './scheduleChangeWishes.ts'
import { hourNear } from './standsAlready.ts'
import { shift } from './usualHour.ts'
import { asks, does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

/** By its name, or as the one that was just spoken of; the only one there is needs neither. */
function findAgain(hearing: Hearing, words: string): Repeated | undefined {
  const all = repeatedOf(hearing.world, hearing.userId)
  const reply = lastNaming(hearing)
  const spokenOf = all.find(({ title }) => /每/.test(reply) && reply.includes(quoted(title)))
  return findLoosely(all, words) ?? spokenOf ?? (hearing.todos().length ? undefined : all[0])
}

const WEEKDAY = '(?:周|星期|礼拜)[一二三四五六日天]'
const NOT_THEN = '(?:就|都|那[天次个节趟]|的时候|的|也|先|我)*(?:不(?![行够好])|别|甭|除外|休息|停|放假|没有?课)'
const DAYS_OFF = new RegExp(
  `^(?:那|不过|就|但|但是)*(?:每个?|逢)?(周末|${WEEKDAY}(?:[和、跟到至]?(?:周|星期|礼拜)?[一二三四五六日天])*)(?:[^，,不别]{1,8}[，,])?${NOT_THEN}([^，,。]{0,8})(?:[，,。！!][^]*)?$`,
)

function leaveOut(hearing: Hearing, [said = '', days = '']: readonly string[]): Reply | undefined {
  // 周五不跑了，改周六
  if (/[?？]|[改换]/.test(said)) return undefined
  // 星期天不开门，那天就别喊我了: of what rings on its own, the only one that can be meant
  const ringing = repeatedOf(hearing.world, hearing.userId).filter(({ title }) => /起床/.test(title))
  const isCalled = ringing.length === 1 && /[叫喊催]我/.test(said)
  const one = findAgain(hearing, '') ?? (isCalled ? ringing[0] : undefined)
  // 周五不上晚自习，不用接, of what stands on each day of this week
  const { day } = readWhen(days, hearing.clock)
  const todo = hearing.todos().find(({ title, date }) => date === day && hearing.question.includes(quoted(title)))
  if (todo && !/每/.test(hearing.question)) return does(deleteTodo, { ids: [todo.id] })
  const off = /周末/.test(days) ? [6, 0] : (readRepeat(`每${days}`)?.daysOfWeek ?? [])
  if (!one || one.frequency === 'monthly' || !off.length) return undefined
  const before = one.frequency === 'daily' ? [1, 2, 3, 4, 5, 6, 0] : (one.daysOfWeek ?? [])
  const daysOfWeek = before.filter((day) => !off.includes(day))
  return daysOfWeek.length && daysOfWeek.length < before.length
    ? does(changeSchedule, { id: one.id, from: one.time, change: { frequency: 'weekly', daysOfWeek } })
    : undefined
}

const ONCE =
  /^(?:周|星期|礼拜)[一二三四五六日天][^，,。]{0,8}(?:请假|放假|停课|有事)|^(?:[哎唉诶呀哦啊]+[，,\s]*)?(?:[这本下]个?(?:周|星期|礼拜)[一二三四五六日天末]?|大?[今明后][天晚]|[^，,]{0,3}(?:国庆|春节|过年|五一|元旦|中秋|放假|寒假|暑假|出差)|这[几两三]天|这次|这回)[^]*?(?:不[一-龥]|别|甭|停|请假|取消|放假)|^(?!.*(?:以后|往后))[^，,。]{0,10}(?:[这本下]个?(?:周|星期|礼拜)|[今明后]天|这[次回])[^，,。]{0,6}(?:停|取消|放假|休息|不[上去开用练学来])|[停歇]一[次回周]/

/** 国庆期间不用提醒 · 这周二老师请假，不上了 */
function leaveOnce(hearing: Hearing): Reply | undefined {
  const { text, clock, todos } = hearing
  const { day } = readWhen(text, clock)
  if (/[?？]|改|换|开始|以后|那次/.test(text) || text.length > 30 || findTodos(hearing, text).length) return undefined
  if (todos().some(({ date }) => date === day)) return undefined
  const spokenOf = /每/.test(lastNaming(hearing)) ? findAgain(hearing, '') : undefined
  // 这个礼拜五老师请假，不要叫我: the only one of that day
  const [ofDay, ...others] = repeatedOf(hearing.world, hearing.userId).filter(
    ({ daysOfWeek }) => day && daysOfWeek?.includes(new Date(day).getUTCDay()),
  )
  // 这个星期的国画课停一次
  const named = likeliest(repeatedOf(hearing.world, hearing.userId), ({ title }) => title, text)?.one
  const one = named ?? spokenOf ?? (ofDay && !others.length && /提醒|[叫喊催]|课|班/.test(text) ? ofDay : undefined)
  const rests = one && restOnce(one, text, hearing)
  return (
    rests ??
    (one &&
      says(
        `${quoted(one.title)}${one.when} 都来。哪几天不提醒，说日子就行，比如这周三。要停久一些，就整个停掉，回头再开。`,
        [`${one.title.split('，')[0]}停掉`],
      ))
  )
}

const EMPTY =
  /(?:以后|往后|今后|从?[今明]天(?:开始|起)?|开始|都|要|得|也|提醒|叫|喊|催|响|通知|我|你|一[下声次]|这样|如此|这个点|这时候|同样|是|有|的|来|给|帮|重复|循环|改成|就|吧|啊|呀|哦|设成|弄成|变成|那|它|，|,|。|！|!)/g

/** How often, of what stands on a day: 每周都要 */
function oftenIn(text: string, date: string): Repeat | undefined {
  const repeat = readRepeat(text)
  if (repeat) return repeat
  const [week] = /每个?(?:周|星期|礼拜)|周周/.exec(text) ?? []
  const [month] = /每个?月|月月/.exec(text) ?? []
  if (week) return { frequency: 'weekly', daysOfWeek: [new Date(date).getUTCDay()], rest: text.replace(week, '') }
  return month ? { frequency: 'monthly', dayOfMonth: Number(date.slice(8)), rest: text.replace(month, '') } : undefined
}

const LONGEST = 22
/** 每天都要, right after 明早六点叫我 */
function makeRepeated(hearing: Hearing): Reply | undefined {
  const { text, clock, words } = hearing
  // 降压药我老是忘了吃，每天七点半叫我: one clause says less than the whole.
  if (words.length > LONGEST) return undefined
  const [todo] = /「/.test(hearing.question) ? findTodos(hearing, '') : []
  const repeat = todo && oftenIn(text, todo.date)
  if (!repeat || /[?？]/.test(text)) return undefined
  const { rest, ...often } = repeat
  const { time, about, rest: left } = readWhen(rest, clock, todo.date)
  const named = left.replace(EMPTY, '')
  if (named && !findLoosely([todo], named)) return undefined
  const hour = time ?? about ?? todo.time ?? '09:00'
  return does(proposeSchedule, {
    ...often,
    title: todo.title,
    requirement: `提醒我${todo.title}`,
    time: hour,
  })
}

const SPAN = `(?:半|${NUMBER})个?半?(?:小时|钟头|分钟|刻钟|天|周|星期|礼拜)`
/** 还是提前两天吧 · 牙医的提醒改成提前两小时 */
const AHEAD = new RegExp(
  `^([^，,。]{0,14}?)(?:的?提醒)?(?:还是|就|也|都|要|得|再|给我|改[成为到]?|换[成为]|[，,])*提[前早](${SPAN})(?:就|再|来|也)*((?:提醒|叫|喊|说|告诉|通知)?[^，,。]{0,4}?)[吧呗]?(?:[，,。！!][^]*)?$`,
)
const EARLIER = new RegExp(`提[前早]${SPAN}|[前头]一?天`)

function changeAhead(hearing: Hearing, [said = '', name = '', span = '', how = '']: readonly string[]) {
  if (/[?？]|[他她]|了[。！!]*$/.test(said)) return undefined
  const words = name.replace(EDGES, '')
  // 合唱团周四两点排练，提前一小时告诉我 is a new one.
  const { day, time: hour } = readWhen(words, hearing.clock)
  if (day || hour) return undefined
  const [count = '一'] = /^(?:半|[\d一两二三四五六七八九十]+)/.exec(span) ?? []
  const unit = span.endsWith('天') ? 1 : /[周期拜]$/.test(span) ? 7 : 0
  const [days, minutes] = [unit * readNumber(count), readMinutes(span).minutes ?? 0]
  const stands = hearing.todos().filter((todo) => !isReminder(todo))
  const [todo] = words ? [findTodos(hearing, words)[0] ?? findLoosely(stands, words)] : findTodos(hearing, '')
  const again = findAgain(hearing, words)
  if (again && !todo) {
    if (words && !findLoosely([again], words)) return undefined
    // 每月25号扣房贷，提前一天说: the same again, but for the span.
    const before = hearing.earlier.find(
      (each) => EARLIER.test(each) && readRepeat(each) && findLoosely([{ title: each }], again.title),
    )
    const text = asMeant(before ?? '').replace(EARLIER, `提前${span}`)
    if (before) return keepRepeated({ ...hearing, text, words: text, earlier: [] })
    // 每月最后一天报考勤，提前一天吧
    const { dayOfMonth = 0, daysOfWeek } = again
    const change =
      minutes > 0
        ? { time: shift(again.time, -minutes) }
        : dayOfMonth > days
          ? { dayOfMonth: dayOfMonth - days }
          : { daysOfWeek: daysOfWeek?.map((day) => (day - (days % 7) + 7) % 7) }
    return does(changeSchedule, { id: again.id, from: again.time, change })
  }
  if (!todo || isReminder(todo) || (minutes && !todo.time)) return undefined
  const { title, date, time } = todo
  const [reminder] = remindersOf(hearing.world, todo)
  const isOfReminder = reminder ?? (/提醒/.test(said) || how)
  if (!isOfReminder) return undefined
  const told = earlier(
    { title, date, time: time ?? undefined },
    { days, minutes, isEvening: false, hour: '', before: '', after: '' },
    hearing,
  )
  if (hearing.clock.at(told.date!, told.time!) <= Date.now()) return says('提前提醒的时间已经过了，这次就不提前了。')
  if (!reminder) return does(createTodo, told)
  const moved = does(moveTodos, { ids: [reminder.id], date: told.date!, time: told.time })
  return reminder.title.startsWith(told.title)
    ? moved
    : { deeds: [...does(renameTodo, { id: reminder.id, title: told.title }).deeds!, ...moved.deeds!] }
}

/** 五点吧，路上堵, right after something was set for half past */
function moveBare(hearing: Hearing, [, said = '']: readonly string[]): Reply | undefined {
  const { question, clock } = hearing
  const [todo, ...others] = hearing.todos().filter(({ title }) => question.includes(quoted(title)))
  const { day, time, rest } = readWhen(said, clock, todo?.date)
  const isAsked = /[?？]$/.test(question) && !question.endsWith(WHEN)
  const more = rest.replace(EDGES, '').replace(/^(?:再|去|来|见|弄|办|约|吃|的|那?场|开始|到)+$/, '')
  if (!todo || others.length || isAsked || (!day && !time) || more) return undefined
  const at = time ? hourNear(time, said, todo, clock) : undefined
  return does(moveTodos, { ids: [todo.id], date: day && NAMES_DAY.test(said) ? day : todo.date, time: at })
}

/** 我这周夜班，下午五点半叫我起床 · 儿子下周一到周五都要七点二十送: one for each day */
function keepEachDay(hearing: Hearing): Reply | undefined {
  const { text, clock, today } = hearing
  if (text.search(ASKS_TO_REMIND) < 0 || /[他她]|昨|上周|出差|不在|[休放请]假/.test(text)) return undefined
  const { found, days, most = 30 } = daysInRow(text, clock) ?? { found: '', days: [] }
  const told = text.replace(found, '')
  const { time, rest } = readWhen(told, clock, dayAfter(today, 1))
  if (!found || !time) return undefined
  const learnt = titleIn(told.replace(/(?:行不行?|好不好?|可以不|中不中?)[?？]?$/, ''), 'repeat')
  // 这礼拜我都是头班车，早上四点半叫我
  const title = /^.{0,2}班车?$/.test(learnt) || (!learnt && (/起|班/.test(rest) || time < '08')) ? '起床' : learnt
  const todos = days.filter((date) => clock.at(date, time) > Date.now()).map((date) => ({ title, date, time }))
  return title && todos.length ? does(createTodos, { todos: todos.slice(0, most) }) : undefined
}

const NO_MORE_SAID = /^(?:就|也|先|只|一共|总共|要|得|[一-龥]|行|好|可以|了|吧|停|为止|，)*$/
/** 吃到周日就行, of what was just said to come each day */
function endAgain(hearing: Hearing): Reply | undefined {
  const { text, question } = hearing
  const again = repeatedOf(hearing.world, hearing.userId).find(({ title }) => question.includes(quoted(title)))
  const { endDate, rest } = readLimits(text, hearing)
  // 只要工作日
  const { rest: left = text, ...often } = readRepeat(text) ?? {}
  if (again && /^只?(?:要|在)?(?:就|行|好|提醒|[叫喊]我?|吧|响|了|，)*$/.test(left) && !/[?？]/.test(text))
    return changeAll(hearing, again, often)
  if (!again || !endDate || /[?？改换挪推移]/.test(text) || rest.length > 4 || !NO_MORE_SAID.test(rest))
    return undefined
  return changeAll(hearing, again, { endDate })
}

/** 周四那天换成白班了 */
function changeShift(hearing: Hearing, [, day = '', shift = '']: readonly string[]): Reply | undefined {
  const { day: date } = readWhen(day, hearing.clock)
  const todo = hearing.todos().find((each) => each.date === date && /班/.test(each.title))
  return todo ? does(renameTodo, { id: todo.id, title: todo.title.replace(/[白夜早晚中大小加]*班/, shift) }) : undefined
}

const MOST_DAYS = 7
const IS_NOTED = /记(?:一下|下|上|着|住|到|进)|[放加排]进|[排安]上|待办|日程/
/** 小刘下周一到周三请假 */
const OF_OTHER = /(?:^|[，,])(?:[小老阿][一-龥]|[一-龥]{1,2}(?:姐|哥|总|师傅|老师|经理))(?!.*我[要得去])/
const OF_DAYS = /班|出差|培训|[休请放]假|不在|外地|旅[游行]|老家|考试|停[水电气课]|加班|去|陪|开会|活动/

/** 下周一到周三我值夜班，记一下: what goes on for days stands on each of them. */
function keepDays(hearing: Hearing): Reply | undefined {
  const { text, clock } = hearing
  if (
    !(IS_NOTED.test(text) ? /到|至|两天|天/ : OF_DAYS).test(text) ||
    /[?？]|每|[他她]|了$/.test(text) ||
    OF_OTHER.test(text) ||
    text.search(ASKS_TO_REMIND) >= 0
  )
    return undefined
  // 连上六天班终于轮休，七点不到就醒了
  if (!IS_NOTED.test(text) && /终于|总算|结果|刚|都在|没|过(?![年节来去])|^连/.test(text)) return undefined
  const { found, days, most = 30 } = daysInRow(text, clock) ?? { found: '', days: [] }
  // 周四到周六去长沙出差，机票订好了: the other clauses say nothing of it.
  const told = (
    text.split(/[，,。！!]/).find((clause) => clause.includes(found) && clause.length > found.length + 1) ?? text
  )
    .replace(found, '')
    .replace(/^(?:帮我|你)*记(?:一?下|上|着)/, '')
    .replace(/(?:帮我|给我|你|也|先)*(?:记(?:一下|下来?|上|着|住|到.*|进.*)|安?排上|[放加]进.*)[吧。!！]*$/, '')
  const title = told.replace(EDGES, '').replace(/^(?:我们?|俺|咱)?(?:都|又|要|得|是)*(?=.{2})/, '')
  if (days.length < 2 || title.length < 2 || title.length > LONGEST || readWhen(title, clock).time) return undefined
  const row = days.slice(0, most)
  const last = row.at(-1)!
  const todos =
    row.length > MOST_DAYS
      ? [{ title: `${title}（到${dayText(last)}）`, date: row[0]! }]
      : row.map((date) => ({ title, date }))
  const kept = does(createTodos, { todos })
  if (IS_NOTED.test(text)) return kept
  return {
    ...asks(`${nameOfDay(hearing.today, row[0]!)}到${nameOfDay(hearing.today, last)}${quoted(title)}，要放进待办吗？`, [
      '放进待办',
      '不用了',
    ]),
    wanted: kept,
  }
}

/** 设三个闹钟，六点，六点十分，六点二十 */
function keepAlarms(hearing: Hearing): Reply | undefined {
  const { text, clock, today } = hearing
  const { times } = readHours(text, clock)
  if (times.length < 2 || readRepeat(text) || /[?？]|了$|删|取消|关|改/.test(text)) return undefined
  const { day } = readWhen(text, clock)
  const todos = times.map((each) => {
    const time = hourBeside(each, text, '07:00')
    const date = day && day > today ? day : clock.at(today, time) > Date.now() ? today : dayAfter(today, 1)
    return { title: '起床', date, time }
  })
  return does(createTodos, { todos })
}

/** 冬天不用天天浇，一周一次就行，周一吧 */
function changeOften(hearing: Hearing): Reply | undefined {
  const { text } = hearing
  const repeat = readRepeat(text.replace(/^[^]*?不用?(?:每天|天天)[^，,]*[，,]/, ''))
  const all = repeatedOf(hearing.world, hearing.userId)
  const again = all.find(({ title }) => lastNaming(hearing).includes(quoted(title)))
  if (!repeat || !again || /[?？]/.test(text) || text.search(ASKS_TO_REMIND) >= 0) return undefined
  const { rest: _rest, ...often } = repeat
  return does(changeSchedule, { id: again.id, from: again.time, change: often })
}

export const againWishes: readonly Wish[] = [
  { heard: /^[^]{2,16}$/, lead: endAgain },
  {
    heard: new RegExp(`^(${DAY})(?:那天|的|又|我)*(?:[换改变调]成?)了?([白夜早晚中大小]{1,2}班)[了吧。！!]*$`),
    lead: changeShift,
  },
  { heard: AHEAD, lead: changeAhead },
  { heard: DAYS_OFF, lead: leaveOut },
  { heard: /^(?:还是|就|那就?|要不|改)*([^，,。]{2,10}?)(?:吧|好了|算了)(?:[，,。！!][^]*)?$/, lead: moveBare },
  {
    heard:
      /^(?:哦|啊|哎呀)?(?:不对|不是|错了|[说记搞弄]错了)[了啊，,\s]*(?:应该)?是([^，,。]{2,10}?)(?:[，,。！!][^]*)?$/,
    lead: moveBare,
  },
  {
    // 约好了，上午十点 · 定了，周四下午四点
    heard:
      /^[^，,。]{0,6}?(?:约|[定订买抢选挂]|说|排|敲|商量)(?:好|定|到|上|下来?)*了[，,](?:是|就|在)*([^，,。]{2,12}?)[吧啊]?(?:[，,。！!][^]*)?$/,
    lead: moveBare,
  },
  // 姥姥说周六也行，那就周六去吧
  { heard: /^[^，,。]{2,20}[，,](?:那|要不|还是|就)*([^，,。]{2,12}?)[吧啊]+[。！!]*$/, lead: moveBare },
  { heard: /不用?(?:每天|天天).*(?:[一每]个?(?:周|星期|月)|周)/, lead: changeOften },
  { heard: /周|星期|礼拜|[号日]|天/, lead: (hearing) => keepEachDay(hearing) ?? keepDays(hearing) },
  { heard: /闹[钟铃]/, lead: keepAlarms },
  { heard: ONCE, lead: leaveOnce },
  {
    // 钙片我总搞不清吃了没有，午饭后问我一下
    heard:
      /^(?=.*(?:药|钙片|维[生D他]|叶酸|鱼油))(?=.*(?:[饭餐][前后]|睡前)).*问问?我(?:一?[下声句]|[^，,。]{1,8}[了过]没)/,
    lead: (hearing) => keepRepeated({ ...hearing, text: `每天${hearing.text}` }),
  },
  { heard: /^(?=[^]*(?:每|天天|周周|月月|工作日))[^]{2,20}$/, lead: makeRepeated },
]
