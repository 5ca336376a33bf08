/** What is offered where nothing is asked for. */
import { asksSomething } from '../../assistant/answerTo.ts'
import { gistOf } from '../../gist/gistOf.ts'
import { quoted } from '../../steward/wording.ts'
import { createBill } from '../../tools/moneyTools.ts'
import { nameOfDay } from '../../tools/nameOfDay.ts'
import { completeTodo } from '../../tools/todoTools.ts'
import { likeliest } from '../likeliest.ts'
import type { Told as Task } from '../readTasks.ts'
import { readWhen } from '../readWhen.ts'
import { asks, does, type Hearing, type Reply } from '../Wish.ts'
import { isTheirs } from './keeping.ts'
import { isOfFamily, isTheirOwn } from './ofOthers.ts'
import { CERTAIN, CLAUSES, HALF, IS_MONEY, NEAR, PLAIN, SHORT } from './shares.ts'
import { leadBy, WAYS, type Offer } from './ways.ts'

/** 同桌塞给我一张纸条，写着6月10号一起去看海 */
export const OVER = /了(?!吧)|过(?![年户敏去来节期生])|写着|的(?=$|[，,。\s])|[^我跟给]说(?!一)|上次/

/** 周一要换座位了，有点舍不得 */
export const FEELS =
  /(?:舍不得|羡慕|得劲|满足|不习惯|舒服|难受|难过|高兴|开心|心疼|紧张|焦虑|[害好怪有点]怕|笑死|服了|巴适|安逸|想哭|空落落|不是滋味|心情[^，,。]{0,3}好|homesick|emo|唉|总算|[忙累困]得)[^，,。！!？?]{0,9}[。！!~…]*$/i

/** 明天 15:00「取快递」 */
function naming(reply: Reply, { today }: Hearing): string {
  // A question that has no choices of its own is passed on whole, so `offer` sets its own question
  // right behind it and no title is read from the deeds.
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
  // The first clause must sound finished, as 刘姐染完走了 does with 完, one more letter and 了. A 没, 别 or
  // 不 is looked for in the whole text, since a later clause may take the finishing back.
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
  // Where no day is read, `today` stands in and fails the strict comparison, just as a text about
  // today does. Days are compared as strings, which holds as long as they are written year first
  // with padded months and days.
  const isAhead = text.length <= SHORT + 4 && (readWhen(text, clock).day ?? today) > today
  // 婆婆明天过来，有点头大
  if (/[，,。]/.test(text)) return undefined
  // 每到月底我就开始吃土
  if (!isAhead || /每到|小时候|以前|当年|^前/.test(text) || OVER.test(text) || FEELS.test(text) || asksSomething(text))
    return undefined
  const wanted = leadBy('todo', hearing, true)
  return wanted?.deeds && !isTheirOwn(wanted, hearing) ? offer(wanted, hearing, WAYS.todo!.offer!) : undefined
}

/** 食堂这个月开了三千二: wages, as likely as not */
const WAGES = /提成[\d一二两三四五六七八九十]|[开发](?:了|下来)(?:工资)?[\d一二两三四五六七八九十]+[百千万\d]/
/** 房租一千一转给房东了 */
const PAID = /(?:[花付买交转给发收挣赚卖充还]|AA)[^，,没不]{0,4}了|我[付出掏请买]的|提成|营业额|流水/
/**
 * A numeral written in Chinese counts once a unit follows it: 十块 and 三百 are sums, 两个人 is not.
 * Clauses that fail this are not given to `gistOf` at all.
 */
const SUM = /\d|[一二两三四五六七八九十][百千万十]|[一二两三四五六七八九十][元块]/

/** 随了五百 */
const NAMES_NOTHING = /^(?:我?[就才又也只]|一共|总共)*[^，,\d]?[了掉出]?[\d一二两三四五六七八九十]/

/** Long ago, or marks at school */
const IS_NO_BILL = /那[年时]|当年|从前|小时候|年轻|梦[见到]|[月模期]考|考[了试]|平均|成绩/

/** 奶茶十四块，室友说好请我的，结果还是我付的: a story in which some clause is plainly a payment. */
function billWithin(hearing: Hearing): Reply | undefined {
  const clauses = hearing.text.split(CLAUSES).filter(Boolean).slice(0, MOST_CLAUSES)
  const isPaid = IS_PAID.test(hearing.text)
  const paid = clauses.map((clause) => {
    // A clause may be torn between two kinds of money, so the shares of the first two are added,
    // and 0.4 beside 0.3 weighs as 0.7. The name is that of the first.
    const [gist, other] = SUM.test(clause) ? gistOf(clause).filter(({ name }) => IS_MONEY.test(name)) : []
    // Clauses without a sum stay in the list with a share of 0, because `first` and `last` are
    // used as positions in `clauses` too.
    return { name: gist?.name ?? '', share: (gist?.share ?? 0) + (other?.share ?? 0), clause }
  })
  const first = paid.findIndex(
    ({ share, clause }) => share > (WAGES.test(clause) ? NEAR : PAID.test(clause) || isPaid ? PLAIN : CERTAIN),
  )
  // 洗衣液九十八，面膜一百二: beside a payment less speaks for the next.
  const last = paid.reduce((latest, { share }, at) => (share > HALF ? at : latest), first)
  // This starts at the first clause and not at the payment: whose story it is often stands in what
  // comes before the sum. If no clause passes HALF, `last` stays at `first`.
  const told = clauses.slice(0, last + 1).join('，')
  // 跟室友煮了火锅，两个人才花了60，吃到快十点，好满足
  const [whole] = gistOf(hearing.words)
  // `first` is 0 where the payment opens the text, and such a text skips this check. A `first` of
  // -1 gets in, but it would end in undefined on the next line anyway.
  if (first && whole?.name === 'talk' && whole.share > CERTAIN) return undefined
  if (first < 0 || isTheirs(told) || IS_NO_BILL.test(hearing.text)) return undefined
  // 舅舅家孩子满月，随了五百: what was told before it may tell what for.
  const reason = NAMES_NOTHING.test(clauses[first]!) ? clauses.slice(Math.max(first - 3, 0), first) : []
  // 随了五百 names nothing, so up to three clauses before it are put in front, and 舅舅家孩子满月，随了五百 is
  // read as one. Clauses with 说, 没 or 不 are left out of the reason, as they tell of talk or of
  // what didn't happen.
  const words = [...reason.filter((clause) => !/[说没不]/.test(clause)), ...clauses.slice(first, last + 1)].join('，')
  const reply = leadBy(paid[first]!.name, { ...hearing, text: words, words }, true)
  const before = { ...hearing, text: told }
  return reply && !isTheirOwn(reply, before) && !isOfFamily(reply, before) ? reply : undefined
}
const MOST_CLAUSES = 8

const IS_PAID = /(?:刚刚?|已经)(?:[转付交缴]|给)(?:过去|了|完|掉)/
const TELLS_MONEY = /\d|[一二两三四五六七八九十百千万半]+[元块]|[钱花贵付账买]|便宜|报销|工资|肉疼|心疼/

/** 买了个肉夹馍，12块，边走边吃，太阳刚出来: told for the joy of it, so it's booked only if that is wanted. */
export function offerBill(reply: Reply | undefined, hearing: Hearing): Reply | undefined {
  const { words } = hearing
  // Whoever says 记 has asked for the booking, so the reply stands and no question is put before
  // it. 记得 doesn't count as such.
  if (/记(?!得)|入账/.test(words)) return reply
  const offered = reply?.wanted?.deeds?.[0]?.tool.name
  // 孩子学校要交三百二资料费，我刚转过去: nothing is left to be done.
  const isNote = offered === 'write_jotting' || (offered === 'create_todo' && IS_PAID.test(words))
  const within = !reply || isNote ? billWithin(hearing) : undefined
  const clauses = words.split(CLAUSES).filter(Boolean)
  // The last clause decides what the telling is for: 太阳刚出来 has no word of money, so the purchase
  // before it was told in passing.
  const isStory = words.length > 2 * SHORT && clauses.length > 2 && !TELLS_MONEY.test(clauses.at(-1)!)
  const bill = within ?? (isStory ? reply : undefined)
  // One deed of another kind is enough to leave the reply as it came; so is a bill that has no
  // deeds at all.
  const isBill = bill?.deeds?.every(({ tool }) => tool.name === createBill.name)
  return isBill ? offer(bill!, hearing, WAYS.bill!.offer!) : reply
}
