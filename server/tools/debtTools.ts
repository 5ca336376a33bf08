/** 老李头欠我 320 · 老李头今天还了我二百: who owes the user something stands among the memories, in the user's own words. */
import { z } from 'zod'
import { memoriesOf } from '../memory/memories.ts'
import { inDigits } from '../plugins/finance/readAmounts.ts'
import { quoted } from '../steward/wording.ts'
import type { World } from '../World.ts'
import { words } from './fields.ts'
import { tool } from './Tool.ts'

interface Debt {
  who: string
  /** Below zero it was paid back; all of it, without a sum. */
  amount: number
}

const WHEN =
  '(?:[今昨前]天|\\d{1,2}月\\d{1,2}日|刚才?|早上|上午|中午|下午|晚上|上次|上个?[周月]|又|还|已经|总共|一共|[，,\\s])*'
const WHO = '(?!我|有人|别人)([^，,。：:\\d\\s]{1,6}?)'
const SUM = '(?:钱|账)?[：:\\s]*(\\d+(?:\\.\\d+)?)(?!\\s*[个斤次天年顿杯本袋箱瓶条包月号点])'
const LENT = new RegExp(
  `^${WHEN}${WHO}${WHEN}(?:欠了?着?我的?|(?:[在从找跟向问]我(?:这儿?|这里|店里)?)?赊了?|[找跟向问]我借了?|借[了走]*我)(?:了|走)*${SUM}`,
)
const LENT_TO = new RegExp(`^${WHEN}我?${WHEN}借(?:给了?)?${WHO}了?${SUM}`)
const PAID_BACK = new RegExp(`^${WHEN}${WHO}${WHEN}还(?:给)?了?我?了?${SUM}`)

const CLEARED = new RegExp(
  `^${WHEN}${WHO}${WHEN}(?:把|欠我?的|钱|账|也|[都全](?=.?还))*(?:[还结]清|还完|(?<=[都全])还|(?<=[钱账])给我?)(?:给我)?了`,
)

export function readDebt(text: string): Debt | undefined {
  const told = inDigits(text)
  const [, lender = '', lent] = LENT.exec(told) ?? LENT_TO.exec(told) ?? []
  if (lent) return { who: lender, amount: Number(lent) }
  const [, payer = '', paid] = PAID_BACK.exec(told) ?? []
  if (paid) return { who: payer, amount: -Number(paid) }
  const [, cleared] = CLEARED.exec(told) ?? []
  return cleared ? { who: cleared, amount: -Infinity } : undefined
}

/** The latest last. */
export const debtsOf = (world: World, userId: string): Debt[] =>
  memoriesOf(world)
    .all(userId)
    .flatMap(({ content }) => readDebt(content) ?? [])

/** Somebody's, also where their sum was told in other words: 老李还欠着两碗汤钱 */
export const isDebtor = (world: World, userId: string, who: string): boolean =>
  memoriesOf(world)
    .all(userId)
    .some(({ content }) => content.includes(who) && /[欠赊差]/.test(content))

export const tellDebts = tool({
  name: 'tell_debts',
  about: '说出谁还欠用户多少钱',
  input: z.object({ who: words.optional() }),
  run({ world, userId }, { who }) {
    const sums = new Map<string, number>()
    for (const debt of debtsOf(world, userId))
      sums.set(debt.who, debt.amount === -Infinity ? 0 : (sums.get(debt.who) ?? 0) + debt.amount)
    const open = [...sums].filter(([name, sum]) => (who ? name === who : sum > 0))
    const lines = open.map(([name, sum]) =>
      sum > 0 ? `${name}还欠你 ${Number(sum.toFixed(2))} 元` : `${name}的都还清了`,
    )
    const unread = memoriesOf(world)
      .all(userId)
      .filter(({ content }) => /欠我|赊/.test(content) && !readDebt(content) && content.includes(who ?? ''))
      .map(({ content }) => `你还让我记住过${quoted(content)}`)
    const told = [...lines, ...unread]
    return { said: told.length ? `${told.join('。\n\n')}。` : '没有记过谁欠你钱。告诉我谁欠了多少，我就记着。' }
  },
})
