/** 把取快递改到后天 · 推迟一小时 · 取快递还没做 · 删掉取快递这个待办 */
import { todosOf, type Todo } from '../resources/todos.ts'
import { openTodos } from '../steward/openTodos.ts'
import { quoted } from '../steward/wording.ts'
import { deleteTodo, moveTodos, renameTodo, sortOverdue } from '../tools/todoChanges.ts'
import { completeTodo, createTodos, tellDay } from '../tools/todoTools.ts'
import { dayAfter } from '../userClock.ts'
import { findTodos, withTodo } from './findTodos.ts'
import { DAY, EDGES, HOUR, PART_OF_DAY, PART_OF_HOUR, POLITE } from './phrases.ts'
import { hourBeside } from './readHours.ts'
import { readMinutes } from './readMinutes.ts'
import { inSameWeek, readNumber, readWhen } from './readWhen.ts'
import { isAction, splitTasks } from './splitTasks.ts'
import { asks, does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

/** 改到后天 · 改周六吧 */
export const PUT_OFF = `(?:改期|改|推迟|推后|推|延后|延迟|延期|延|挪|移|调整|调|换|放|顺延|提前)(?:到|成|至|为|(?!一点)(?=${DAY}|${PART_OF_HOUR}|${HOUR}))`
/** 把取快递改到后天 */
const MOVE_TO = new RegExp(`^${POLITE}(?:把|将)?(.{0,40}?)(?:的?时间)?${PUT_OFF}(.{1,24}?)[吧。!！~]*$`)
/** 取快递推迟一天 */
const MOVE_BY = new RegExp(
  `^${POLITE}(?:把|将)?(.{0,40}?)(推迟|推后|延后|延迟|顺延|晚|加|提前|往[前后][推挪延调提移])(半|[\\d一两二三四五六七八九十]+)(?:个)?(小时|钟头|分钟|刻钟|天|周|星期|礼拜)(?:再?提醒我?|再说)?[吧。!！~]*$`,
)
/**
 * Days and weeks are left out on purpose of the lookup in moveBy: a unit without minutes there
 * shifts the date, and one with minutes shifts the moment.
 */
const MINUTES: Partial<Record<string, number>> = { 小时: 60, 钟头: 60, 分钟: 1, 刻钟: 15 }

/**
 * Counts the bounds already reached: 0 before 12:00, 1 before 17:30, 2 from then on. Comparing
 * strings works because hours are written with two digits.
 */
const partOf = (time: string) => ['12:00', '17:30'].filter((end) => time >= end).length

const move = (todo: Todo, date: string, time?: string, endTime?: string) =>
  does(moveTodos, { ids: [todo.id], date, time, endTime })

function moveTo(hearing: Hearing, [said = '', which = '', told = '']: readonly string[]): Reply | undefined {
  // 改到十点半了，医院刚来的短信
  const to = told.replace(/了[，,][^]*$/, '了')
  // 把交电费放到明天待办 is a new one.
  if (/[?？]|吗|没(?![做弄办]完)|(?:待办|日程|清单)里?[吧。]*$/.test(said)) return undefined
  const { clock, today } = hearing
  const whose = /^(?:所有|全部)?(?:的)?(?:逾期|过期|积压|之前|没做完)/.test(which)
  const isAllOpen = /没.完/.test(which)
  // 没做完 takes in what is still open today, whereas 逾期 and the like stop at yesterday.
  const late = whose ? hearing.todos().filter(({ date }) => date < today || (isAllOpen && date === today)) : []
  const { day } = readWhen(to, clock)
  if (late.length && day && day >= today) return does(moveTodos, { ids: late.map(({ id }) => id), date: day })
  if (isAllOpen && !late.length) return says('今天和之前的事都做完了，没有要挪的。')
  // 了 at the end or before a comma reports a change that has happened. Such words lead to a
  // question further down, not to a move.
  const isTold = /了(?:[，,]|$)/.test(to)
  // 把明天的事都推到后天
  const [, whoseDay = ''] = /^(?:所有|全部)?(.{2,5}?)的?(?:事情?|待办|安排)(?:都|全部?|统统)?$/.exec(which) ?? []
  const { day: from } = readWhen(whoseDay, clock)
  if (from && day && day >= today && !isTold) {
    const ids = hearing.todos().flatMap(({ id, date }) => (date === from ? [id] : []))
    // When nothing stands on the day spoken of, that day is told instead of an empty move being
    // made.
    return ids.length ? does(moveTodos, { ids, date: day }) : does(tellDay, { date: from })
  }
  // 老王说有事，改到十点吧
  const named = findTodos(hearing, which)
  // 复诊改到十点半了, after that has been kept by the name of the hospital
  const isSpokenOf = isTold && which.length > 1 && hearing.earlier.slice(0, 3).some((words) => words.includes(which))
  const found = named.length || !(isSpokenOf || /[，,]/.test(which)) ? named : findTodos(hearing, '')
  if (which && !found.length && !isTold && (day || readWhen(to, clock).about))
    return says(
      `待办里没有找到${/^刚|^[这那]/.test(which) ? '要改的那件' : quoted(which.replace(EDGES, ''))}。说说是哪天的什么事，我来新建。`,
    )
  // 都改到明天
  if (!which && found.length > 1 && /^[^改推]*[都全]/.test(said) && day && day >= today)
    return does(moveTodos, { ids: found.map(({ id }) => id), date: day })
  return withTodo(
    found,
    (title) => `把${title}改到${to}`,
    (todo) => {
      // 二十分钟后叫我，改成半小时吧: both are reckoned from when it was said.
      const span = readMinutes(to)
      // Created at 10:00 for 10:20 and then changed to 半小时, it lands on 10:30, not 10:50. A moment
      // that has already passed gives no reply.
      if (span.minutes && !span.rest && /(?:分钟|小时|钟头)[以之]?后/.test(hearing.earlier.slice(0, 3).join())) {
        const moment = Date.parse(todo.createdAt) + span.minutes * 60_000
        return moment > Date.now() ? move(todo, clock.day(moment), clock.time(moment)) : undefined
      }
      // Words like 老时间 are cut out first; left in, they would remain in `rest` and fail the length
      // check below.
      const {
        day: date,
        time,
        about,
        endTime,
        rest,
      } = readWhen(to.replace(/了$|的?(?:同一|同样的?|老)时间/g, ''), clock, todo.date)
      // 不是今天，是明天晚上: half past ten of the evening stays.
      const isSamePart = todo.time && about && partOf(todo.time) === partOf(about)
      // An exact hour wins and is read beside the present one. A rough hour replaces the present
      // one only in another part of the day: 22:30 is in part 2, so a rough 15:00 in part 1
      // replaces it.
      const at = time ? hourBeside(time, to, todo.time) : isSamePart ? undefined : about
      // 把八点那条改成吃降压药
      if (!date && !at && (isAction(rest) || /标题|名字|内容/.test(which) || /^[“"「]/.test(to)))
        return does(renameTodo, { id: todo.id, title: rest.replace(EDGES, '').replace(/^[“"「]|[”"」]$/g, '') })
      // More than one character left over means that the words say something else as well, and
      // nothing is moved on half an understanding.
      if ((!date && !at) || rest.replace(new RegExp(PART_OF_DAY), '').length > 1) return undefined
      // 改成三点起: what has an hour near it is meant, though something else was spoken of since.
      const isOther = (other: Todo) =>
        !!other.time && !!time && hourBeside(time, to, other.time).slice(0, 2) === other.time.slice(0, 2)
      if ((!which || !named.length) && at && !todo.time && hearing.todos().some(isOther)) return undefined
      // 今晚十一点半叫我睡觉，改十二点吧
      if (at === '12:00' && (todo.time ?? '') >= '21' && !new RegExp(`中午|${DAY}`).test(to))
        return move(todo, dayAfter(todo.date, 1), '00:00')
      // The meeting has been moved by others: perhaps the todo is to follow.
      if (isTold)
        return asks(`待办里的${quoted(todo.title)}也改过去吗？`, [`把${todo.title}改到${to.slice(0, -1)}`, '不用了'])
      return (date ?? todo.date) < today
        ? says('这个时间已经过去了，换一个吧。')
        : move(todo, date ? inSameWeek(date, to, todo.date) : todo.date, at, endTime)
    },
  )
}

function moveBy(hearing: Hearing, [said = '', which = '', how, count = '', unit = '']: readonly string[]) {
  // 提前一周提醒吧 leaves the day as it is.
  if (/[?？]|吗|了$|提前.*提醒/.test(said)) return undefined
  const { clock, today } = hearing
  const isEarlier = /前/.test(how ?? '')
  // Going earlier is a negative number: 提前半小时 gives -0.5, and times 60 that is 30 minutes back.
  const number = (count === '半' ? 0.5 : readNumber(count)) * (isEarlier ? -1 : 1)
  const minutes = MINUTES[unit]
  // 都往后挪一天吧
  const all = /^(?:都|全部?|全都|统统)$/.test(which) ? findTodos(hearing, '') : []
  const [first] = all
  if (first && all.length > 1 && !minutes) {
    const date = dayAfter(first.date > today ? first.date : today, number * (unit === '天' ? 1 : 7))
    return date < today ? undefined : does(moveTodos, { ids: all.map(({ id }) => id), date })
  }
  if (said.startsWith('把') && which.length > 1 && !findTodos(hearing, which).length)
    return says(`待办里没有找到${quoted(which.replace(EDGES, ''))}，也就没有动什么。`)
  return withTodo(
    findTodos(hearing, which),
    (title) => `把${title}${how}${count}${unit}`,
    (todo) => {
      if (!minutes) {
        const from = isEarlier || todo.date > today ? todo.date : today
        const date = dayAfter(from, number * (unit === '天' ? 1 : 7))
        return date < today ? says('这个时间已经过去了，换一个吧。') : move(todo, date)
      }
      // "十分钟后" is reckoned from now when its hour has come.
      const stands = !isEarlier && /（(\d\d:\d\d) 前）$/.exec(todo.title)?.[1]
      const hour = todo.time ? clock.at(todo.date, stands || todo.time) : 0
      const moment = Math.max(hour, isEarlier ? 0 : Date.now()) + number * minutes * 60_000
      return moment < Date.now() ? undefined : move(todo, clock.day(moment), clock.time(moment))
    },
  )
}

/** 不是明天打疫苗，是周六 · 不对，是十点 */
const MISTAKEN =
  /^(?=.*(?:不[对是]|错了))(?:啊|哎呀|我)*(.{0,12}?)(?:不对|[说打写记搞弄]?错了|[，,。！!\s])*(?:不是(.{1,20}?)[，,\s]*)?(?:应该)?是(.{2,16}?)[啦啊呀]*(?:[，,]?不是.{1,12})?[吧啊呀。!！]*$/

/**
 * Corrects the name or the time. For 不是明天打疫苗，是周六 the part after 不是 serves as the name to search
 * and 周六 as the target, both handed to moveTo.
 */
function moveMistaken(
  hearing: Hearing,
  [said = '', whose = '', not = '', to = '']: readonly string[],
): Reply | undefined {
  const { day, time, rest } = readWhen(to, hearing.clock)
  // 不是"一声"，是关火
  const [misnamed] = not && !day && !time ? findTodos(hearing, '') : []
  const wrong = not.replace(/[“”"「」]/g, '')
  // The rejected words must occur in the title or in the saying just before; otherwise the
  // correction is about something else and renames nothing.
  if (misnamed && [misnamed.title, hearing.earlier[0]].some((words) => words?.includes(wrong)))
    return does(renameTodo, { id: misnamed.id, title: to.replace(/[“”"「」]/g, '') })
  const reply =
    (day || time || readMinutes(to).minutes) && !readMinutes(rest).rest.replace(new RegExp(PART_OF_DAY), '')
      ? moveTo(hearing, [said, `${whose}${not}`, to])
      : undefined
  return reply?.deeds && reply
}

/** 取快递还没做 · 快递还没取 */
const NOT_DONE =
  /^(?:我)?(.{0,40}?)(?:其实|都)?(?:还没|没有?|并没)(?:有)?(?:做完|做好|完成|做|弄完|弄|办)?(.{0,12}?)(?:呢|啊)?(?:[，,][^，,]{0,4}[点搞弄记说]错了?)?[。!！~]*$/

function reopen(hearing: Hearing, [said = '', before = '', after = '']: readonly string[]): Reply | undefined {
  // 胖大海买到了，金银花没得货
  const isSlip = /^(?:哎呀?|哦|啊|等等|不对|错了|[记弄搞]错)/.test(said)
  // 疫苗改明天了，今天没苗
  if (/[?？]|吗|什么|哪|[改推挪]到?[今明后下周]/.test(said)) return undefined
  if (!isSlip && /[买取拿寄交办做写][好到完]?了[，,]/.test(before)) return undefined
  const done = todosOf(hearing.world)
    .all(hearing.userId)
    .filter(({ completed }) => completed)
    .sort((a, b) => (a.completedAt ?? '').localeCompare(b.completedAt ?? ''))
  // 哎呀不对，买成酸奶了，牛奶还没买
  const words = `${isSlip ? before.replace(/^[^]*[，,]/, '') : before}${after}`
  // Taking the last entry as the latest relies on findTodos keeping the order sorted above.
  const [last] = findTodos(hearing, words, done).slice(-1)
  if (last) return does(completeTodo, { id: last.id, completed: false })
  const [open] = words ? findTodos(hearing, words) : []
  return open && says(`${quoted(open.title)}还在待办里，没有勾掉。`)
}

const TODO = '(?:这|那)?(?:个|件|条)?(?:的)?(?:待办|提醒|任务|事)?'
/**
 * Each form has the name as its first group, which remove() reads by position.
 */
export const DELETIONS: readonly RegExp[] = [
  new RegExp(
    `^${POLITE}(?:把|将)?(.{0,40}?)${TODO}(?:也|都)?(?:删|删除|删掉|去掉|移除|取消)(?:掉|了|一下)?[吧。!！~]*$`,
  ),
  new RegExp(`^${POLITE}(?:删除|删掉|删了|删|去掉|移除|取消)(?:一下|掉)?(.{1,40}?)${TODO}[吧。!！~]*$`),
  /^(?:今天|明天|后天|以后)?(?:不用|不要|别)(?:再)?(?:提醒|叫|喊|催)我(.{0,40}?)了?[吧。!！~]*$/,
]

function remove(hearing: Hearing): Reply | undefined {
  const { text } = hearing
  // "明天三点的会取消了" is told, "把取快递删了" is asked for.
  if (/[?？]|吗|取消了|被/.test(text)) return undefined
  // 把所有待办都删了 · 取消明天的所有提醒
  if (/清空|所有|全部/.test(text) && /待办|提醒|任务|安排/.test(text) && !/每/.test(text)) {
    const { day } = readWhen(text, hearing.clock)
    const ids = hearing.todos().flatMap(({ id, date }) => (!day || date === day ? [id] : []))
    return ids.length ? does(deleteTodo, { ids: ids.slice(0, 100) }) : says('待办里没有要删的。')
  }
  // A form that does not match drops out, but an empty name stays in and is tried, as in 删掉 said
  // alone with no object before it.
  const which = DELETIONS.flatMap((form) => form.exec(text)?.[1] ?? [])
  for (const words of which) {
    const reply = withTodo(
      findTodos(hearing, words),
      (title) => `删掉${title}这个待办`,
      ({ id }) => does(deleteTodo, { ids: [id] }),
    )
    if (reply) return reply
  }
  const [missing] = /提醒|待办|那[个条件]/.test(text) ? which.filter(({ length }) => length > 1) : []
  return missing ? says(`没有找到${quoted(missing.replace(/的?提醒$|的$/, ''))}，也就没有删什么。`) : undefined
}

/** 标题就叫起床 · 改成八点半，标题改成起床 */
const RENAME =
  /^([^]*?)[，,\s]*(?:标题|名字|内容)(?:就|要|也|给我)*(?:改|换|写)?(?:叫|成|为|到)(?:做|作)?([^，,。]{1,60}?)[吧啦了。!！~]*$/

/**
 * What stands before 标题 may itself be a move. For 改成八点半，标题改成起床 the deeds of moveTo come first and
 * the new title follows.
 */
function rename(hearing: Hearing, [, before = '', title = '']: readonly string[]): Reply | undefined {
  const text = before.replace(/^(?:把|将)/, '').replace(EDGES, '')
  const moved = MOVE_TO.exec(text)
  const [todo] = findTodos(hearing, moved ? moved[1]! : text)
  const deeds = (moved && moveTo({ ...hearing, text }, moved)?.deeds) ?? []
  // An unchanged title is left out only if a move remains, so the list of deeds is never empty.
  const isNew = todo?.title !== title || !deeds.length
  return todo && { deeds: [...deeds, ...(isNew ? does(renameTodo, { id: todo.id, title }).deeds! : [])] }
}

const DEEDS = '去|做|买|订|上|练|洗|弄|吃|跑|约|开|要|取|拿|看|搞|学|办|交|参加|见|用'
/** 拿药那个不去了 · 火锅那个算了，他放我鸽子 · 算了不去了 */
const CALLED_OFF = new RegExp(
  `^(?:算了|哎|唉|诶|[，,\\s])*(?:我|我们)?(.{0,20}?)(?:[这那](?:个|条|件)?(?:事情?|待办|提醒)?)?(?:算了|(?:就|先|又|也|都)?不(?:用|想|打算)?(?:${DEEDS})(?:.{0,4})了|(取消了|泡汤了|黄了)|取消)(?:吧|啦)?(?:[，,。！!].*)?$`,
)

/** 算了，他来不了 gives up what was planned, 算了，不想说了 only the talk. */
const GIVEN_UP = new RegExp(
  `^(?!算了[吧啦]?.)|来不了|不来|没空|有事|鸽子|取消|黄了|泡汤|不(?:用|想|打算)?(?:${DEEDS})[^，,]{0,4}了`,
)

/**
 * Deletes at once when the user gives up, but asks first when 取消了, 泡汤了 or 黄了 reports it. Callers
 * may pass an empty match: GIVEN_UP accepts the empty string, and the search then runs without a
 * name.
 */
function callOff(hearing: Hearing, [said = '', which = '', isTold]: readonly string[]): Reply | undefined {
  // 算了，明天不去了，后天再去
  if (!GIVEN_UP.test(said) || new RegExp(`不[^，,]*了[，,][^，,]{0,4}(?:${DAY})[^，,]{0,3}再`).test(said))
    return undefined
  if (/[?？]|[吗呢]$|昨|上次|[他她]说|^[他她]/.test(said)) return undefined
  // 明天三点的会取消了 says nothing of one on Monday.
  const { day } = readWhen(which, hearing.clock)
  const ofDay = hearing.todos().filter(({ date }) => !day || date === day)
  // 饭局黄了, of what is called 和老同学吃饭
  const named = findTodos(hearing, which, ofDay)
  return withTodo(
    named.length || !isTold || day ? named : findTodos(hearing, ''),
    (title) => `删掉${title}这个待办`,
    ({ id, title }) =>
      isTold
        ? asks(`待办里的${quoted(title)}也删掉吗？`, [`删掉${title}这个待办`, '不用了'])
        : does(deleteTodo, { ids: [id] }),
  )
}

/** 算了, right after something was made, means that. */
export const notAfterAll: Wish = {
  heard: /^(?:算了|取消|不要了|不用了|删了|删掉)[吧啦]?[。!！]*$/,
  // Applies only when the answer before confirmed something in 「」 and no question mark follows, so
  // that 不用了 to an open question deletes nothing.
  lead: (hearing) =>
    /^(?:好，|记下了)[^]*「[^?？]*$/.test(hearing.question) ? callOff(hearing, [hearing.text]) : undefined,
}

const THINGS = '想到了哪些事？一件一行，或者用顿号隔开。'

/** Without a day they stand today, as the answer says. */
function keepAll({ clock }: Hearing, text: string): Reply | undefined {
  const strip = (part: string) => readWhen(part, clock).rest.replace(EDGES, '')
  // List mode splits at each mark, even where a part has no verb. Parts with only a day or an hour
  // have no title and fall away.
  const todos = splitTasks(text, strip, true).flatMap((part) => {
    const { day: date, time, endTime, rest } = readWhen(part, clock)
    const title = rest.replace(EDGES, '').slice(0, 100)
    return title ? [{ title, date, time, endTime }] : []
  })
  // Nothing usable gives no reply, and the first wish below then asks for the list with THINGS.
  return todos.length ? does(createTodos, { todos: todos.slice(0, 30) }) : undefined
}

export const todoChangeWishes: readonly Wish[] = [
  {
    heard: /拆成具体待办[^]*?事情有[：:]([^]*)$/,
    lead: (hearing, [, list = '']) => keepAll(hearing, list) ?? says(THINGS),
  },
  { after: THINGS, lead: (hearing, [list = '']) => keepAll(hearing, list) },
  {
    isSet: true,
    heard:
      /逾期.{0,6}待办.*(?:排期|顺延|安排)|(?:逾期|积压|过期)的?(?:待办|事情?)?(?:怎么办|怎么排|帮我排|理一下|整理一下)/,
    lead: ({ world, userId, today }) => {
      const isLate = openTodos({ world, userId }).some(({ date }) => date < today)
      const choices = ['逾期的都改到今天', '逾期的都改到明天', '不用了']
      return { ...does(sortOverdue, {}), ...(isLate && { question: '要一起改期吗？', choices }) }
    },
  },
  { heard: RENAME, lead: rename },
  { heard: MOVE_TO, lead: moveTo },
  { heard: MOVE_BY, lead: moveBy },
  { heard: MISTAKEN, lead: moveMistaken },
  { heard: NOT_DONE, lead: reopen },
  { heard: /删|清空|去掉|移除|取消|提醒|叫我|喊我|催我/, lead: remove },
  { heard: CALLED_OFF, lead: callOff },
  // 算了她说不来了
  {
    heard: /^算了[，,]*(?:[他她]们?|人家|对方)(?:说|又|临时)*(?:不来|不去|没空|有事|来不了)[^，,]{0,2}$/,
    lead: (hearing) => callOff(hearing, []),
  },
  {
    // 客户说不来了，删掉吧
    heard: /[，,][这那]?[个条]?(?:删掉?|取消|去掉|不用提醒|不用管)[了吧啦]*[。!！]*$/,
    lead: (hearing) => callOff(hearing, []),
  },
]
