/** 取快递做完了 · 快递取了 · 今天的事都做完了 */
import type { Todo } from '../resources/todos.ts'
import { completeTodo } from '../tools/todoTools.ts'
import { findTodos, withTodo } from './findTodos.ts'
import { likeliest } from './likeliest.ts'
import { tickOff } from './listChangeWishes.ts'
import { readWhen } from './readWhen.ts'
import { VERBS } from './splitTasks.ts'
import { does, type Hearing, type Reply, type Wish } from './Wish.ts'

/**
 * 完 or 好 after 收拾 and its like is optional, so 房间收拾了 counts as finished just as 房间收拾好了 does.
 */
const FINISHED = '(?:做|办|弄|忙|搞|准备)(?:完|好|定)|完成|(?<=收拾|打扫|整理|处理|清理)[完好]?'
/** 取快递做完了 · 快递取了 */
const DONE = new RegExp(
  `^(?:我)?(?:已经|刚刚?)?(?:把)?(.{0,40}?)(?:已经|都|也)?(?:${FINISHED}|(?<=[${VERBS}关锁转加])(?:[完好掉过走上]|(?<=[取拿买抢收领接])到|回来|[回上出过]去)?)(?:了|啦)[。!！~]*$`,
)
function finish(hearing: Hearing, [said = '', words = '']: readonly string[]): Reply | undefined {
  // A negation or a question is no report of something done, though its ending may look like one.
  if (/[?？]|没|不|别|吗/.test(said)) return undefined
  // 买菜的时候遇到老同学了 tells more than that.
  const found = findTodos(hearing, words).filter(({ title }) => words.length <= 2 * title.length + 4)
  // 电话打了: it is called 给妈妈回个电话.
  const [, thing = '', verb = ''] = new RegExp(`^(.{2,})([${VERBS}])$`).exec(words) ?? []
  const isIt = ({ title }: Todo) => title.includes(verb) || thing === '电话' || thing.endsWith('会')
  // 鸡蛋和面包也买了
  const several = found.length || !verb ? [] : words.replace(/[也都]/g, '').split(/[和跟、]/)
  // 鸡蛋和面包也买了 is searched as 鸡蛋买 and 面包买, the shared verb being added where it is lacking. All
  // parts must be found, or none is ticked off here.
  const all = several.map((each) => findTodos(hearing, each.endsWith(verb) ? each : each + verb)[0])
  if (all.length > 1 && all.every(Boolean))
    return { deeds: all.flatMap((todo) => does(completeTodo, { id: todo!.id }).deeds!) }
  // It may be told of something that never was a todo.
  return withTodo(
    found.length || !thing ? found : findTodos(hearing, thing).filter(isIt),
    (title) => `${title}做完了`,
    (todo) => tickOff(todo, said),
  )
}

/** 周报不用提了，刚发: comes before all that deletes. */
export const doneAlready: Wish = {
  heard:
    /^([^，,]{2,16}?)(?:就|也)?(?:不用|不必|别)再?(?:提醒?|[叫喊催])我?了?[，,].{0,6}(?:刚|已经|都?[一-龥][完好]了)/,
  lead: (hearing, [, name = '']) => {
    const [todo] = findTodos(hearing, name)
    return todo && does(completeTodo, { id: todo.id })
  },
}

export const todoDoneWishes: readonly Wish[] = [
  {
    heard:
      /^(今天|昨天)?的?(?:事情?|活儿?|待办|任务)?(?:我|已经)?(?:都|全部?|全都)(?:做|办|搞|弄|干)?(?:完成?|好|定)了[。!！]*$/,
    lead(hearing, [, named = '今天']) {
      const { day } = readWhen(named, hearing.clock)
      const done = hearing.todos().filter(({ date }) => date === day)
      return done.length
        ? { deeds: done.slice(0, 10).flatMap(({ id }) => does(completeTodo, { id }).deeds!) }
        : undefined
    },
  },
  {
    // 电费交了，快递也寄了
    heard: /^[^，,]{2,20}了(?:[，,][^，,]{2,20}了){1,4}[。!！]*$/,
    lead(hearing, [said = '']) {
      const deeds = said.split(/[，,]/).map((each) => {
        const found = DONE.exec(each)
        return found?.[1] ? finish(hearing, found)?.deeds : undefined
      })
      // One clause without a match of its own rejects the whole sentence, so a story told in
      // several clauses does not tick off a part of it.
      return deeds.every(Boolean) ? { deeds: deeds.flatMap((each) => each!) } : undefined
    },
  },
  {
    // 胖大海买到了，金银花没得货
    heard: /^([^，,]{2,20}了)[，,]([^，,]{0,8}(?:没|缺货|断货|卖完|[买找]不到)[^，,]{0,8})$/,
    lead(hearing, [, did = '', open = '']) {
      const found = DONE.exec(did)
      const reply = found?.[1] ? finish(hearing, found) : undefined
      const { id } = (reply?.deeds?.[0]?.input ?? {}) as { id?: string }
      const todo = hearing.todos().find((each) => each.id === id)
      // 水费交了，电费还没: both may stand in one.
      return todo && !likeliest([todo], ({ title }) => title, open, true) ? reply : undefined
    },
  },
  { heard: DONE, lead: finish },
]
