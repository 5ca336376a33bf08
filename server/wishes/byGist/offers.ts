/** What is offered where nothing is asked for. */
import { asksSomething } from '../../assistant/answerTo.ts'
import { gistOf } from '../../gist/gistOf.ts'
import { quoted } from '../../steward/wording.ts'
import { createBill } from '../../tools/moneyTools.ts'
import { nameOfDay } from '../../tools/nameOfDay.ts'
import { completeTodo } from '../../tools/todoTools.ts'
import { likeliest } from '../likeliest.ts'
import { asMeant } from '../listenTo.ts'
import type { Told as Task } from '../readTasks.ts'
import { readWhen } from '../readWhen.ts'
import { asks, does, type Hearing, type Reply } from '../Wish.ts'
import { isTheirOwn } from './ofOthers.ts'
import { CERTAIN, CLAUSES, IS_MONEY, SHORT } from './shares.ts'
import { leadBy, WAYS, type Offer } from './ways.ts'

/** 同桌塞给我一张纸条，写着6月10号一起去看海 */
export const OVER = /了(?!吧)|过(?![年户敏去来节期生])|写着|的(?=$|[，,。\s])|[^我跟给]说(?!一)|上次/

/** 周一要换座位了，有点舍不得 */
export const FEELS =
  /(?:舍不得|羡慕|得劲|满足|不习惯|舒服|难受|难过|高兴|开心|心疼|紧张|焦虑|[害好怪有点]怕|笑死|服了|巴适|安逸|想哭|空落落|不是滋味|心情[^，,。]{0,3}好|homesick|emo|唉|总算|[忙累困]得)[^，,。！!？?]{0,9}[。！!~…]*$/i

/** 明天 15:00「取快递」 */
function naming(reply: Reply, { today }: Hearing): string {
  if (reply.question && !reply.choices) return reply.question
  const { title, name, date, time, todos } = (reply.deeds?.[0]?.input ?? {}) as Partial<Record<string, string>> & {
    todos?: Task[]
  }
  const each = todos ?? [{ title: title ?? name ?? '', date, time }]
  const told = each.slice(0, 3).map((one) => {
    const when = [one.date && nameOfDay(today, one.date), one.time].filter(Boolean).join(' ')
    return one.title ? `${when}${quoted(one.title)}` : ''
  })
  return told.filter(Boolean).join('、')
}

/** 刘姐染完走了，满意得很: a story to everybody, but to whom had it among the todos. */
export function finishTold(hearing: Hearing): Reply | undefined {
  const [first = ''] = hearing.text.split(CLAUSES)
  const isOver = first.length <= SHORT && /[完好][^，,]{0,2}了?$|了$/.test(first) && !/没|别|不/.test(hearing.text)
  const todo = isOver && likeliest(hearing.todos(), ({ title }) => title, first)?.one
  return todo
    ? { ...asks(`${quoted(todo.title)}做完了吗？`, ['勾掉', '还没']), wanted: does(completeTodo, { id: todo.id }) }
    : undefined
}

export const offer = (wanted: Reply, hearing: Hearing, [question, choice]: Offer): Reply => ({
  ...asks(`${naming(wanted, hearing)}${question}`, [choice, '不用了']),
  wanted,
})

/** 我妈周五出院: nothing is asked for, but a day is named. */
export function offerAhead(hearing: Hearing): Reply | undefined {
  const { text, clock, today } = hearing
  const isAhead = text.length <= SHORT + 4 && (readWhen(text, clock).day ?? today) > today
  // 婆婆明天过来，有点头大
  if (/[，,。]/.test(text)) return undefined
  // 每到月底我就开始吃土
  if (!isAhead || /每到|小时候|以前|当年|^前/.test(text) || OVER.test(text) || FEELS.test(text) || asksSomething(text))
    return undefined
  const wanted = leadBy('todo', hearing, true)
  return wanted?.deeds && !isTheirOwn(wanted, hearing) ? offer(wanted, hearing, WAYS.todo!.offer!) : undefined
}

const TELLS_MONEY = /\d|[一二两三四五六七八九十百千万半]+[元块]|[钱花贵付账买]|便宜|报销|工资|肉疼|心疼/

/** 买了个肉夹馍，12块，边走边吃，太阳刚出来: told for the joy of it, so it's booked only if that is wanted. */
export function offerBill(reply: Reply | undefined, hearing: Hearing): Reply | undefined {
  const clauses = hearing.words.split(CLAUSES).filter(Boolean)
  if (/记(?!得)|入账/.test(hearing.words)) return reply
  if (hearing.words.length <= 2 * SHORT || clauses.length < 3 || TELLS_MONEY.test(clauses.at(-1)!)) return reply
  const [first = ''] = clauses
  // 房租一千一转给房东了，他还说下个月要涨，我没接话
  const [gist] = gistOf(first)
  const isPaid = !!gist && IS_MONEY.test(gist.name) && gist.share > CERTAIN
  const bill =
    reply ?? (isPaid ? leadBy(gist.name, { ...hearing, text: asMeant(first), words: first }, true) : undefined)
  const isBill = bill?.deeds?.every(({ tool }) => tool.name === createBill.name)
  return isBill ? offer(bill!, hearing, WAYS.bill!.offer!) : reply
}
