/** Todos, reminders that come again, habits and goals. */
import { activeGoals, tellGoals } from '../../tools/goalTools.ts'
import { checkInHabits, tellHabits } from '../../tools/habitTools.ts'
import { changeSchedule, proposeSchedule, repeatedOf, stopSchedule } from '../../tools/scheduleTools.ts'
import { deleteTodo, moveTodos } from '../../tools/todoChanges.ts'
import { completeTodo, createTodo, createTodos, tellDay, tellDays, tellTodo } from '../../tools/todoTools.ts'
import { habitBook, habitsOf } from '../../resources/habits.ts'
import { listGoals } from '../../resources/goals.ts'
import { dayAfter } from '../../userClock.ts'
import { earlier as remindOf } from '../aheadWishes.ts'
import { clauseAbout } from '../../gist/gistOf.ts'
import { findKept, FITS } from '../../memory/findKept.ts'
import { recall } from '../../tools/recallTools.ts'
import { findTodos, lastNaming } from '../findTodos.ts'
import { newGoal, VICES } from '../goalWishes.ts'
import { newHabit } from '../habitWishes.ts'
import { likeliest } from '../likeliest.ts'
import { EDGES, withoutReasons } from '../phrases.ts'
import { readAhead } from '../readAhead.ts'
import { readEnd } from '../readEnd.ts'
import { readRepeat } from '../readRepeat.ts'
import { inSameHalf, mondayOf, readWhen } from '../readWhen.ts'
import { does, says, type Hearing, type Reply } from '../Wish.ts'
import { ASKS_TO_REMIND, readPlan } from './readPlan.ts'

const clausesOf = (text: string) => text.split(/[，,。！!；;?？\n]+/).map((each) => each.trim()).filter(Boolean)

/** 这周要试妆、取喜糖、跟酒店确认菜单 */
function readList({ text, clock }: Hearing) {
  const list = clausesOf(text).find((clause) => clause.includes('、')) ?? ''
  const { day, rest } = readWhen(list.replace(/^[^：:、]*[：:]/, ''), clock)
  const titles = rest.split('、').map((each) => each.replace(EDGES, '').replace(/^(?:这周|今天)?我?(?:还?要|得)/, ''))
  const date = day ?? readWhen(text, clock).day
  return titles.length > 1 ? titles.filter(({ length }) => length > 1).map((title) => ({ title, date })) : []
}

/** 这次你 · 能不能 */
const BESIDE = /(?<=[，,。])(?:这次|到时候?|你|您|能不能|能否|可以|可不可以|请|麻烦|就)+(?=[，,]|$)/g

/** 隔壁老张明天去做胃镜 */
const OF_OTHERS = /隔壁|邻居|^[^，,]{0,6}[他她]|[，,][他她]/

export function keepPlan(hearing: Hearing): Reply | undefined {
  if (OF_OTHERS.test(hearing.text) && hearing.text.search(ASKS_TO_REMIND) < 0) return undefined
  const todos = readList(hearing)
  if (todos.length > 1) return does(createTodos, { todos: todos.slice(0, 30) })
  const ahead = readAhead(hearing.text)
  if (ahead) {
    const event = readPlan({ ...hearing, text: `${ahead.before}，${ahead.after}`.replace(BESIDE, '') })
    if (event?.date && (event.time || !ahead.minutes)) return does(createTodos, { todos: [event, remindOf({ ...event, date: event.date }, ahead, hearing)] })
  }
  const plan = readPlan(hearing)
  return plan && does(createTodo, plan)
}

const HOUR = '每次几点？'

export function keepRepeated(hearing: Hearing): Reply | undefined {
  const { text, today } = hearing
  const repeat = readRepeat(text)
  if (!repeat) return keepPlan(hearing)
  if (text.search(ASKS_TO_REMIND) < 0 && !/\d|[一二两三四五六七八九十]点/.test(repeat.rest)) return keepHabit(hearing)
  const { rest, ...how } = repeat
  // 每天两点五十拦住我，就说“你不饿”
  const [, quoted] = /[“"「]([^”"」]{2,20})[”"」]/.exec(rest) ?? []
  const plan = readPlan({ ...hearing, text: rest, today: dayAfter(today, 1) })
  if (!plan?.title) return undefined
  const { title = '', time } = { ...plan, ...(quoted && { title: quoted }) }
  return time ? does(proposeSchedule, { ...how, title, requirement: `提醒我${title}`, time }) : says(HOUR)
}

/** 搞定了 */
const IS_BARE = /^(?:都|已经|我|全部?)*(?:[做弄搞办忙写背跑练学看][完好定]|搞定|完成|好|ok|done)[了啦]*[。!！~]*$/i

/** 彩泥已经塞书包里了 */
export function finish(hearing: Hearing): Reply | undefined {
  const { world, userId, text, today } = hearing
  const { describe, daysOf } = habitBook(world, userId)
  const habits = habitsOf(world)
    .all(userId)
    .filter((habit) => describe(habit).isActive)
  const all = [...habits.map((habit) => ({ habit, title: habit.name })), ...hearing.todos().map((todo) => ({ todo, title: todo.title }))]
  const found = likeliest(all, ({ title }) => title, text)
  const one = found?.one ?? all.find(({ title }) => IS_BARE.test(text) && lastNaming(hearing).includes(`「${title}」`))
  if (!one) return undefined
  if ('todo' in one) return does(completeTodo, { id: one.todo.id })
  return daysOf(one.habit.id).has(today)
    ? says(`「${one.title}」今天打过卡了，做得真好。`)
    : does(checkInHabits, { ids: [one.habit.id] })
}

const NO_MORE = /不用|不要|不去|别|取消|算了|删|不来|黄了/
/** Before it stands what was. */
const TO = /^[^]*(?:[改挪推换移延提放]前?[到成为至]了?|[改挪换](?=[今明后下周一二三四五六七八九十\d]))/

export function changePlan(hearing: Hearing): Reply | undefined {
  const { text, clock, today, world, userId } = hearing
  const repeated = repeatedOf(world, userId)
  const all = [...hearing.todos().map((todo) => ({ todo, title: todo.title })), ...repeated.map((each) => ({ each, title: each.title }))]
  const found = likeliest(all, ({ title }) => title, text)?.one
  const [spokenOf] = found ? [] : findTodos(hearing, '')
  const todo = found ? ('todo' in found ? found.todo : undefined) : spokenOf
  const to = text.replace(TO, '')
  const { day, time, about } = readWhen(to, clock, todo?.date)
  if (!todo) {
    const named = found && 'each' in found ? found.each : undefined
    const each = named ?? repeated.find(({ title }) => lastNaming(hearing).includes(`「${title}」`))
    if (!each) return undefined
    const at = time && inSameHalf(time, to, each.time)
    if (at && at !== each.time) return does(changeSchedule, { id: each.id, from: each.time, change: { time: at } })
    return NO_MORE.test(text) ? does(stopSchedule, { id: each.id, only: each.time }) : undefined
  }
  const at = time ? inSameHalf(time, to, todo.time) : todo.time ? undefined : about
  const date = day ?? todo.date
  if ((at && at !== todo.time) || date !== todo.date)
    return date < today ? undefined : does(moveTodos, { ids: [todo.id], date, time: at })
  return NO_MORE.test(text) ? does(deleteTodo, { ids: [todo.id] }) : undefined
}

const WEEK = /(下|这|本)?个?(?:周|星期|礼拜)(?![一二三四五六日天末\d])|最近|[这未接][几来下]/

export function tellPlans(hearing: Hearing): Reply {
  const { text, clock, today } = hearing
  const { day } = readWhen(text, clock)
  const named = likeliest(hearing.todos(), ({ title }) => title, text)
  if (named && named.shared > 1) return does(tellTodo, { id: named.one.id })
  if (findKept(hearing.world, hearing.userId, text).fit >= FITS) return does(recall, { question: text })
  const [, which = ''] = WEEK.exec(text) ?? []
  if (/周末/.test(text) && day) return does(tellDays, { from: day, days: 2, name: '周末' })
  if (day) return does(tellDay, { date: day })
  if (which) return does(tellDays, { from: dayAfter(mondayOf(today), which === '下' ? 7 : 0), days: 7, name: `${which}周` })
  return WEEK.test(text) ? does(tellDays, { from: today, days: 7, name: '接下来一周' }) : does(tellDay, {})
}

const EACH = /每[天日周晚早个次]|天天|一天|[一每]周[\d一二两三四五六七]/
const TO_WATCH = /[，,。！!]*(?:你|帮我|给我|替我|来|请)*(?:监督|督促|盯|看|数|记|track|打卡|提醒|管|问|陪|催|算)(?:着|到|住|一?下|点儿?|我)*[^，,]{0,4}$/i

export function keepHabit(hearing: Hearing): Reply | undefined {
  const { text } = hearing
  const [vice, verb = ''] = (/戒|不(?:再|想|能|要|许|喝|抽|吃|打|刷|熬)|少/.test(text) && VICES.find(([name]) => name.test(text))) || []
  if (vice) return newHabit(hearing, `不${verb}${vice.exec(text)![0]}`)
  const clauses = clausesOf(withoutReasons(text).replace(TO_WATCH, ''))
  const told = clauses.find((clause) => EACH.test(clause)) ?? clauseAbout(clauses.join('，'), 'habit')
  const [, bare = ''] = /^(?:(?:医生|大夫|老师|教练|爸|妈|老婆|老公)(?:让|叫|说))?(?:我)?(?:想|要|打算|准备|寻思|决定|希望|往后|以后)*([^]+)$/.exec(told ?? '') ?? []
  return bare.length > 1 ? newHabit(hearing, bare.replace(/^(?:每天|天天)?(?:都)?(?:想|要)/, '')) : undefined
}

const LONGEST = 30
const ASIDE = /flag|目标|你|帮我|看这|省得|免得|虽然|就行|这次|一定/i

export function keepGoal(hearing: Hearing): Reply | undefined {
  const { text } = hearing
  const clause = clauseAbout(text, 'goal')
  // 我想半年攒两万块，自己开个小店: what follows may tell what it is for.
  const [first = '', ...others] = clausesOf(text.slice(text.indexOf(clause)))
  const whole = first.length + (others[0]?.length ?? 0) < LONGEST && others.length === 1 && !ASIDE.test(others[0]!) ? `${first}，${others[0]}` : first
  const reply = newGoal(hearing, whole)
  const { targetDate } = readEnd(hearing, text)
  return reply?.deeds && targetDate ? { ...reply, deeds: reply.deeds.map(({ tool, input }) => ({ tool, input: { ...(input as object), targetDate } })) } : reply
}

export function tellProgress(hearing: Hearing): Reply {
  const { world, userId, text } = hearing
  const habits = habitsOf(world).all(userId)
  const goals = activeGoals(listGoals(world, userId))
  const all = [...habits.map(({ id, name }) => ({ id, name, isHabit: true })), ...goals.map(({ id, title }) => ({ id, name: title, isHabit: false }))]
  const one = likeliest(all, ({ name }) => name, text)?.one
  if (one) return one.isHabit ? does(tellHabits, { ids: [one.id] }) : does(tellGoals, { id: one.id })
  if (!habits.length || /目标|flag/i.test(text)) return does(tellGoals, {})
  if (!goals.length || /打卡|习惯|[几多]少?[天次]/.test(text)) return does(tellHabits, {})
  return { deeds: [...does(tellGoals, {}).deeds!, ...does(tellHabits, {}).deeds!] }
}
