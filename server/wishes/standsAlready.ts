/** 家长会是下午两点半: what is told of something that stands settles that, and makes no second one. */
import type { Todo } from '../resources/todos.ts'
import { quoted } from '../steward/wording.ts'
import { nameOfDay } from '../tools/nameOfDay.ts'
import { isReminder } from '../tools/remindBefore.ts'
import { moveTodos } from '../tools/todoChanges.ts'
import { completeTodo, createTodo } from '../tools/todoTools.ts'
import type { UserClock } from '../userClock.ts'
import { ASKS_TO_REMIND, clausesOf, NAMES_DAY, NAMES_HOUR, roughDay } from './byGist/readPlan.ts'
import { findTodos } from './findTodos.ts'
import { justNamed } from './justSaidWishes.ts'
import { likeliest, piecesOf } from './likeliest.ts'
import { tickOff } from './listChangeWishes.ts'
import { DAY, HOUR, PART_OF_HOUR } from './phrases.ts'
import { hourBeside } from './readHours.ts'
import { inSameWeek, readWhen } from './readWhen.ts'
import { VERBS } from './splitTasks.ts'
import { asks, does, type Hearing, type Reply, type Wish } from './Wish.ts'

/** 体检定在八点 · 聚会时间出来了 · 社区没开门，明天再去 */
const SETTLES =
  /(?<!不)是(?:在|大?[今明后]天|[周星礼早上中下晚\d一二两三四五六七八九十])|[定订约排安改挪换推提放](?:排|好|下)*(?:[在到成了]|前)|时间|出来了|通知|确定|(?:再|才)(?:去|来|弄|办|说|做|交|买|拿)/
/** 再约一次牙医 · 下午还有一场会 */
const IS_MORE = /(?:再|还|又|另)[^，,]{0,4}[一两三几][个次场节趟顿针]|另外|也(?:有|要)|每/
/** 去体检 · 开家长会 */
const bare = (title: string) => title.replace(/（[\d:]+ 前）$|^(?:[去开来要有和跟参加]|[上下]午|[早晚]上)+(?=..)/g, '')

/** 晚上跟小雨看电影 has none yet, but 七点四十 is that of the evening. */
export const hourNear = (time: string, said: string, todo: Todo, clock: UserClock): string =>
  hourBeside(time, said, todo.time ?? readWhen(todo.title, clock).about)

const HAS_DAY = new RegExp(`${NAMES_DAY.source}|今[天晚早]`)

export function asStands(reply: Reply | undefined, hearing: Hearing): Reply | undefined {
  const made = reply?.wanted ?? reply
  const [deed, ...more] = made?.deeds ?? []
  if (!deed || more.length || deed.tool.name !== createTodo.name) return reply
  const { text, clock, today } = hearing
  const { title, date = today, time } = deed.input as { title: string; date?: string; time?: string }
  const pieces = piecesOf(bare(title))
  // pieces[0] is read below without a check, so a title with no pieces has to leave here.
  if (IS_MORE.test(text) || !pieces.length) return reply
  const isSame = (other: string) =>
    other.includes(bare(title)) || (pieces.length > 1 && pieces.every((piece) => other.includes(piece)))
  const [settles, hasDay] = [SETTLES.test(text), HAS_DAY.test(text)]
  const last = justNamed(hearing)
  // 婚礼中午十二点开席, right after 下周六表弟结婚
  const isOfLast =
    !!last && !last.time && !hasDay && !VERBS.includes(text.charAt(0)) && last.title.includes(text.charAt(0))
  // 三点提醒我交作业 means today, 家长会两点半 the day on which that stands.
  const isTold = text.search(ASKS_TO_REMIND) < 0 && text.indexOf(pieces[0]!) < text.search(NAMES_HOUR)
  const same =
    hearing
      .todos()
      .filter((todo) => !isReminder(todo) && isSame(todo.title))
      .find((todo) => settles || (hasDay ? todo.date === date : !todo.time && (isTold || todo.date === today))) ??
    (isOfLast && isTold ? last : undefined)
  // 下午三点也要开会 is another one.
  if (!same || (same.time && !settles)) return reply
  const { time: told } = NAMES_HOUR.test(text) ? readWhen(text, clock, same.date) : { time }
  const at = told && hourNear(told, text, same, clock)
  const day = hasDay && settles ? inSameWeek(date, text, same.date) : same.date
  // With no hour and the same day there is nothing to move, and the reply goes through as it came.
  return at || day !== same.date ? does(moveTodos, { ids: [same.id], date: day, time: at }) : reply
}

/** 围棋课是九点到十点半 · 体检定在周四八点 */
const IS_AT = new RegExp(
  `^([^，,。]{2,12}?)(?:的?时间)?(?:就|都)*(?:是|[定订约排](?:在|到|了)|安排在|在|(?=[^，,。]{2,10}(?:开始|集合|开席|开场|入场)))((?:[^，,。\\d]{0,6})${HOUR}[^，,。]{0,12})(?:[，,。！!][^]{0,30})?$`,
)

/** 她说周五开班会, and then 班会是下午四点 */
function offerAsTold({ earlier, clock, today }: Hearing, name: string, time: string): Reply | undefined {
  // Only the four latest sayings are searched, clause by clause, so that the day comes from a
  // clause that holds the name itself.
  const told = earlier.slice(0, 4).flatMap(clausesOf)
  const date = told.flatMap((clause) => (clause.includes(name) && readWhen(clause, clock).day) || [])[0]
  if (!date || date <= today) return undefined
  const wanted = does(createTodo, { title: name, date, time })
  const question = `${nameOfDay(today, date)} ${time}${quoted(name)}要放进待办吗？`
  return { ...asks(question, ['放进待办', '不用了']), wanted }
}

/** 煤气买好了。芝麻酱没来得及，明天再说: of several things one is done, and the other waits. */
const [IS_LEFT, IS_DONE] = [
  /没|忘|不[及上行]|[缺断]货|关门|下班了|满了|太多/,
  /[好到完过]了|[买交取拿寄办洗修订约][了完]/,
]
function moveRest(hearing: Hearing, told: string, date: string): Reply | undefined {
  const clauses = clausesOf(told)
  const [left, done] = [
    clauses.filter((clause) => IS_LEFT.test(clause)),
    clauses.filter((clause) => IS_DONE.test(clause) && !IS_LEFT.test(clause)),
  ].map((some) => likeliest(hearing.todos(), ({ title }) => title, some.join('，'))?.one)
  if (!left || !done) return undefined
  const ticked = tickOff(done, clauses.filter((clause) => !IS_LEFT.test(clause)).join('，'))
  const moved = does(moveTodos, { ids: [left.id], date })
  const isWhole = left === done && ticked.deeds![0]!.tool === completeTodo
  return isWhole ? moved : { deeds: [...ticked.deeds!, ...moved.deeds!] }
}

/** 排队的人太多，明天再寄 · 换盆下周再弄吧 */
const ANOTHER_DAY = new RegExp(
  `^([^]{0,60}?)(?:[，,]|(?<=^[^，,]{1,8})(?<![上下这本]个?))(?:那|就|只能|只好|等|还是|我)*((?:${DAY}|[下这]个?(?:周|星期|礼拜)|周末)(?:[上下]午|早上|晚上)?)再(?:去|来)?([一-龥]{1,2}?)(?:一?[趟次]|它)?[吧了啊]*[。！!]*$`,
)
const ANY_DEED = /^[去来跑弄办说做搞看]?$/

/** 周六要加班，物业费下周一中午去交吧 */
const ON_OTHER_DAY = new RegExp(
  `(?:^|[，,。])([^，,。\\d]{1,8}?)(?<![上下这本]个?)(?:那?就|还是|改|等|放)*((?:${DAY})(?:${PART_OF_HOUR})?(?:${HOUR})?)(?:再|去|来)+[^，,。]{0,4}吧[。！!]*$`,
)

export const standingWishes: readonly Wish[] = [
  {
    heard: ON_OTHER_DAY,
    // 物业费下周一中午去交吧 gives 物业费 and 下周一中午. An exact hour wins; a rough one is used for 中午 alone, and
    // with other parts of the day no hour is passed on.
    lead(hearing, [, name = '', when = '']) {
      const todo = likeliest(hearing.todos(), ({ title }) => title, name)?.one
      const { day, time, about } = readWhen(when, hearing.clock, todo?.date)
      if (!todo || !day || day === todo.date || IS_MORE.test(hearing.text)) return undefined
      return does(moveTodos, { ids: [todo.id], date: day, time: time ?? (/中午/.test(when) ? about : undefined) })
    },
  },
  {
    heard: ANOTHER_DAY,
    lead(hearing, [said = '', before = '', when = '', verb = '']) {
      const todos = hearing.todos().filter((todo) => !isReminder(todo))
      const last = justNamed(hearing)
      const isMeant = !!last && (ANY_DEED.test(verb) || last.title.includes(verb))
      const todo = likeliest(todos, ({ title }) => title, before)?.one ?? (isMeant ? last : undefined)
      // Words such as 下周 need not yield an exact day from readWhen, and roughDay steps in when
      // they don't.
      const { day = roughDay(when, hearing.today) } = readWhen(when, hearing.clock)
      // This goes first because the words before may also tell of something done, which a plain
      // move would lose.
      const rest = day && moveRest(hearing, before, day)
      if (rest) return rest
      return todo && day && !/[?？]|[他她]/.test(said) ? does(moveTodos, { ids: [todo.id], date: day }) : undefined
    },
  },
  {
    heard: IS_AT,
    lead(hearing, [said = '', name = '', when = '']) {
      const { clock } = hearing
      const [todo, ...others] = findTodos(hearing, name).filter((each) => !isReminder(each))
      const { day, time, endTime } = readWhen(when, clock, todo?.date)
      if (others.length || !time || /[?？]|[叫喊]我|提醒|昨|上次/.test(said)) return undefined
      if (!todo) return offerAsTold(hearing, name, time)
      const date = day && HAS_DAY.test(when) ? inSameWeek(day, when, todo.date) : todo.date
      return does(moveTodos, { ids: [todo.id], date, time: hourNear(time, when, todo, clock), endTime })
    },
  },
]
