/** 明天下午三点提醒我取快递 · 买菜、交房租，帮我记一下 · 取快递做完了 · 今天有什么安排 */
import { quoted } from '../steward/wording.ts'
import { moveTodos } from '../tools/todoChanges.ts'
import { completeTodo, createTodo, createTodos, tellDay, tellDays } from '../tools/todoTools.ts'
import { dayAfter } from '../userClock.ts'
import { findTodos, withTodo } from './findTodos.ts'
import { EDGES, PART_OF_DAY, POLITE, REMIND } from './phrases.ts'
import { mondayOf, readWhen, type When } from './readWhen.ts'
import { isAction, splitTasks, VERBS } from './splitTasks.ts'
import { asks, does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

/** "提醒我一下，你是谁来着" asks for nothing to be kept, and what is over or called off neither. */
const NO_TASK = /[?？]|就[好行]$|来着|[吗呢]$|你是|是谁|(?:取消|完成|做完|结束|改期|推迟|忘|过)了/
/** What is told of a day to come, or asked about it. */
const NO_PLAN = /了|[?？]|我|你|什么|怎么|为什么|几|哪|谁|^把|雨|雪|晴|放假|周末|生日|紧张|累|烦/
/** Why it matters is not what is to be done. */
const REASON = /[，,。；;]\s*(?:我?怕|因为|不然|免得|省得|谢|拜托|千万|别让我|我会|我老)[^]*$/

/** Ends with a letter: runs of blanks and commas would be tried in all their parts. */
const TITLE = '([^]*?[^，,。\\s])'
const NOTE = '(?:记|写)(?:一下|下来|下|着|上)'
const TODO = '(?:我的)?待办(?:事项|清单|列表)?(?:里|中|上)*'

interface Form {
  words: RegExp
  /** "帮我记一下" may mean a jotting, or a bill. */
  isVague?: true
}

const FORMS: readonly Form[] = [
  {
    words: new RegExp(
      `^${POLITE}(?:${PART_OF_DAY})?((?:下班|放学|下课|到家|回家|到公司|[早午晚]?饭|睡觉?|出门|起床|醒来)[前后]?)?${POLITE}${REMIND}[：:，,\\s]*(?:要|得|记得)?([^]+)$`,
    ),
  },
  { words: new RegExp(`^${TITLE}[，,。\\s]${POLITE}${REMIND}[。!！~\\s]*$`) },
  {
    words: new RegExp(
      `^${POLITE}(?:加|建|添|添加|新建|新增|创建|记|写|列)(?:上|[一两三四五六几\\d]*[个条件])?(?:新的?)?待办(?:事项)?[：:，,\\s]*([^]+)$`,
    ),
  },
  { words: /^(?:新)?待办(?:事项)?[：:，,\s]+([^]+)$/ },
  { words: new RegExp(`^${POLITE}把([^]+?)(?:加|记|放|写|列)(?:到|进|入|在)?${TODO}[吧。!！]*$`) },
  { words: new RegExp(`^${TITLE}[，,。\\s]${POLITE}(?:加|记|放|写|列)(?:到|进|入|在)?${TODO}[吧。!！]*$`) },
  { words: /^(?:千万)?(?:别忘了?|不要忘了?|不要忘记|记得)(?!我)(?:要|提醒我)?([^]+)$/ },
  {
    words: new RegExp(
      `^${POLITE}记(?:一下|下|着)?(?:这|[\\d一二两三四五六七八九十几]+)(?:件事|个事|件|条)[：:，,\\s]*([^]+)$`,
    ),
  },
  { words: new RegExp(`^${TITLE}${POLITE}(?:${NOTE}|${REMIND})[吧。!！~\\s]*$`), isVague: true },
]

const WHAT = '提醒你做什么？'
const WHEN = '几点提醒你？'
const OFFER = '要放进待办吗？'

interface Task extends When {
  title: string
}

const titleOf = (words: string) => words.replace(EDGES, '').replace(/^(?:我(?:要|得|想)|要|得)(?=.{2})/, '')

/** What is to be done, and when. */
export function readTasks({ text, clock, today }: Hearing): Reply | undefined {
  const strip = (part: string) => readWhen(part, clock).rest.replace(EDGES, '')
  const parts = splitTasks(text.replace(REASON, ''), strip)
  const tasks: Task[] = []
  for (const part of parts) {
    const { day = tasks.at(-1)?.day, ...when } = readWhen(part, clock, tasks.at(-1)?.day)
    tasks.push({ ...when, day, title: when.rest.replace(EDGES, '') })
  }
  // Its first or its last words ask for it.
  const [asking, form] =
    [tasks[0]!, tasks.at(-1)!]
      .map((task) => [task, FORMS.find(({ words }) => words.test(task.title))] as const)
      .find(([, found]) => found) ?? []
  if (!asking || !form) return undefined
  asking.title = form.words.exec(asking.title)!.slice(1).join('')
  for (const task of tasks) task.title = titleOf(task.title)
  const isPlan = ({ title, day, time, about }: Task) =>
    !/了|花|元|块/.test(title) && (isAction(title) || (day && (day > today || time || about)))
  if (form.isVague && !tasks.every(isPlan)) return undefined
  if (tasks.some(({ title, day = today }) => !title || title.length > 100 || NO_TASK.test(title) || day < today))
    return undefined
  const isReminder = new RegExp(REMIND).test(text)
  const told = tasks.map((task) => withHour(task, isReminder))
  if (told.length > 1) return does(createTodos, { todos: told })
  const [only] = told as [(typeof told)[0]]
  return { ...does(createTodo, only), said: isReminder && !only.time ? WHEN : undefined }
}

/** "晚上提醒我" is answered with an hour, which can be put right. */
function withHour({ title, day, time, endTime, about }: Task, isReminder: boolean) {
  if (!isReminder || !about) return { title, date: day, time, endTime }
  return { title: title.replace(new RegExp(PART_OF_DAY), '') || title, date: day, time: about }
}

const FINISHED = '(?:做|办|弄|忙|搞)(?:完|好|定)|完成'
/** 取快递做完了 · 快递取了 */
const DONE = new RegExp(
  `^(?:我)?(?:已经|刚刚?)?(?:把)?(.{0,40}?)(?:已经|都|也)?(?:${FINISHED}|(?<=[${VERBS}])[完好掉]?)(?:了|啦)[。!！~]*$`,
)
/** 取完快递了 */
const DONE_FIRST = new RegExp(
  `^(?:我)?(?:已经|刚刚?)?(?:${FINISHED}|勾掉|(?=[${VERBS}][完好]))(?:了)?(.{1,40}?)(?:了|啦)?[。!！~]*$`,
)

function finish(hearing: Hearing, [said = '', words = '']: readonly string[]): Reply | undefined {
  if (/[?？]|没|不|别|吗/.test(said)) return undefined
  // It may be told of something that never was a todo.
  return withTodo(
    findTodos(hearing, words),
    (title) => `${title}做完了`,
    ({ id }) => does(completeTodo, { id }),
  )
}

const PLANS =
  /(?:有(?:什么|啥|哪些|没有)?|什么|啥|的(?!事))(?:安排|待办|事情?|计划|日程|任务|要做)(?:要做|要忙|吗|呢|没有?)?[?？。]?$|要做(?:什么|啥|哪些)|^(?:看看|看一?下|查看|列出)?(?:我的)?(?:待办|日程|安排)(?:列表|清单)?[。?？]?$|(?:待办|安排)(?:都)?有(?:哪些|什么|啥)|(?:还有)?(?:什么|哪些|啥)(?:事|待办)?(?:还)?没(?:有)?(?:做|完成)|^.{2,8}(?:有空|忙)[吗么不][?？]?$/
const SPANS = /(下|这|本)?个?(?:一)?(?:周|星期|礼拜)(?![一二三四五六日天末\d])|最近|(?:这|未来|接下来)几天/

function tellPlans({ text, clock, today }: Hearing): Reply | undefined {
  const span = SPANS.exec(text)
  const { day, rest } = readWhen(text, clock)
  if (rest.length > 16) return undefined
  if (!span || day) return does(tellDay, { date: day })
  const [name, week] = span
  if (!week) return does(tellDays, { from: today, days: 7, name: '接下来一周' })
  const monday = mondayOf(today)
  return does(tellDays, { from: week === '下' ? dayAfter(monday, 7) : monday, days: 7, name })
}

export const todoWishes: readonly Wish[] = [
  {
    // An hour alone answers "几点提醒你？"; the todo stands already.
    heard: /^.{2,16}$/,
    lead(hearing) {
      if (!hearing.question.endsWith(WHEN)) return undefined
      const [todo] = findTodos(hearing, '')
      const { time, about, day, rest } = readWhen(hearing.text, hearing.clock, todo?.date)
      const at = time ?? about
      const isOnlyHour = !rest.replace(new RegExp(`${PART_OF_DAY}|吧|就|提醒我?|[，,。\\s]`, 'g'), '')
      return todo && at && isOnlyHour
        ? does(moveTodos, { ids: [todo.id], date: day ?? todo.date, time: at })
        : undefined
    },
  },
  { heard: DONE, lead: finish },
  { heard: DONE_FIRST, lead: finish },
  { heard: PLANS, lead: tellPlans },
  {
    heard: /^那?(.{2,5})呢[?？]?$/,
    lead({ clock }, [, words = '']) {
      const { day, rest } = readWhen(words, clock)
      return day && !rest ? does(tellDay, { date: day }) : undefined
    },
  },
  {
    heard: /^(?:好的?|嗯+|要|可以|行)?[，,]?(?:放进待办|加到待办|记下来|记一下|放吧|记吧)?[吧呀啊。!！~]*$/,
    lead(hearing) {
      const isAnswer = hearing.question.endsWith(OFFER) || /待办/.test(hearing.text)
      return isAnswer ? readTasks({ ...hearing, text: `待办：${hearing.earlier[0] ?? ''}` }) : undefined
    },
  },
  {
    // 半小时后叫我
    heard: new RegExp(`${REMIND}[吧。!！~\\s]*$`),
    lead({ text, clock }) {
      const rest = readWhen(text, clock).rest
      return new RegExp(`^${POLITE}${REMIND}[吧。!！~\\s]*$`).test(rest) ? says(WHAT) : undefined
    },
  },
  { heard: /提醒|叫|喊|通知|待办|记|忘/, lead: readTasks },
  {
    after: WHAT,
    lead: (hearing, [title = '']) =>
      title.length <= 40 ? readTasks({ ...hearing, text: `${hearing.earlier[0] ?? ''}${title}` }) : undefined,
  },
  {
    // 明天下午三点开会
    isOffer: true,
    heard: /^.{4,30}$/,
    lead({ text, clock, today }) {
      const { day = '', rest } = readWhen(text, clock)
      const title = titleOf(rest)
      if (day < today || !title || NO_TASK.test(title) || NO_PLAN.test(title)) return undefined
      return asks(`${quoted(title)}${OFFER}`, ['放进待办', '不用了'])
    },
  },
]
