/** Money, notes, the diary, and what was told before. */
import { asksSomething } from '../../assistant/answerTo.ts'
import { billsOf } from '../../plugins/finance/bills.ts'
import { inDigits } from '../../plugins/finance/readAmounts.ts'
import { isOfOthers } from '../../plugins/finance/toldOtherwise.ts'
import { addToDiary, writeJotting } from '../../tools/diaryTools.ts'
import { remember } from '../../tools/memoryTools.ts'
import { deleteBills, updateBill } from '../../tools/moneyTools.ts'
import { recall } from '../../tools/recallTools.ts'
import { LASTS, readKeeping } from '../keepWishes.ts'
import { likeliest } from '../likeliest.ts'
import { book, withoutAsking } from '../moneyWishes.ts'
import { EDGES } from '../phrases.ts'
import { does, says, type Hearing, type Reply } from '../Wish.ts'

export const IS_MONEY = /[\d一二三四五六七八九十百千万半]\s*(?:元|块|毛|刀|蚊)|[花付赚挣]了|[冲充买给交]了?\s*\d/

/** chapter 3 is no sum. */
export function bookBill(hearing: Hearing, isSure: boolean): Reply | undefined {
  const { words } = withoutAsking(hearing.text)
  // 阿梅拿了两箱橙子没给钱，85块
  if (/没[给付结还]|欠|赊|[还就]差我/.test(words)) return keep(hearing)
  // 隔壁今天卖了九百
  if (/^(?:隔壁|邻居|同事|人家|[他她])/.test(words) && isOfOthers(words) && !/我/.test(words)) return undefined
  return isSure || IS_MONEY.test(words) ? book(hearing, words, true) : undefined
}

/** 租客转来 2300 */
export function bookIncome(hearing: Hearing, isSure: boolean): Reply | undefined {
  const reply = bookBill(hearing, isSure)
  const [first, ...others] = reply?.deeds ?? []
  if (!first || !('amount' in (first.input as object))) return reply
  // 今天卖了六百二，进货去掉三百七十五
  return { ...reply, deeds: [{ ...first, input: { ...(first.input as object), type: 'income' } }, ...others] }
}

/** 我儿子不是 18，是 16 is said of none. */
const OF_BILL = /[账笔元块毛钱]|[记写打算输]|刚|错|不对|删|退|重复|多了|少了/
const WRONG = /[^，,。]*(?:不是|错|多[记写]|少[记写])[^，,。]*/g

export function putBillRight({ world, userId, text }: Hearing): Reply | undefined {
  const bills = billsOf(world).all(userId).reverse()
  const named = likeliest(bills, ({ description, category }) => description || category, text)?.one
  const bill = named ?? (OF_BILL.test(text) ? bills[0] : undefined)
  if (!bill) return undefined
  const sums = (words: string) => (inDigits(words).match(/\d+(?:\.\d+)?/g) ?? []).map(Number)
  const amount = [...sums(text.replace(WRONG, '')), ...sums(text)].find((sum) => sum !== bill.amount)
  if (amount) return does(updateBill, { id: bill.id, amount })
  return /删|去掉|撤|不算|取消|不要|退|没买|重/.test(text)
    ? does(deleteBills, { ids: [bill.id] })
    : says(`「${bill.description || bill.category}」记的是 ${bill.amount} 元。应该是多少？`)
}

/** 先存你这儿 · 我怕忘 */
const ASKS_TO_KEEP =
  /^(?:你|您|请|麻烦|劳驾|帮我?|替我?|给我?|先|就|能|可以|能不能|这个?|也|都|要|一定|千万|找个地方|这句话|[，,\s])*(?:(?:记|存|放|留|写|收)(?=$|[着在到你您侬这那一下起进上个好住牢吧呗哦])|save|mark|note|备注|保存|备忘)[^，,。]{0,9}$|^(?:我|省得|免得)?(?:老?怕|肯定|又|转头|总|已经|回头)*(?:忘|弄混|记不住)[^，,。]{0,6}$|^(?:别|不要|可别|千万)[^，,。]{0,3}忘[^，,。]{0,3}$|^(?:谢谢|btw|对了)[^，,。]{0,3}$/i

/** 这个记牢咯 · 你心里有个数 · 我是护士，平时倒班 */
const FOR_GOOD =
  /记[牢住]|一直记|放在?心上|有个?数|晓得|知道一?下|了解一下|要知道|记得这个|^(?:我|俺)(?:是|们?家|都是|每|平时|一般|下午|上午)|[女儿子婿孙][^，,]{0,2}在[^，,]{1,6}[上读工]|以后我(?:提|说)到/
export function keep(hearing: Hearing): Reply | undefined {
  const { text } = hearing
  if (asksSomething(text) && !/[记存放写]/.test(text)) return undefined
  const isLong = /[，,。！!；;]/.test(text)
  const told = (isLong ? undefined : readKeeping(text)?.content) || text
  const clauses = told.split(/(?<=[，,。！!；;?？：:\n])|(?<=[\p{Script=Han}\d])\s+(?=\p{Script=Han})/u)
  const kept = clauses.filter((clause) => !ASKS_TO_KEEP.test(clause.replace(EDGES, '').replace(/[?？]$/, '')))
  const content = (kept.length ? kept.join('') : told).replace(EDGES, '')
  const lasts = LASTS.test(content) || FOR_GOOD.test(text)
  return content.length > 1 ? does(lasts ? remember : writeJotting, { content }) : undefined
}

const INTO_DIARY =
  /^(?:我|想|要|把|帮我?|给我?|今天|就|这个|必须|还是|得|来|[，,\s])*(?:[写记加放进补]|日记|diary)*(?:几句|一[句笔段篇]|点|到|进|在|入|个)*(?:今天的?)?(?:日记|diary)(?:里面?|本|中|上)?(?:就|再)?(?:[写记加补](?:一[句笔]|上|下|几句|点)*)?(?:吧|呗|啦|哈)*[：:，,\s]*|[，,。\s]*(?:我|还是|想|要|就|把|它|这个|帮我?|给我?|必须|得|都)*[写记加放进补存]+[到进在入]?(?:今天的?)?(?:日记|diary)(?:里面?|本|中|上)?[^，,。]{0,3}(?=$|[，,。！!])/gi

export function keepDay({ text }: Hearing): Reply | undefined {
  const content = text.replace(INTO_DIARY, '').replace(EDGES, '')
  return content.length > 1 && !/[哪谁][^，,]{0,8}[?？]?$|[找查翻]一?[下找查翻看出]/.test(text)
    ? does(addToDiary, { content })
    : undefined
}

/** As it was typed: so it is known again in the chat. */
export const tellAgain = ({ words }: Hearing): Reply => does(recall, { question: words.slice(0, 100) })
