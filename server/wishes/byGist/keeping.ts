/** Money, notes, the diary, and what was told before. */
import { asksSomething } from '../../assistant/answerTo.ts'
import { findAnswer } from '../../memory/findKept.ts'
import { billsOf } from '../../plugins/finance/bills.ts'
import { inDigits, numbersInDigits } from '../../plugins/finance/readAmounts.ts'
import { isOfOthers, NOT_PAID } from '../../plugins/finance/toldOtherwise.ts'
import { addToDiary } from '../../tools/diaryTools.ts'
import { remember } from '../../tools/memoryTools.ts'
import { deleteBills, updateBill } from '../../tools/moneyTools.ts'
import { recall } from '../../tools/recallTools.ts'
import { keepTold, LASTS } from '../keepWishes.ts'
import { likeliest } from '../likeliest.ts'
import { book, withoutAsking } from '../moneyWishes.ts'
import { EDGES } from '../phrases.ts'
import { does, says, type Hearing, type Reply } from '../Wish.ts'
import { namedPlace } from './namedPlace.ts'
import { clausesOf } from './readPlan.ts'
import { CLAUSES } from './shares.ts'

/**
 * Turns words about money, the diary and lasting facts into deeds or a spoken answer. `bookBill`
 * sorts out what is unpaid or other people's money before it books anything, and `putBillRight`
 * changes, deletes or asks about a bill already there, or books one that was left out. `keepDay`
 * strips the request from the words and keeps the rest as the diary entry, while `tellAgain`
 * chooses between remembering and recalling. They hold no state of their own, and undefined means
 * that the words are not theirs to answer.
 */
export const IS_MONEY = /[\d一二三四五六七八九十百千万半]\s*(?:元|块|毛|刀|蚊)|[花付赚挣]了|[冲充买给交]了?\s*\d/

/** 收了三个学生的课时费，每人150, but not 早上称的139.4 */
const ENDS_IN_SUM = /^(?=.*[收卖付给发赚挣进交转]).*(?<![\d:：.])\d{2,}(?:\.\d+)?(?=$|[，,。！!]|的)/

/** 李老板拿了二十公斤春茶 七千二 钱到了: who says so little with a sum in it means money. */
const SHORT = 20
/**
 * The lookahead turns away weights, marks, blood pressure and the like. Then 13 or 9.5 will do,
 * but not a lone 3, the 30 of 14:30, or a run of more than six digits.
 */
const HAS_SUM =
  /^(?!.*(?:称|考|[得满]分|比|体重|血[压糖]|体温|步|能不能|斤$|请我|给我买)).*(?:^|[^\d:：.])(?:\d{2,6}(?:\.\d{1,2})?|\d\.\d{1,2})(?=$|[，,。！!\s])/

/** 隔壁今天卖了九百 · 婆婆寄了一箱土鸡蛋，光运费就花了 38 */
export function isTheirs(words: string): boolean {
  // 给我 speaks for the user's own money, 给我妈 doesn't.
  const isMine = /[给还转]了?我(?!们?家?[妈爸])|我(?:[也就]?[买付给花]|们)/.test(words)
  const isOthers = isOfOthers(words) || /^隔壁[^，,]*(?:收|卖|打折|关门)/.test(words)
  // 食堂涨价了，鸡腿五块变六块五
  if (/^[^，,。]*(?:[涨降]价|[涨降]到)|[块元毛]变/.test(words) && !/[买花付用]了/.test(words)) return true
  // 当年跟师傅学徒，一个月 15 块
  if (/^有[个位]|当年|从前|小时候|年轻/.test(words)) return !isMine
  // 闺蜜请我吃火锅，两个人才130
  if (/^[^，,]*(?:请我|给我买)/.test(words) && !/我[付出给]/.test(words)) return true
  // All three must hold: the opening alone proves little, as a friend may have paid the user.
  return (
    /^(?:隔壁|邻居|同事|朋友|闺蜜|亲戚|人家|[他她])|光[^，,]{1,6}就(?:花|\d)|^[^，,我]{0,4}寄来/.test(words) &&
    isOthers &&
    !isMine
  )
}

/**
 * The lookbehind lets 付没付 pass, which asks whether it was paid. Prices quoted or agreed on count
 * as unpaid too.
 */
const NOT_PAID_YET =
  /(?<![给交付])没(?:把钱)?(?:[给付结还]|打款|到[账手])|欠|赊|[还就]差我|报的?价|谈的?价|[进售要单]价/
const IS_PAID = /(?:[收付交转][了到]|[给结]了).*\d/

/** chapter 3 is no sum. */
export function bookBill(hearing: Hearing, isSure: boolean): Reply | undefined {
  // Unpaid sums are looked at before `isTheirs`, so that a debt is remembered whoever it concerns.
  // Both come before `isSure`, which therefore can't force such a sum into the books.
  const { words } = withoutAsking(hearing.text)
  // 数学卷子发下来了，92
  if (/卷子|考了|分数|成绩/.test(words) && !/[元块钱]/.test(words)) return undefined
  // 阿梅拿了两箱橙子没给钱，85块 · 上午跟供应商谈的价，A款二十八
  if (NOT_PAID_YET.test(words)) {
    // 收了客户定金1000，尾款4000还没给: a part is paid.
    const paid = clausesOf(words).filter((each) => !NOT_PAID_YET.test(each) && IS_PAID.test(inDigits(each)))
    // Of 收了客户定金1000，尾款4000还没给 only the first clause is left to book. All the words are then
    // remembered too, so the 4000 isn't lost. If nothing can be booked, they go to `keepTold`.
    const bill = paid.length ? book(hearing, paid.join('，'), true) : undefined
    return bill?.deeds ? { deeds: [...bill.deeds, ...does(remember, { content: words }).deeds!] } : keepTold(hearing)
  }
  if (isTheirs(words)) return undefined
  const plain = numbersInDigits(inDigits(words))
  const isSum =
    ENDS_IN_SUM.test(plain) ||
    (words.length <= SHORT && HAS_SUM.test(plain) && !NOT_PAID.test(plain) && !/要[还交]/.test(plain))
  // 孕妇枕到了，169元，记在宝宝的开销里
  const type = /[记算放写入][^，,。]{0,8}(?:开销|支出|花销)/.test(hearing.text) ? '支出' : ''
  // 支出 is put in front so that the words read as spending, even where no verb says so.
  return isSure || IS_MONEY.test(words) || isSum ? book(hearing, type + words, true) : undefined
}

/** 我儿子不是 18，是 16 is said of none. */
const OF_BILL = /[账笔元块毛钱]|[记写打算输]|刚|错|不对|删|退|重复|多了|少了/
/**
 * Cuts the clause that holds the wrong figure. From 刚才那笔不是18，是16 it leaves ，是16.
 */
const WRONG = /[^，,。]*(?:不是|错|多[记写]|少[记写])[^，,。]*/g

/**
 * A bill found by its description or category comes first. Failing that, the last one in the list
 * is taken, and only if the words speak of a bill at all.
 */
export function putBillRight(hearing: Hearing): Reply | undefined {
  const { world, userId, text } = hearing
  const bills = billsOf(world).all(userId).reverse()
  const named = likeliest(bills, ({ description, category }) => description || category, text)?.one
  const bill = named ?? (OF_BILL.test(text) ? bills[0] : undefined)
  // 把早上那杯咖啡也记了，19.9
  if (!bill || (!named && /也[^，,]{0,2}记|补记|漏记/.test(text))) {
    // A word such as 错 or 删 means an old bill, so nothing new is booked then.
    const isNew = /记/.test(text) && !/[错改删多少不]/.test(text)
    return isNew
      ? book(
          hearing,
          text.replace(/^(?:帮我|把|那)+|那[杯顿笔个份次]|(?:也|都|给)*记(?:了|上|一?下)*(?=$|[，,])/g, ''),
          true,
        )
      : undefined
  }
  const sums = (words: string) => (inDigits(words).match(/\d+(?:\.\d+)?/g) ?? []).map(Number)
  // Figures outside the wrong clause come first, then all of them, and the bill's own amount is
  // passed over. 不是18是16 is cut to nothing, yet gives 16 for a bill of 18.
  const amount = [...sums(text.replace(WRONG, '')), ...sums(text)].find((sum) => sum !== bill.amount)
  if (amount) return does(updateBill, { id: bill.id, amount })
  // Reached only without a new amount. In 删掉18那笔 the 18 merely names a bill of 18, so it is
  // deleted.
  return /删|去掉|撤|不算|别[算记]|取消|不要|退|没[买给付交]|重/.test(text)
    ? does(deleteBills, { ids: [bill.id] })
    : says(
        `「${bill.description || bill.category}」记的是${bill.type === 'income' ? '收入' : '支出'} ${bill.amount} 元。应该是多少？`,
      )
}

/**
 * The first half takes a request at the start, the second one further on: 今天去公园了，写进日记吧 leaves
 * 今天去公园了.
 */
const INTO_DIARY =
  /^(?:我|想|要|请|把|帮我?|给我?|今天|的?事儿?|就|这[个些段]?|必须|还是|得|来|[，,\s])*(?:[写记加放进补]|日记|diary)*(?:几句|一[句笔段篇]|点|到|进|在|入|个)*(?:今天的?)?(?:日记|diary)(?:里面?|本|中|上)?(?:就|再)?(?:[写记加补](?:一[句笔]|上|下|几句|点)*)?(?:吧|呗|啦|哈)*[：:，,\s]*|[，,。\s]*(?:我|还是|想|要|就|把|它|这[个些段]?|事儿?|帮我?|给我?|必须|得|都)*[写记加放进补存]+(?:[到进在入]|成?一?[篇段])?(?:今天的?)?(?:日记|diary)(?:里面?|本|中|上)?[^，,。]{0,3}(?=$|[，,。！!])/gi

/** 看看今天的日记 · 我昨天写了啥 */
const WANTS_TO_READ =
  /[哪谁][^，,]{0,8}[?？]?$|[找查翻]一?[下找查翻看出]|^[^，,。]{0,6}(?:看|打开|[念读]).{0,12}日记[^，,。]{0,4}$|[写记][了过的]?(?:些|点)?(?:什么|啥)|[给让]我[看听念]|有没有[写记]|[写记]了?(?:日记)?了?(?:没有?|吗|么)[?？]*$/

export function keepDay({ text }: Hearing): Reply | undefined {
  const content = text
    .replace(INTO_DIARY, '')
    .replace(/(?<=[。！!？?])[，,]/g, '')
    .replace(EDGES, '')
  // 今天日记里都有什么
  const isQuestion = !/[，,。！!]/.test(content) && asksSomething(content)
  // 这事儿写日记里吧，以后翻出来看看
  const isToRead = WANTS_TO_READ.test(text) && !namedPlace(text.split(CLAUSES))
  // A single character left over is no entry, so a bare 写日记 gives undefined.
  return content.length > 1 && !isQuestion && !isToRead ? does(addToDiary, { content }) : undefined
}

/** 我儿子青霉素过敏。哪天我问起来，你得能告诉我: it is told now, and asked for later. */
function factIn({ world, userId, words }: Hearing): string | undefined {
  // 哪天 and 哪次 are taken out first, or 哪天我问起来 would pass for a question.
  if (/[?？]|什么|[啥哪谁几]|多少|来着/.test(words.replace(/哪[天次]/, ''))) return undefined
  const fact = clausesOf(words).find((each) => LASTS.test(each))
  // Where memory already holds an answer, the words are taken as asking for it.
  return fact && !findAnswer(world, userId, words).found.length ? fact : undefined
}

/** As it was typed: so it is known again in the chat. */
export function tellAgain(hearing: Hearing): Reply {
  const fact = factIn(hearing)
  return fact ? does(remember, { content: fact }) : does(recall, { question: hearing.words.slice(0, 100) })
}
