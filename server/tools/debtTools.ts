/** 老李头欠我 320 · 老李头今天还了我二百: who owes whom stands among the memories, in the user's own words. */
import { z } from 'zod'
import { memoriesOf } from '../memory/memories.ts'
import { inDigits, sumIn, withProducts } from '../plugins/finance/readAmounts.ts'
import { quoted } from '../steward/wording.ts'
import type { World } from '../World.ts'
import { words } from './fields.ts'
import { tool } from './Tool.ts'

/**
 * `debtsOf` changes `amount` in place as later memories add to the debt or pay it off. A settled
 * debt stays in the list with 0.
 */
interface Debt {
  who: string
  amount: number
  /** The user owes it. */
  isMine?: boolean
}

const WHEN =
  '(?:[今昨前]天|\\d{1,2}月\\d{1,2}日|刚才?|早上|上午|中午|下午|晚上|上次|上个?[周月]|帮|给|又|还|已经|总共|一共|隔壁|楼[上下]|对[门面]|[，,\\s])*'
/**
 * One to six characters without digits, commas or spaces. 我 may begin the name only before a
 * relation, as in 我妈. Each use adds a capture group, and `readDebt` relies on their order.
 */
const WHO =
  '(?!我(?!们?家?[妈爸弟妹哥姐叔姨舅婆公老儿女闺表堂同朋邻])|有人|别人|人家|谁|[他她这那])([^，,。：:\\d\\s]{1,6}?)'
/** 老陈拿了 780 块的水管还没给钱 · 老周借走我 200 */
const LENT = new RegExp(
  `^${WHEN}${WHO}的?${WHEN}(?:欠(?:了|着)*我?|差(?:了|着)*(?:我|(?=\\d))|[找跟向问]我借|借[了走去]*(?:我|\\d|一?[两二三四五六七八九十百千])|(?:[在从找跟向问]我(?:这儿?|这里|店里|家)?)?(?:赊|(?:拿|买|要|订|吃|喝|带|搬|提|托我带)(?:了|走|的)(?=.*(?:没(?:把钱)?[给付结还]|赊|欠|[说过回][^，,]{0,6}[还给]我?))))`,
)
/**
 * `WHO` stands here twice: 借给老周200 fills the first group, while the second is for money paid on
 * somebody's behalf and needs words such as 没还 later in the text.
 */
const LENT_TO = new RegExp(
  `^${WHEN}我?${WHEN}(?:借给了?${WHO}了?|[帮给替]${WHO}(?:[带买订交付点拿][^，,\\d]{0,6})?垫[付了]*(?=.*没[^，,]{0,3}[还给转]))(?=\\d|[一两二三四五六七八九十百千]{2})`,
)
/** 帮我妈垫了体检费八百六，她说月底还我 */
const TO_PAY_BACK =
  /[，,][^，,。没不我]{0,8}?(?:说|[明后]天|下个?[周月]|等|晚上|[月年]底|回头|到时|过[几两]天|周[一二三四五六日末]|发工资)[^，,。没不我]{0,8}?[还给转]我?钱?(?=$|[，,。！!])|[，,][他她]们?(?:还|都|也)*没(?:把钱)?[还给转](?:我|钱)[^，,。]{0,3}(?=$|[，,。！!])/
/**
 * Paying for somebody isn't a debt by itself, so `readDebt` tries this pattern only if
 * `isToPayBack` finds words about paying back.
 */
const FOR_ONE = new RegExp(`^${WHEN}我?(?:先)?${WHEN}[帮给替]${WHO}(?:先)?[带买订交付点拿垫充](?=[^，,\\d]{0,12}\\d)`)
export const isToPayBack = (text: string): boolean => TO_PAY_BACK.test(text)

/** 我欠表姐八千 · 跟老刘借了五百 · 借了表哥五千块，记得要还 */
const BORROWED = new RegExp(
  `^${WHEN}我?${WHEN}(?:欠(?:了|着)?(?!我(?![爸妈爷奶姥哥姐弟妹叔姑舅姨公婆岳]))|[跟向找问从]|借了(?=.*还(?!我|没还我))|(?<=我)借了)${WHO}(?:那[儿里]?|手[里上])?的?(?:借了?|拿了)?(?=\\d|[一两二三四五六七八九十]个月|[一两二三四五六七八九十百千]{2})`,
)
const PAID =
  /还(?=了|给|完|清|上|我|钱了)|[给转付]了|给钱了|结[账帐]?了|[给转还]我|[结还]?清了|两清|[结给付]完|[钱款账][^，,。没]{0,4}(?:收到|收回来|到账?|进来)了|[收要]回来了/
/**
 * Overrules `PAID`: 还没还我 contains 还我, but also 没还, so it doesn't count as a payment.
 */
const NOT_PAID = /没(?:把钱)?[还给付结有]|[欠赊]|[?？吗]$|[要该]还|得还/

/** What somebody owes by these words. */
export function readDebt(text: string): Debt | undefined {
  // The patterns expect figures, so number words are converted before any of them runs.
  const told = inDigits(text)
  const [, borrowed] = BORROWED.exec(told) ?? []
  const [, lent, paidFor] =
    LENT.exec(told) ?? LENT_TO.exec(told) ?? (isToPayBack(told) ? FOR_ONE.exec(told) : undefined) ?? []
  // `LENT` and `FOR_ONE` have one group and fill `lent`; only `LENT_TO` can fill `paidFor`. A text
  // that also matches `BORROWED` takes its name from the lending pattern first.
  const who = lent ?? paidFor ?? borrowed
  const amount = who && sumIn(withProducts(told))
  // 老赵终于把欠的三千还了: nothing is open any more.
  if (!who || !amount || /把.*还了?(?:我|给我)?了/.test(told)) return undefined
  // 老王欠我的三百还了二百
  const [, paid = '0'] = /[块元\d]钱?[，,]?(?:已经|刚)?还了(\d+)/.exec(told) ?? []
  return { who, amount: amount - Number(paid), ...(who === borrowed && { isMine: true }) }
}

/** 还了四百八，那二十不要了 */
const LET_OFF =
  /[，,][^，,]{0,3}(?:[\d一二两三四五六七八九十百]+(?:元|块)?|剩下?的?|零头|尾数)钱?[^，,]{0,4}(?:不[要用]|免|抹|算)了[^，,]*/
/** 先还了五百，剩下三百下个月给 */
const STILL_OPEN = /[，,][^，,]{0,3}(?:剩|还[差欠]|余下)[^，,]*/
/**
 * The waived rest is cut out first. In 还了480，剩下20不要了 the 剩 would otherwise look like an open rest,
 * though nothing is owed any more.
 */
export const isPartPaid = (text: string) => STILL_OPEN.test(text.replace(LET_OFF, ''))
/**
 * Only the paid part may be summed: 先还了500，剩下300下个月给 is cut to 先还了500.
 */
export const paidSum = (text: string) => sumIn(text.replace(LET_OFF, '').replace(STILL_OPEN, ''))

/** All that is still open, or was: the latest last. */
export function debtsOf(world: World, userId: string): Debt[] {
  const debts: Debt[] = []
  // Order matters: a payment is matched only against debts from memories before it. A memory that
  // reads as a debt is never also taken as a payment.
  for (const { content } of memoriesOf(world).all(userId)) {
    const debt = readDebt(content)
    const known = debt ? debts.find(({ who, isMine }) => who === debt.who && isMine === debt.isMine) : undefined
    const payer = debt ? undefined : paidIn(content, debts)
    // Debts with the same person in the same direction add up: 200 and then 300 make 500. A
    // payment of 200 leaves 300. A payment without a readable sum counts as `Infinity` and so
    // settles everything, as does a waived rest.
    if (known) known.amount += debt!.amount
    else if (debt) debts.push(debt)
    else if (payer)
      payer.amount = LET_OFF.test(content) ? 0 : Math.max(payer.amount - (paidSum(content) ?? Infinity), 0)
  }
  return debts
}

/** 李姐把藕钱给我了: whose debt it was. 老李 may stand for 老李饭店. */
export function paidIn(text: string, debts: readonly Debt[]): Debt | undefined {
  if (!PAID.test(text) || NOT_PAID.test(text)) return undefined
  // 他还我了, after one has borrowed
  const isNamed = ({ who, amount }: Debt) =>
    amount > 0 &&
    (/^[他她](?:把钱|钱)?(?:都|也|已经)*还/.test(text) ||
      text.includes(who) ||
      (who.length > 2 && [who.slice(-2), who.slice(0, 2)].some((part) => text.includes(part))))
  // The copy is reversed, not the caller's list, so that the debt added last wins. That matters
  // for 他还我了, which fits every open debt.
  return [...debts].reverse().find(isNamed)
}

export const tellDebts = tool({
  name: 'tell_debts',
  about: '说出谁还欠用户多少钱，或用户欠谁的',
  input: z.object({ who: words.optional(), isMine: z.boolean().optional() }),
  run({ world, userId }, { who, isMine = false }) {
    // With a name, `isMine` is ignored and settled debts stay in, so that the answer can say that
    // they are paid. Without a name, only open debts in the asked direction remain.
    const open = debtsOf(world, userId).filter((debt) =>
      who ? debt.who === who : !!debt.isMine === isMine && debt.amount > 0,
    )
    const lines = open.map((debt) => {
      // Rounds to cents and drops trailing zeros: 12.50 becomes 12.5.
      const sum = `${Number(debt.amount.toFixed(2))} 元`
      if (!debt.amount) return debt.isMine ? `欠${debt.who}的都还清了` : `${debt.who}的都还清了`
      return debt.isMine ? `你还欠${debt.who} ${sum}` : `${debt.who}还欠你 ${sum}`
    })
    // Memories that speak of a debt but can't be read as one are quoted, so that they aren't
    // silently missing from the answer.
    const unread = memoriesOf(world)
      .all(userId)
      .filter(({ content }) => (isMine ? /我欠/ : /欠我|赊/).test(content) && !readDebt(content))
      .filter(({ content }) => content.includes(who ?? ''))
      .map(({ content }) => `你还让我记住过${quoted(content)}`)
    const told = [...lines, ...unread]
    // Tells debts that were all paid from debts that were never noted.
    const isSettled = !told.length && debtsOf(world, userId).some((debt) => !!debt.isMine === isMine)
    if (isSettled) return { said: isMine ? '你欠的都还清了。' : '欠你的都还清了。' }
    if (told.length) return { said: `${told.join('。\n\n')}。` }
    return {
      said: isMine
        ? '没有记过你欠谁钱。告诉我欠了谁多少，我就记着。'
        : '没有记过谁欠你钱。告诉我谁欠了多少，我就记着。',
    }
  },
})
