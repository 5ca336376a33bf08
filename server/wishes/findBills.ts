/** Which of the user's bills a sentence is about: 买菜那笔 · 刚才那两笔 · 今天的账 */
import { billsOf, type Bill } from '../plugins/finance/bills.ts'
import { inDigits } from '../plugins/finance/readAmounts.ts'
import { categoryOf, takeDay } from '../plugins/finance/toldBill.ts'
import { quoted } from '../steward/wording.ts'
import { EDGES } from './phrases.ts'
import { readNumber } from './readWhen.ts'
import { asks, type Hearing, type Reply } from './Wish.ts'

/** Nothing else is called so. */
export const NAMES_BILL = /(?<![铅毛钢画随文])笔(?![记试])|账(?![号户])|支出|花销/
const POINTING =
  /刚[才刚]|(?:最后|[这那上])?[一两二三几]?[笔条个]|[这那](?:一)?[双件本台张瓶袋箱份杯顿节门]|[这那]些?|账单?|支出|收入|花销|记录|[记花]的|金额|价[钱格]|分类|类别|备注|名[字称]|日期|它们?|全部|所有|一共|总共|[我的是把都全钱]|[元块]/g
const SUM = /\d+(?:\.\d{1,2})?/g
/** "那两笔" are the last two. */
const countIn = (words: string) => ({ 两: 2, 二: 2, 三: 3 })[/[两二三](?=[笔条])/.exec(words)?.[0] ?? ''] ?? 1

/** How far back a name may lead: to any bill only where one must be meant. */
type Reach = 'all' | 'today' | 'spokenOf'

/** The latest first. Without a name it is the one that 小汐 has just spoken of. */
export function findBills({ world, userId, clock, today, question }: Hearing, words: string, reach: Reach): Bill[] {
  const isSure = reach === 'all'
  // A todo may have the same name.
  const isSpokenOf = ({ id, description }: Bill) =>
    question.includes(id) || (!!description && question.includes('元') && question.includes(quoted(description)))
  const { day, rest } = takeDay(inDigits(words), clock)
  const among = billsOf(world)
    .all(userId)
    .reverse()
    .filter((bill) => isSure || isSpokenOf(bill) || (reach === 'today' && clock.day(bill.createdAt) === today))
    .filter(({ date }) => !day || date === day)
  const spokenOf = among.filter(isSpokenOf)
  const sums = (rest.match(SUM) ?? []).map(Number)
  const wanted = rest.replace(SUM, '').replace(POINTING, '').replace(EDGES, '')
  const hasSum = ({ amount }: Bill) => sums.includes(amount)
  // 第一笔, of today
  const [, place] = /第([一二三四五六\d])[笔条个]/.exec(words) ?? []
  if (place)
    return among
      .filter(({ date }) => date === today)
      .slice(-readNumber(place))
      .slice(0, 1)
  if (!wanted && !sums.length) {
    const count = countIn(words)
    return day && isSure ? among : spokenOf.length >= count || !isSure ? spokenOf : among.slice(0, count)
  }
  const thing = wanted.replace(/^[买吃喝打坐交付充去]/, '')
  const ways: ((bill: Bill) => boolean)[] = [
    ({ description }) => description === wanted,
    ({ description }) => !!wanted && !!description && (description.includes(wanted) || wanted.includes(description)),
    ({ description = '' }) => !!thing && description.includes(thing),
    (bill) => hasSum(bill) && !!wanted && bill.category === categoryOf(wanted),
    // "我儿子不是 18，是 16" is said of no bill.
    (bill) => (isSure || !wanted) && hasSum(bill),
    ({ category }) => isSure && !!wanted && category === categoryOf(wanted),
  ]
  const found = ways.map((isMeant) => among.filter(isMeant)).find(({ length }) => length) ?? []
  const near = [found.filter(hasSum), found.filter(isSpokenOf)].find(({ length }) => length)
  return near ?? found.filter(({ date }) => date === found[0]!.date)
}

export const nameOf = ({ description, category }: Bill): string => description || category

/** Does it with the one that is meant, or asks which; `sentence` names it in full. */
export function withBill(
  found: readonly Bill[],
  sentence: (name: string) => string,
  act: (bill: Bill) => Reply | undefined,
): Reply | undefined {
  const [bill] = found
  const names = [...new Set(found.map(nameOf))]
  if (!bill || names.length === 1) return bill && act(bill)
  return asks('是哪一笔？', names.map(sentence))
}
