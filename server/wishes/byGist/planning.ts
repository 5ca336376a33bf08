import { asksSomething } from '../../assistant/answerTo.ts'
import { clauseAbout } from '../../gist/gistOf.ts'
import { titleIn } from '../../gist/titleIn.ts'
import { findKept, FITS } from '../../memory/findKept.ts'
import { listGoals } from '../../resources/goals.ts'
import { habitBook, habitsOf } from '../../resources/habits.ts'
import { quoted } from '../../steward/wording.ts'
/** Todos, reminders that come again, habits and goals. */
import { activeGoals, noteProgress, tellGoals } from '../../tools/goalTools.ts'
import { checkInHabits, tellHabits } from '../../tools/habitTools.ts'
import { recall } from '../../tools/recallTools.ts'
import { proposeSchedule, repeatedOf } from '../../tools/scheduleTools.ts'
import { completeTodo, createTodo, createTodos, tellDay, tellDays, tellTodo } from '../../tools/todoTools.ts'
import { dayAfter } from '../../userClock.ts'
import { earlier as remindOf } from '../aheadWishes.ts'
import { lastNaming } from '../findTodos.ts'
import { newGoal, VICES } from '../goalWishes.ts'
import { newHabit } from '../habitWishes.ts'
import { likeliest, piecesOf } from '../likeliest.ts'
import { DAY, EDGES, HOUR as HOUR_SAID, withoutReasons } from '../phrases.ts'
import { readEnd } from '../readEnd.ts'
import { readHours } from '../readHours.ts'
import { readRepeat } from '../readRepeat.ts'
import { mondayOf, readWhen } from '../readWhen.ts'
import { namedDay } from '../reckonWishes.ts'
import { isAction } from '../splitTasks.ts'
import { asks, does, says, type Hearing, type Reply } from '../Wish.ts'
import { keep } from './keeping.ts'
import { ASKS_TO_REMIND, clausesOf, isThing, NAMES_DAY, readPlan, shift, usualHour } from './readPlan.ts'

const MORE = /^(?:还有|另外|再就是)?(?=.*(?:要|得))(?:还|再|另外|还有)/

/** 这周要试妆、取喜糖、跟酒店确认菜单 · 要交复印件，还要去洗照片，还得办张卡 */
function readList({ text, clock }: Hearing) {
  const clauses = clausesOf(text)
  const listed = clauses.findIndex((clause) => clause.includes('、'))
  const list = clauses[listed]?.replace(/^[^：:、]*[：:]|^.{1,4}[让叫]我(?=.)/, '')
  // 下周三去医院复查，要空腹，还得带医保卡 is one thing.
  const isOne = !list && !!readWhen(clauses[0] ?? '', clock).day
  const each =
    // 买虾、米粉，还有一瓶酱油
    list?.split('、').concat(clauses.slice(listed + 1).flatMap((clause) => /^还有(.+)/.exec(clause)?.[1] ?? [])) ??
    clauses.filter((clause, at) => MORE.test(clause) || MORE.test(clauses[at + 1] ?? ''))
  const { day: common } = readWhen(text, clock)
  // 周三要报税，周五上午十点去接我妈 · 周报还没写，错题也没整理
  const isEach = (fits: (clause: string) => boolean) => clauses.length > 1 && clauses.every(fits)
  if (
    text.search(ASKS_TO_REMIND) < 0 &&
    (isEach((each) => NAMES_DAY.test(each)) || isEach((each) => /[还也都]没/.test(each)))
  )
    return clauses.map((each) => {
      const { day: date, time } = readWhen(each, clock)
      return { title: titleIn(each, 'todo') || each, date, time }
    })
  const todos = each.map((part) => {
    const { day = list ? common : undefined, time, rest } = readWhen(part, clock)
    const title = rest
      .replace(EDGES, '')
      .replace(/^(?:还有|另外|再就是)/, '')
      .replace(/^(?:这周|今天)?我?(?:还?要|还?得|再)去?(?=.{2})/, '')
      .replace(/(?<=.{2})要买$/, '，要买')
    return { title, date: day ?? common, time }
  })
  if (isOne && !todos.some(({ date }) => date && date !== common)) return []
  // 买晾衣架、垃圾桶
  const [, verb = ''] = /^([买取交带寄])[^买取交带寄]/.exec(todos[0]?.title ?? '') ?? []
  const named = todos.map((todo, at) =>
    at && list && !isAction(todo.title) ? { ...todo, title: verb + todo.title } : todo,
  )
  return todos.length > 1 ? named.filter(({ title }) => title.length > 1) : []
}

/** 隔壁老张明天去做胃镜 */
const OF_OTHERS = /隔壁|邻居|^[^，,]{0,6}[他她]|[，,][他她]/

export function keepPlan(hearing: Hearing): Reply | undefined {
  const { text } = hearing
  // 周二和周五上午国画课
  if (readRepeat(text) && !/[这本下]个?[周星礼]/.test(text)) return keepRepeated(hearing)
  if (OF_OTHERS.test(text) && text.search(ASKS_TO_REMIND) < 0) return undefined
  if (hoursOf(hearing).length) return keepRepeated(hearing)
  // 延续注册要带身份证、执业证，先存到这儿
  if (/存[到在着]|放[你您这]/.test(text) && !readWhen(text, hearing.clock).day) return keep(hearing)
  // 我11月2号生日，要记得
  if (/生日|纪念日/.test(text) && /记/.test(text) && text.search(ASKS_TO_REMIND) < 0) return keep(hearing)
  // 降压药早饭后吃一粒，七点半提醒我
  if (
    /药/.test(text) &&
    /[饭餐][前后]|睡前/.test(text) &&
    !readWhen(text, hearing.clock).rest.includes('今天') &&
    !new RegExp(DAY).test(text)
  )
    return keepRepeated({ ...hearing, text: `每天${text}` })
  const todos = readList(hearing)
  if (todos.length > 1) return does(createTodos, { todos: todos.slice(0, 30) })
  const named = titleIn(text, 'todo')
  const { ahead, ...read } = readPlan(hearing) ?? { title: '' }
  const plan = named.length > 1 && isThing(named) ? { ...read, title: named } : read
  if (!read.title) return undefined
  const { date } = plan
  if (!ahead || !date || (ahead.minutes && !plan.time)) return does(createTodo, plan)
  const reminder = remindOf({ ...plan, date }, { ...ahead, before: '', after: '' }, hearing)
  const title = ahead.what && !reminder.title.includes(ahead.what) ? `${reminder.title}，${ahead.what}` : reminder.title
  return does(createTodos, { todos: [plan, { ...reminder, title }] })
}

const HOUR = '每次几点？'
const DATE = '每月几号？'

/** Of medicine and the like, which comes each day: 早上七点一片，晚上七点一片 */
function hoursOf({ text, clock }: Hearing): string[] {
  if (!/药|血[压糖]|打针|[片粒颗]/.test(text)) return []
  const { times } = readHours(text, clock)
  const apart = clausesOf(text).flatMap((each) => readWhen(each, clock).time ?? [])
  const hours = times.length > 1 ? times : [...new Set(apart)]
  return hours.length > 1 ? hours : []
}

export function keepRepeated(hearing: Hearing): Reply | undefined {
  const { text, today, clock } = hearing
  const hours = hoursOf(hearing)
  // 早上七点和晚上七点要吃降压药 · 一天一片
  const isDaily = hours.length > 0 || /一天[一两三]?[片粒次颗]/.test(text)
  const repeat = readRepeat(text) ?? (isDaily ? { frequency: 'daily' as const, rest: text } : undefined)
  if (!repeat && /每个?月|月月|按月/.test(text)) return says(DATE)
  if (!repeat) return keepPlan(hearing)
  const { rest: told, ...how } = repeat
  const { times: inRow, rest } = readHours(told, clock)
  const times = inRow.length ? inRow : hours
  if (!times.length && text.search(ASKS_TO_REMIND) < 0 && !new RegExp(HOUR_SAID).test(told)) return keepHabit(hearing)
  // 每天两点五十拦住我，就说“你不饿”
  const [, quoted] = /[“"「]([^”"」]{2,20})[”"」]/.exec(rest) ?? []
  // 八点 is that of the morning, whatever the clock says now.
  const next = dayAfter(today, 1)
  const early = { ...clock, day: () => next, time: () => '00:00' }
  const plan = readPlan({ ...hearing, text: rest, today: next, clock: early })
  const title = quoted ?? (titleIn(text, 'repeat') || plan?.title)
  const at = plan?.time ?? readWhen(rest, early).time
  const [time = at && plan?.ahead?.minutes ? shift(at, -plan.ahead.minutes) : at, ...moreTimes] = times
  if (!title) return undefined
  const usual = how.frequency === 'monthly' ? '09:00' : usualHour(text)
  const hour = time ?? usual
  return hour
    ? does(proposeSchedule, { ...how, title, requirement: `提醒我${title}`, time: hour, moreTimes })
    : says(HOUR)
}

/** 搞定了 */
const IS_BARE = /^(?:都|已经|我|全部?)*(?:[做弄搞办忙写背跑练学看][完好定]|搞定|完成|好|ok|done)[了啦]*[。!！~]*$/i

/** 又存了两千 · 《活着》看完了，算第一本 · 红楼梦看到第六回了 */
const IS_STEP =
  /算?第[\d一二两三四五六七八九十]+[本个篇章回次]|又?(?:[存攒瘦减]了?|放进去)[^，,]{0,3}[\d一二两三四五六七八九十百千万]/

function step({ world, userId, text }: Hearing): Reply | undefined {
  const goals = activeGoals(listGoals(world, userId))
  const goal = likeliest(goals, ({ title }) => title, text, true)?.one ?? (goals.length === 1 ? goals[0] : undefined)
  return goal && does(noteProgress, { id: goal.id, progress: text.slice(0, 100).replace(EDGES, '') })
}

/** 彩泥已经塞书包里了 */
export function finish(hearing: Hearing, isSure: boolean): Reply | undefined {
  const { world, userId, text, today } = hearing
  const { describe, daysOf } = habitBook(world, userId)
  const habits = habitsOf(world)
    .all(userId)
    .filter((habit) => describe(habit).isActive)
  const all = [
    ...habits.map(({ id, name }) => ({ id, title: name, isHabit: true })),
    ...hearing.todos().map(({ id, title }) => ({ id, title, isHabit: false })),
  ]
  const tick = ({ id, isHabit }: (typeof all)[0]) =>
    isHabit ? does(checkInHabits, { ids: [id] }) : does(completeTodo, { id })
  // 湿巾买好了，裤子还没装
  const told = clausesOf(text)
    .filter((clause) => !/还没|没有?[装买做写交取拿]/.test(clause))
    .join('，')
  const one =
    likeliest(all, ({ title }) => title, told)?.one ??
    all.find(({ title }) => IS_BARE.test(text) && lastNaming(hearing).includes(quoted(title)))
  if (one?.isHabit && daysOf(one.id).has(today)) return says(`${quoted(one.title)}今天打过卡了，做得真好。`)
  if (one) return { ...tick(one), question: quoted(one.title) }
  if (IS_STEP.test(text)) return step(hearing)
  // What comes again is ticked off nowhere.
  const again = likeliest(repeatedOf(world, userId), ({ title }) => title, text, text.length < 10)?.one
  if (again) return says(`好，今天的${quoted(again.title)}做过了，下次照样提醒你。`)
  // 一根没抽: perhaps 不抽烟
  const guess =
    isSure || clausesOf(text)[0]!.length < 10 ? likeliest(all, ({ title }) => title, told, true)?.one : undefined
  return guess && { ...asks(`${quoted(guess.title)}做完了吗？`, ['勾掉', '不是']), wanted: tick(guess) }
}

const WEEK = /(下|这|本)?个?(?:周|星期|礼拜)(?![一二三四五六日天末\d])|最近|[这未接][几来下]/

/** 明天忙不忙 · 牙医是几号来着 */
const ASKS_PLANS =
  /忙|安排|事|空|计划|待办|日程|几[点号]|哪天|时候|提醒|[叫喊]我|[干做弄办]|剩|忘|漏|有[什啥没哪]|明天|今天|周|礼拜|最近/

export function tellPlans(hearing: Hearing): Reply | undefined {
  const { text, clock, today } = hearing
  if (!asksSomething(text) && text.length > 12) return undefined
  if (!ASKS_PLANS.test(text)) return does(recall, { question: text.slice(0, 100) })
  const { day } = readWhen(text, clock)
  const named = likeliest(hearing.todos(), ({ title }) => title, text)
  if (named && named.shared > 1) return does(tellTodo, { id: named.one.id })
  if (findKept(hearing.world, hearing.userId, text).fit >= FITS) return does(recall, { question: text })
  const [, which = ''] = WEEK.exec(text) ?? []
  if (/周末/.test(text) && day) return does(tellDays, { from: day, days: 2, name: '周末' })
  if (day) return does(tellDay, { date: day })
  if (which)
    return does(tellDays, { from: dayAfter(mondayOf(today), which === '下' ? 7 : 0), days: 7, name: `${which}周` })
  return WEEK.test(text) ? does(tellDays, { from: today, days: 7, name: '接下来一周' }) : does(tellDay, {})
}

const EACH = /每[天日周晚早个次]|天天|一天|[一每]周[\d一二两三四五六七]/
/** …，你帮我看着点 */
const TO_WATCH =
  /[，,。！!]*(?:你|帮我|给我|替我|来|请)*(?:监督|督促|盯|看(?=[着住到一点])|数(?=着)|记(?=[着录一个])|track|打个?卡|提醒|管(?=着)|问(?=我)|陪(?=我)|催(?=我)|算(?=着))(?:着|到|住|一?下|点儿?|我)*[^，,]{0,8}$/i

/** …，今天的打完了 · 今天算第一天 */
function withToday(reply: Reply | undefined, text: string): Reply | undefined {
  const { name = '' } = (reply?.deeds?.[0]?.input ?? {}) as { name?: string }
  return name && name.length < 26 && /今[天儿][^，,]*(?:[完过够好]了|第一天|算)/.test(text)
    ? { ...reply, question: '今天的也算上吗？', choices: [`${name}打卡`, '不用了'] }
    : reply
}

export function keepHabit(hearing: Hearing): Reply | undefined {
  const { text } = hearing
  const [vice, verb = ''] =
    (/戒|不(?:再|想|能|要|许|喝|抽|吃|打|刷|熬)/.test(text) && VICES.find(([name]) => name.test(text))) || []
  if (vice) return withToday(newHabit(hearing, `不${verb}${vice.exec(text)![0]}`), text)
  const clauses = clausesOf(withoutReasons(text).replace(TO_WATCH, '')).filter(
    (clause) =>
      !/^[你您]?每天$|^(?:每天)?打个?卡$|^(?:每天|你|帮我|给我)*(?:记|看|数|盯|监督|问)|[跟和给][你您](?:说|讲|报)/.test(
        clause,
      ),
  )
  const often = clauses.filter((clause) => EACH.test(clause))
  const best = clauseAbout((often.length ? often : clauses).join('，'), 'habit')
  // 泡脚这个事想坚持下来，每天晚上都泡: the first clause says what.
  const told = piecesOf(best.replace(EACH, '')).length > 1 ? best : (clauses.find((clause) => clause !== best) ?? best)
  const [, bare = ''] =
    /^(?:(?:医生|大夫|老师|教练|爸|妈|老婆|老公)(?:让|叫|说))?(?:我)?(?:想|要|打算|准备|寻思|决定|希望|往后|以后)*([^]+)$/.exec(
      told ?? '',
    ) ?? []
  const made = bare.length > 1 ? newHabit(hearing, bare.replace(/^(?:每天|天天)?(?:都)?(?:想|要)/, '')) : undefined
  const [deed] = made?.deeds ?? []
  if (!deed) return made
  const habit = deed.input as { name: string; reminderTime?: string }
  // …，八点问我一下走了没有
  const asking = clausesOf(text).find((clause) => /问我|[提叫喊催]醒?我/.test(clause) && clause !== told)
  const reminderTime = habit.reminderTime ?? (asking && readWhen(asking, hearing.clock).time)
  const reply = { ...made, deeds: [{ ...deed, input: { ...habit, reminderTime } }] }
  return withToday(reply, text)
}

const LONGEST = 30
const NUMBERED = /[\d一二两三四五六七八九十百千万]/
const ASIDE = /flag|目标|你|帮我|看这|省得|免得|虽然|就行|这次|一定/i

export function keepGoal(hearing: Hearing): Reply | undefined {
  const { text, today } = hearing
  const all = clausesOf(text)
    .filter((each) => !ASIDE.test(each) || /\d/.test(each))
    .join('，')
  const clause = clauseAbout(all, 'goal')
  // 我想半年攒两万块，自己开个小店: what follows may tell what it is for.
  const [first = '', ...others] = clausesOf(all.slice(all.indexOf(clause)))
  const whole =
    first.length + (others[0]?.length ?? 0) < LONGEST && others.length === 1 && !ASIDE.test(others[0]!)
      ? `${first}，${others[0]}`
      : first
  const reply = newGoal(hearing, all.length <= LONGEST ? all : whole)
  // 搁下二十年了 is no end.
  const ahead = clausesOf(text).filter((each) => !/[了过]$/.test(each))
  const { targetDate } = readEnd(hearing, ahead.join('，'))
  const end = targetDate ?? (/考/.test(text) ? namedDay(text, today) : undefined)
  // 已经读了 6 本 · 现在手上有两万三
  const description = clausesOf(text).find(
    (each) => /^(?:我)?(?:已经|现在|目前|手上)/.test(each) && NUMBERED.test(each),
  )
  return (
    reply && {
      ...reply,
      deeds: reply.deeds?.map(({ tool, input }) => ({
        tool,
        input: { ...(input as object), ...(end && { targetDate: end }), ...(description && { description }) },
      })),
    }
  )
}

export function tellProgress(hearing: Hearing): Reply {
  const told = asksSomething(hearing.text) ? undefined : step(hearing)
  if (told) return told
  const { world, userId, text } = hearing
  const habits = habitsOf(world).all(userId)
  const goals = activeGoals(listGoals(world, userId))
  const all = [
    ...habits.map(({ id, name }) => ({ id, name, isHabit: true })),
    ...goals.map(({ id, title }) => ({ id, name: title, isHabit: false })),
  ]
  const one = likeliest(all, ({ name }) => name, text)?.one
  if (one) return one.isHabit ? does(tellHabits, { ids: [one.id] }) : does(tellGoals, { id: one.id })
  if (!habits.length || /目标|flag/i.test(text)) return does(tellGoals, {})
  if (!goals.length || /打卡|习惯|[几多]少?[天次]/.test(text)) return does(tellHabits, {})
  return { deeds: [...does(tellGoals, {}).deeds!, ...does(tellHabits, {}).deeds!] }
}
