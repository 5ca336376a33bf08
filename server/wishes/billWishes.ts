/** 奶茶不是 18，是 16 · 把买菜那笔改成五十八块 · 刚才那笔记错了 · 打车那笔删了吧 */
import type { z } from 'zod'
import type { Bill } from '../plugins/finance/bills.ts'
import { inDigits } from '../plugins/finance/readAmounts.ts'
import { categoryOf, REFUNDABLE, takeDay } from '../plugins/finance/toldBill.ts'
import { quoted } from '../steward/wording.ts'
import { createBill, deleteBills, updateBill } from '../tools/moneyTools.ts'
import { findBills, nameOf, NAMES_BILL, withBill } from './findBills.ts'
import { asMeant } from './listenTo.ts'
import { EDGES, POLITE } from './phrases.ts'
import { readWhen } from './readWhen.ts'
import { does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

/**
 * Turns what is said about booked bills into updates, deletions or new income entries. A lead
 * matches the sentence against its pattern, has `findBills` pick the bill and, for corrections,
 * `readChanges` turn the new value into fields; it then replies with deeds, a question or a
 * remark, or gives undefined when the sentence is not its own. The questions `ASK_RIGHT` and
 * `ASK_REFUND` double as keys: wishes at the end of `billWishes` take the answer that follows
 * them, so question and key must stay the same constant.
 */
type Changes = Omit<z.input<typeof updateBill.input>, 'id'>

const ONLY_SUM = /^(\d{1,9}(?:\.\d{1,2})?)\s*(?:元|块)?钱?$/
const CATEGORY = /^(餐饮|交通|购物|娱乐|居住|医疗|教育|通讯|工资|兼职|投资|红包|其他)(?:类|里面?|那?一?[栏类项])?$/
/** As people call them. */
const CALLED: readonly [RegExp, string][] = [
  [/^(?:吃饭|吃喝|伙食|吃的)(?:类|里面?|那?一?[栏类项])?$/, '餐饮'],
  [/^(?:学习|读书)(?:类|里面?|那?一?[栏类项])?$/, '教育'],
  [/^(?:人情|礼金)(?:类|里面?|那?一?[栏类项])?$/, '红包'],
  [/^(?:玩乐?|玩的)(?:类|里面?|那?一?[栏类项])?$/, '娱乐'],
  [/^(?:出行|坐车|车费)(?:类|里面?|那?一?[栏类项])?$/, '交通'],
  [/^看病(?:类|里面?|那?一?[栏类项])?$/, '医疗'],
]

/** 五十八块 · 昨天 · 交通 · 收入 · 买水果 */
function readChanges(said: string, { clock, today }: Hearing, isSure: boolean): Changes | undefined {
  // The readings are tried from the strictest to the loosest: a sum, a count with a sum, a day, a
  // category, a direction of money, and last a new description. An earlier hit hides the later
  // ones, so 交通 is a category here and not a new name.
  const words = said.replace(EDGES, '').replace(/的$/, '')
  const [, sum] = ONLY_SUM.exec(inDigits(words)) ?? []
  // 两杯，50
  const [, last] =
    /^[一两二三四五六\d][杯个份件条瓶斤盒张][，,\s]*(\d{1,6}(?:\.\d{1,2})?)(?:元|块)?$/.exec(inDigits(words)) ?? []
  if (sum || last) return { amount: Number(sum ?? last) }
  const { day, rest } = takeDay(words, clock)
  // "把取快递改到今天" is said of a todo.
  if (day && /^[买拍花付交吃用喝停坐打充加点]?的?$/.test(rest)) return isSure || day < today ? { date: day } : undefined
  const category = CATEGORY.exec(words)?.[1] ?? CALLED.find(([name]) => name.test(words))?.[1]
  if (category) return { category }
  const [flow, comesIn] =
    /^(收入|进账|(?:别人|[他她])?[收进赚](?:到|来)?|(?:别人|[他她])给我)$|^(?:支出|花销|我?[给付花出交发转送](?:出去|给?(?:别人|人家|[他她]))?)$/.exec(
      words,
    ) ?? []
  if (flow) return { type: comesIn ? 'income' : 'expense', category: '其他' }
  const when = readWhen(words, clock)
  // A day, an hour, a digit or a closing 了 shows that the words are no plain name, so they don't
  // become a description.
  if (when.day || when.time || /\d|了$/.test(words)) return undefined
  const kind = categoryOf(words)
  return { description: words, ...(kind && { category: kind }) }
}

const NOT_FOUND = '没有找到这笔账，什么也没有动。说说它的名字或金额，我再找找。'
const ASK_RIGHT = '应该是多少？'
const ALL = /[都全两几些]|所有/

/**
 * Shared by most corrections. `which` finds the bill and `to` is the new value; a new description
 * needs both `mayRename` and some words in `which`. Words that surely name a bill search them all,
 * and a miss is then told; otherwise the scope is narrower and a miss gives undefined, which lets
 * `correct` go on to `rename` or `callJust`.
 */
function change(hearing: Hearing, which: string, to: string, mayRename = false): Reply | undefined {
  const isSure = NAMES_BILL.test(which)
  const changes = readChanges(to, hearing, isSure)
  // "晚饭不是我做的，是我妈做的" and "改成三点" are said of no bill.
  if (!changes || (changes.description && !(mayRename && which))) return undefined
  const isOfBills = changes.amount || (changes.category && !changes.description)
  const found = findBills(hearing, which, isSure ? 'all' : isOfBills ? 'today' : 'spokenOf')
  if (!found.length) return isSure ? says(NOT_FOUND) : undefined
  const update = ({ id }: Bill) => ({ tool: updateBill, input: { id, ...changes } })
  if (ALL.test(which)) return { deeds: found.map(update) }
  // The sentence built here has the form that `TO` matches, such as 把奶茶那笔改成16. Change the two
  // together.
  return withBill(
    found,
    (name) => `把${name}那笔改成${to}`,
    (bill) => ({ deeds: [update(bill)] }),
  )
}

const SO = '(?:吧|哈|哦|啊|呀|啦|哒|就行|就好|才对|吗|好吗)*'
const END = '(?=[，,。!！?？~\\s]|$)'
/** "能把打车那笔删掉吗" is no question. */
const IS_QUESTION = new RegExp(`^(?!${POLITE}(?:把|将|删|去掉|改)).*(?:[?？]|吗)`)

/** 把买菜那笔改成五十八块 */
const TO = new RegExp(
  `^${POLITE}(?:把|将)?([^，,。]{0,30}?)(?:改(?!一?下)(?:成|为|到|回)?|换成|更正[为成]|调成|(?<=[笔账条])[写记]成)([^，,。改]{1,20}?)${SO}${END}`,
)
/** 哎呀打车记错了，是 38 · 打车是 38，我说成 28 了 */
const WRONG =
  /^(?:哎呀?|哦|啊|诶|呃|等下|等等|[，,\s])+|我?[记说写打]成[^，,。]{1,8}了[，,。\s]*|我?(?:[记说写打搞弄算输看]错|[多少][记写打输]|[记写打输][多少]|(?:时间|日期|金额|价钱|类别|分类)?(?:错|不对)|更正|纠正|漏|重新?记)(?:类别|分类|日期|时间|金额|名字)?(?:了|啦)?(?:一?个?(?:[0零]|小数点))?[，,。!！\s]*|改一?下[，,\s]*|才[对是]$/g
const REALLY = '(?:一共|总共|(?:发票|小票|账单|单子)上|实[发付收]|应该|其实|实际上?|而|只|才|就)*'
/** 奶茶不是 18，是 16 */
const NOT_BUT = new RegExp(
  `^([^，,。]{0,20}?)不是([^，,。是]{1,10}?)[，,。\\s]*${REALLY}是([^，,。是]{1,10}?)${SO}${END}`,
)
/** 奶茶是 16，不是 18 */
const BUT_NOT = new RegExp(
  `^([^，,。]{0,20}?)是([^，,。是]{1,10}?)[，,。\\s]*(?:而)?不是([^，,。是]{1,10}?)${SO}${END}`,
)
/** 不对，奶茶是 16 */
const IS = new RegExp(
  `^([^，,。\\d]{0,20}?)(${REALLY})(?:是|花了|付了)?([\\d一二两三四五六七八九十百千万][^，,。是]{0,8}?)${SO}${END}`,
)

/** 这笔是昨天的 */
const KIND = new RegExp(
  `^([^，,。]{0,10}(?:[笔账钱费]|[那这]个?\\d+(?:元|块)?))${REALLY}(?:是|算[在到]?|[记归放][在到])([^，,。是]{1,8}?)${SO}${END}`,
)

/** 刚才少记了 5 块 · 里面有 30 是帮同事带的: by how much it is wrong */
const BY = new RegExp(
  `([多少])[记写算打](?:了|的)?(\\d+(?:\\.\\d+)?)(?:元|块)?钱?${SO}$|(?:其中|里面|里头)[^\\d，,]{0,4}(\\d+(?:\\.\\d+)?)(?:元|块)?钱?(?:是|不)?(?:[帮替给]|别人|同事|朋友|[他她]|不算|不是我)`,
)

/**
 * Corrects by a difference instead of a new sum. With 少 the number is added, so 20 with 5 too
 * little becomes 25; with 多, or for a part that was other people's, it is subtracted, so 100 with
 * 30 for a colleague becomes 70. The words before the match name the bill. Rounding to cents
 * removes floating-point remainders, and a result of zero or less changes nothing.
 */
function changeBy(hearing: Hearing): Reply | undefined {
  const text = inDigits(hearing.text)
  const [all = '', way, told, ofOthers] = BY.exec(text) ?? []
  const [bill] = all ? findBills(hearing, text.slice(0, text.indexOf(all)).replace(WRONG, ''), 'spokenOf') : []
  if (!bill) return undefined
  const amount = Math.round((bill.amount + (way === '少' ? 1 : -1) * Number(told ?? ofOthers)) * 100) / 100
  return amount > 0 ? does(updateBill, { id: bill.id, amount }) : undefined
}

/** 药 88 · 医保报了 60，我只出了 28: both make up what stands there. */
function ownShare(hearing: Hearing): Reply | undefined {
  // Exactly two numbers must add up to the booked sum: 60 and 28 make 88, so the second, 28,
  // becomes the amount. The tolerance of 0.01 absorbs floating-point error.
  const sums = (inDigits(hearing.text).match(/\d+(?:\.\d+)?/g) ?? []).map(Number)
  const [bill] = findBills(hearing, '', 'spokenOf')
  const [first = 0, own = 0] = sums
  return bill && sums.length === 2 && Math.abs(first + own - bill.amount) < 0.01
    ? does(updateBill, { id: bill.id, amount: own })
    : undefined
}

/** 打车那笔记成吃饭了: mostly a complaint. */
const KEPT_AS =
  /^(?:把|怎么|[，,])*([^，,。]{0,12}?)(?:怎么|给|又|被|你|我)*[记写放归算][成到]([^，,。]{1,8}?)去?了(?:，我[^，,。]{1,8})?[呢啊呀]?[。!！?？]*$/

function keptAs(hearing: Hearing, [, which = '', kind = '']: readonly string[]): Reply | undefined {
  const changes = readChanges(kind, hearing, true)
  const [bill] = findBills(hearing, which, NAMES_BILL.test(which) ? 'all' : 'today')
  if (!bill || !changes || changes.description) return undefined
  const { id, type, category } = bill
  // The direction named is the one complained about, so a bill that has it is turned to the other.
  if (changes.type === type) return does(updateBill, { id, type: type === 'income' ? 'expense' : 'income' })
  if (!changes.category || changes.type) return undefined
  const own = categoryOf(nameOf(bill))
  // If the bill does stand in the named category, its own name may suggest a better one, and it
  // moves there; without such a hint the category is asked for. If it stands elsewhere, the
  // sentence may have been a request after all, so the move is offered and not made.
  if (category === changes.category && own && own !== category) return does(updateBill, { id, category: own })
  return category === changes.category
    ? says(`${quoted(nameOf(bill))}记在${category}里。想换到哪一类？比如${KNOWN}。`)
    : {
        question: `${quoted(nameOf(bill))}现在记在${category}里，要改成${changes.category}吗？`,
        choices: [`把${nameOf(bill)}那笔改成${changes.category}`, '不用了'],
      }
}

/** 说错了，是晚饭 · 应该算学习的: of the one just booked */
const ONLY_IS = new RegExp(
  `^(?:这[笔个]?|那[笔个]?|它)?(?:应该|其实|实际上?)*(?:是|算|归|放)([^，,。\\d是]{1,8}?)${SO}[。!！]*$`,
)

/**
 * 是晚饭 alone could be said of anything. It counts as a correction only if `correct` has already cut
 * words like 说错了 from the sentence, or if it holds 应该, 其实 or the like, or ends on a day such as
 * 昨天.
 */
function callJust(hearing: Hearing, words: string): Reply | undefined {
  const [, kind = ''] = ONLY_IS.exec(words) ?? []
  const changes =
    kind && (words !== hearing.text || /应该|其实|实际|(?:昨|前)[天晚].?的?$/.test(words))
      ? readChanges(kind, hearing, true)
      : undefined
  const [bill] = changes ? findBills(hearing, '', 'spokenOf') : []
  return bill && does(updateBill, { id: bill.id, ...changes })
}

/** 晚饭记到请客里 */
const INTO = new RegExp(
  `^([^，,。]{0,12}?)(?:改|归|放|记|算)(?:到|在|进)([^，,。]{1,6}?)(?:里面?|类|那一?[栏类项]|(?<=餐饮|交通|购物|娱乐|居住|医疗|教育|通讯|红包))${SO}${END}`,
)
/**
 * Offered to the user as answers, so `CATEGORY` must know each of these names, or a choice built
 * from one could not be read back as a category.
 */
const KNOWN = '餐饮、交通、购物、娱乐、居住、医疗、教育、通讯、红包'

/**
 * 晚饭记到请客里 gives 晚饭 as the bill and 请客 as the category. If `readChanges` finds no pure category in
 * it, the known ones are listed, but only when a bill matches; otherwise the sentence is left
 * alone.
 */
function sort(hearing: Hearing): Reply | undefined {
  const [, which = '', kind = ''] = INTO.exec(hearing.text) ?? []
  if (!kind) return undefined
  const changes = readChanges(kind, hearing, true)
  if (changes?.category && !changes.description) return change(hearing, which, kind)
  return findBills(hearing, which, NAMES_BILL.test(which) ? 'all' : 'today').length
    ? says(`分类里没有${quoted(kind)}。可以放进${KNOWN}，或者其他。`)
    : undefined
}

/** 给手机换屏 · 不是手机，是平板 */
function rename(hearing: Hearing, wrong: string, right: string): Reply | undefined {
  // Only the wrong word is swapped, at its first occurrence: 给手机换屏 becomes 给平板换屏.
  const bill = findBills(hearing, '', 'spokenOf').find(({ description }) => description?.includes(wrong))
  return bill && does(updateBill, { id: bill.id, description: bill.description!.replace(wrong, right) })
}

/**
 * Words like 记错了 are cut first, so that the patterns meet the bare statement. They are then tried
 * from the most explicit, 把…改成…, down to the vaguest in `callJust`. Questions are turned away
 * before that, except for requests such as 能把…删掉吗.
 */
function correct(hearing: Hearing): Reply | undefined {
  const { text } = hearing
  if (IS_QUESTION.test(text)) return undefined
  const words = text.replace(WRONG, '').replace(EDGES, '')
  const [, which, to] = TO.exec(words) ?? []
  if (to) return change(hearing, which!, to, true)
  const [, what, wrong, right] = NOT_BUT.exec(words) ?? []
  // The wrong value helps to find the bill: 奶茶不是18，是16 searches for 奶茶 18 and sets 16. For
  // 不是手机，是平板 the new value is a description, which `change` refuses here, so `rename` takes over.
  if (right) return change(hearing, `${what} ${wrong}`, right) ?? rename(hearing, wrong!, right)
  const [, name, isSo, isNot] = BUT_NOT.exec(words) ?? []
  // 这是收的不是给的
  if (isNot) return change(hearing, `${name} ${isNot}`, isSo!) ?? callJust(hearing, `其实是${isSo}`)
  const [, about = '', really, sum] = IS.exec(words) ?? []
  // A name with a sum is also how a new expense is told. It changes a bill only if a word of
  // correction was cut or a word like 应该 or 其实 is there, or, below, if it names exactly a bill
  // just spoken of.
  if (sum && (words !== text || /应该|其实|实|上/.test(really!))) return change(hearing, about, sum)
  // 理发是 50 啦, right after 理发 40
  if (sum && about && findBills(hearing, '', 'spokenOf').some((bill) => nameOf(bill) === about))
    return change(hearing, about, sum)
  const [, bill = '', kind = ''] = KIND.exec(words) ?? []
  return (kind ? change(hearing, bill, kind) : undefined) ?? callJust(hearing, words)
}

/** 刚才那笔记错了 */
function askRight(hearing: Hearing): Reply | undefined {
  const [, which = ''] =
    /^(.{0,20}?)(?:[记写打搞弄算输]错|不对|有误|改一下)(?:了|啦|吧)?[。!！]*$/.exec(hearing.text) ?? []
  return withBill(
    findBills(hearing, which, NAMES_BILL.test(which) ? 'all' : 'spokenOf'),
    (name) => `${name}那笔记错了`,
    (bill) => says(`${quoted(nameOf(bill))}记的是 ${bill.amount} 元。${ASK_RIGHT}`),
  )
}

const DELETE = '(?:删除?|去掉|撤销|撤回|划掉|取消|清掉)(?:掉|了)?'
/**
 * 打车那笔删了吧 fits the first form, with the bill before the verb, and 删掉打车那笔 the second. The first
 * capture is the words for the bill in all three forms; `remove` relies on that.
 */
const DELETIONS: readonly RegExp[] = [
  new RegExp(`^${POLITE}([^]{0,40}?)${POLITE}${DELETE}(?:一下)?${SO}${END}`),
  new RegExp(`^${POLITE}${DELETE}(?:一下)?([^，,。]{1,30}?)${SO}${END}`),
  new RegExp(
    `^([^，,。]{0,20}?)(?:不要了|不算了?|作废|[别不]用?记了|多记了一?[笔次遍]?|记重了?|重复了|记了两[遍次]|不是我[花付买出交]的)${SO}${END}`,
  ),
]

const IS_MONEY = /[\d一二三四五六七八九十百千万][元块]/

function remove(hearing: Hearing): Reply | undefined {
  const text = hearing.text.replace(/^我?(?:[记说写打搞弄]错|不对)了?[，,\s]+(?=.)/, '')
  if (IS_QUESTION.test(text) || text.includes('被')) return undefined
  // 这钱是我妈出的，别记了
  const [, last] = /^.*[，,](?:就|那)?((?:别|不用?)记了?|不算了|删了?)[吧啊。！!]*$/.exec(text) ?? []
  // An empty `which` and an undefined one differ. 这钱是我妈出的，别记了 fits none of the forms, but its last
  // clause does ask for removal, so `which` becomes empty and the search goes on without a name;
  // undefined means that nothing was to be removed.
  const [all = '', which = last && ''] = DELETIONS.map((form) => form.exec(text)).find(Boolean) ?? []
  if (which === undefined) return undefined
  const isSure = NAMES_BILL.test(which) || IS_MONEY.test(which)
  const found = findBills(hearing, which, isSure ? 'all' : 'today')
  if (!found.length) return isSure ? says(NOT_FOUND) : undefined
  if (ALL.test(all)) return does(deleteBills, { ids: found.map(({ id }) => id) })
  return withBill(
    found,
    (name) => `把${name}那笔删了`,
    ({ id }) => does(deleteBills, { ids: [id] }),
  )
}

/** 房租我还没交呢: it has been booked too early. */
const NOT_YET = /(?:^|[，,])([^，,。]{0,12}?)我?(?:还|都|根本|压根)+没有?(?:交|付|买|花|缴|给钱)/

function takeBack(hearing: Hearing): Reply | undefined {
  const [, which] = NOT_YET.exec(hearing.text) ?? []
  if (which === undefined || IS_QUESTION.test(hearing.text)) return undefined
  return withBill(
    findBills(hearing, which, 'today'),
    (name) => `把${name}那笔删了`,
    ({ id }) => does(deleteBills, { ids: [id] }),
  )
}

/** 那双鞋退了，钱退回来了: what was paid for it comes in again. */
const REFUND =
  /^([^，,。\d]{0,20}?)(?:也|都|已经)*退(?:货|掉|回去)?了[，,]*(?:(?:钱|退?款)|\d[\d.]*(?:元|块)?)(?:也|都|已经)*(?:退|回来|到账|到)+了[。!！]*$/

const ASK_REFUND = '退回来多少？'
/**
 * The expense stays as it is and the refund is booked beside it as income. `sendBack`, which hears
 * only that the thing was returned, deletes the expense instead.
 */
const bookRefund = (name: string, amount: number) =>
  does(createBill, { type: 'income', amount, category: '其他', description: `${name}退款` })

const refund = (hearing: Hearing, [, which = '']: readonly string[]): Reply | undefined =>
  withBill(
    findBills(hearing, which, 'all').filter(({ type }) => type === 'expense'),
    (name) => `${name}退了，钱退回来了`,
    (bill) => bookRefund(nameOf(bill), bill.amount),
  ) ?? says(ASK_REFUND)

/** 手机壳那个退了 */
const SENT_BACK =
  /^([^，,。\d]{1,12}?)(?:那[个件条双本台支笔]|我|都|也|已经|给|又|[，,\s])*退(?:货|掉|回去|款)?了[。!！]*$/

const sendBack = (hearing: Hearing, [, which = '']: readonly string[]): Reply | undefined =>
  withBill(
    findBills(hearing, which, 'all').filter(({ type }) => type === 'expense'),
    (name) => `${name}退了`,
    ({ id }) => does(deleteBills, { ids: [id] }),
  )

/** 券减完才付的470: what was really paid for the one just booked */
const IN_THE_END =
  /(?:其实|实际|最后|减完|券后|折后|优惠完|抹[零了])[^，,\d]{0,6}(?:付|花|给|是)[了的是]*(\d+(?:\.\d{1,2})?)(?:元|块)?钱?[。!！]*$/

function paidInTheEnd(hearing: Hearing): Reply | undefined {
  const [, sum] = IN_THE_END.exec(inDigits(hearing.text)) ?? []
  const [bill] = sum ? findBills(hearing, '', 'spokenOf') : []
  return bill && does(updateBill, { id: bill.id, amount: Number(sum) })
}

/** 打印费报下来了 */
const PAID_BACK = /^([^，,。\d]{1,12}?)(?:也|都|已经|给)*(?:报销?)(?:下来|到账|好|完|回来|给我)*了[。!！]*$/

/**
 * Here too the expense stays, and an income of the same amount is set against it.
 */
function payBack(hearing: Hearing, [, which = '']: readonly string[]): Reply | undefined {
  const [bill] = findBills(hearing, which, 'all').filter(({ type }) => type === 'expense')
  if (!bill || !which) return undefined
  return does(createBill, {
    type: 'income',
    amount: bill.amount,
    category: '其他',
    description: `${nameOf(bill).replace(REFUNDABLE, '')}报销`,
  })
}

/**
 * Some `heard` patterns are mere sieves, down to a single 是, and the lead does the real matching.
 * Where the lead takes a second parameter, it receives the groups of its `heard` pattern, so the
 * first group there must remain the words for the bill. The specific forms stand ahead of the
 * broad one for `correct`, whose pattern many of the same sentences fit.
 */
export const billWishes: readonly Wish[] = [
  { heard: /[付花给是]/, lead: paidInTheEnd },
  { heard: /没有?[交付买花缴给]/, lead: takeBack },
  { heard: REFUND, lead: refund },
  { heard: SENT_BACK, lead: sendBack },
  { heard: PAID_BACK, lead: payBack },
  { heard: BY, lead: changeBy },
  { heard: /报销?了\s*\d.*(?:只|就|自己|实际)[^，,]{0,4}[出付掏花]/, lead: ownShare },
  { heard: KEPT_AS, lead: keptAs },
  { heard: INTO, lead: sort },
  {
    heard: /改|换|更正|纠正|重新?记|漏|才对|[记写打输][多少]|[多少][记写打输]|[调写记]成|是|算|[记归放][在到]|错|不对/,
    lead: correct,
  },
  { heard: /[笔账].*(?:错|不对|有误|改一下)/, lead: askRight },
  { heard: NAMES_BILL, lead: remove },
  { heard: /[元块].*(?:删|去掉|撤)/, lead: remove },
  {
    after: ASK_REFUND,
    // The answer holds only the sum, so the name is read again from the sentence before it:
    // 那双鞋退了，钱退回来了 followed by 300 books an income of 300 as 那双鞋退款. An answer without a sum books
    // nothing.
    lead(hearing) {
      const [, name = ''] = REFUND.exec(asMeant(hearing.earlier[0] ?? '')) ?? []
      const { amount } = readChanges(hearing.text, hearing, true) ?? {}
      return amount ? bookRefund(name, amount) : undefined
    },
  },
  { after: ASK_RIGHT, lead: (hearing) => change(hearing, '', hearing.text) },
]

/** Without a word for a bill it may be a todo as well, which is looked for first. */
export const vagueBillWishes: readonly Wish[] = [
  { heard: /删|去掉|撤|^(?:取消|不要)(?!了)|重|多记|两[遍次]|不是我|作废|别记|不用?记/, lead: remove },
  { heard: /^(?:我|刚才|刚刚)*记错(?:了|啦)?[。!！]*$/, lead: askRight },
]
