/** 明天下午三点提醒我取快递 · 取快递做完了 · 今天有什么安排 */
import { openTodos } from '../steward/openTodos.ts'
import { quoted } from '../steward/wording.ts'
import { completeTodo, createTodo, tellDay } from '../tools/todoTools.ts'
import { EDGES, POLITE } from './phrases.ts'
import { readWhen } from './readWhen.ts'
import { asks, does, type Hearing, type Reply, type Wish } from './Wish.ts'

/** "提醒我一下，你是谁来着" asks for nothing to be kept, and what is over or called off neither. */
const NO_TASK = /[?？]|来着|[吗呢]$|你是|是谁|(?:取消|完成|做完|结束|改期|推迟|忘|过)了/
/** Why it matters is not what is to be done. */
const REASON = /[，,。；;]\s*(?:我?怕|因为|不然|免得|省得|谢|拜托|千万|别让我|我会|我老)[^]*$/

const REMIND = '(?:提醒|通知|叫)(?:一下|一声|下)?我(?:一下|一声|下)?'
const NOTE = '(?:提醒|叫)(?:一下)?我(?:一下|一声)?|(?:记|写)(?:一下|一笔|下来|下|着|上)'

const FORMS: readonly RegExp[] = [
  new RegExp(`^${POLITE}${REMIND}[：:，,\\s]*(?:要|得|记得)?([^]+)$`),
  new RegExp(`^([^]+?)[，,。\\s]+${POLITE}(?:${NOTE})[。!！~\\s]*$`),
  new RegExp(
    `^${POLITE}(?:加|建|添|添加|新建|新增|创建|记|写|列)(?:上|一?[个条件])?(?:新的?)?待办(?:事项)?[：:，,\\s]*([^]+)$`,
  ),
  /^(?:新)?待办(?:事项)?[：:]\s*([^]+)$/,
  new RegExp(
    `^${POLITE}把([^]+?)(?:加|记|放|写)(?:到|进|入|在)?(?:我的)?待办(?:事项)?(?:里|中|上|清单|列表)*[。!！]?$`,
  ),
  /^(?:千万)?(?:别忘了?|不要忘了?|不要忘记|记得)(?!我)(?:要|提醒我)?([^]+)$/,
]

/** What is to be done, and when. */
export function readTask({ text, clock, today }: Hearing): Reply | undefined {
  const { rest, day: date = today, time, endTime } = readWhen(text.replace(REASON, ''), clock)
  const said = rest.replace(EDGES, '')
  const found = FORMS.map((form) => form.exec(said)?.[1]).find(Boolean)
  const title = found?.replace(EDGES, '').replace(/^(?:我(?:要|得)?|要|得)(?=.{2})/, '')
  if (!title || title.length > 100 || NO_TASK.test(title) || date < today) return undefined
  return does(createTodo, { title, date, time, endTime })
}

const DONE =
  /^(?:我)?(?:已经)?(?:把)?(.{1,40}?)(?:已经|都)?(?:做完|完成|搞定|办完|办好|弄完|弄好|忙完)(?:了|啦)?[。!！~]*$/

function finish(hearing: Hearing, [, words = '']: readonly string[]): Reply | undefined {
  const wanted = words.replace(EDGES, '').toLowerCase()
  const isAbout = (title: string) => title.toLowerCase().includes(wanted) || wanted.includes(title.toLowerCase())
  const open = openTodos(hearing).filter(({ title }) => isAbout(title))
  const same = open.filter(({ title }) => title.toLowerCase() === wanted)
  const [todo, other] = (same.length ? same : open).sort((a, b) => a.date.localeCompare(b.date))
  // It may be told of something that never was a todo.
  if (!todo) return undefined
  if (other && other.title !== todo.title)
    return asks(
      '是哪一件？',
      open.slice(0, 3).map(({ title }) => `${title}做完了`),
    )
  return does(completeTodo, { id: todo.id })
}

const PLANS =
  /(?:有(?:什么|啥|哪些|没有)?|什么|啥|的)(?:安排|待办|事情?|计划|日程|要做)(?:要做|要忙|吗|呢|没有?)?[?？。]?$|要做(?:什么|啥|哪些)/

export const todoWishes: readonly Wish[] = [
  { heard: DONE, lead: finish },
  {
    heard: PLANS,
    lead({ text, clock }) {
      const { day, rest } = readWhen(text, clock)
      return rest.length <= 16 ? does(tellDay, { date: day }) : undefined
    },
  },
  {
    heard: /^那?(.{2,5})呢[?？]?$/,
    lead({ clock }, [, words = '']) {
      const { day, rest } = readWhen(words, clock)
      return day && !rest ? does(tellDay, { date: day }) : undefined
    },
  },
  {
    heard: /^(?:好[，,]?)?(?:放进待办|记下来|记一下)吧?[。!！]?$/,
    lead: (hearing) => readTask({ ...hearing, text: `提醒我${hearing.earlier[0] ?? ''}` }),
  },
  { heard: /提醒|叫|通知|待办|记|忘/, lead: readTask },
  {
    // 明天下午三点开会
    isOffer: true,
    heard: /^.{4,30}$/,
    lead({ text, clock, today }) {
      const { day = '', rest } = readWhen(text, clock)
      const title = rest.replace(EDGES, '')
      if (day < today || !title || NO_TASK.test(title) || /了|[?？]|我/.test(title)) return undefined
      return asks(`${quoted(title)}要放进待办吗？`, ['放进待办', '不用了'])
    },
  },
]
