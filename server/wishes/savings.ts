/** 又存了两千 · 攒到一万二了: how far a goal that is a sum of money has come. */
import { sumIn } from '../plugins/finance/readAmounts.ts'
import type { Goal } from '../resources/goals.ts'

const IS_DATED = /^\d+月\d+日：/
/** 攒到三千了 tells all that there is. */
const IS_ALL = /[存攒][到够]|一共|总共|现在|目前|已经有|手上/
const LEAST = 100

/** The sum to be reached, where a goal names one. */
export const targetOf = ({ title }: Goal): number => {
  // 存六万，每个月存五千
  const target = Math.max(...title.split('，').map((part) => sumIn(part) ?? 0))
  // The largest sum among the clauses is the target: 存六万，每个月存五千 gives 60000. Zero stands for no
  // target in money, as for weights, steps, distances and counts of things.
  return target >= LEAST && !/斤|步|公里|[\d一二两三四五六七八九十百]个(?!月)/.test(title) ? target : 0
}

/** 发工资了，存了五百，又多存了一百 */
function saidIn(line: string): { sum: number; isAll: boolean } {
  const sums = line.split('，').flatMap((clause) => {
    const sum = sumIn(clause)
    return sum ? { clause, sum: /取了|花了|拿出/.test(clause) ? -sum : sum } : []
  })
  // The last clause that tells a total outweighs all other sums in the line.
  const all = sums.filter(({ clause }) => IS_ALL.test(clause)).at(-1)
  if (all) return { sum: all.sum, isAll: true }
  const put = sums.filter(({ clause }) => /[存攒放还取花拿]/.test(clause))
  // If no clause speaks of saving or spending, the last sum counts. No sums at all give 0, and
  // savedFor skips the line.
  return { sum: (put.length ? put : sums.slice(-1)).reduce((total, { sum }) => total + sum, 0), isAll: false }
}

/** 昨天说错了，是存了两千八 */
export const IS_PUT_RIGHT = /^(?:[哦啊哎]|昨天|刚才?|我)*[，,]?(?:不对|[说记]错了)[，,]/

export function savedFor({ description }: Goal): number {
  let [saved, before] = [0, 0]
  for (const line of description.split('\n')) {
    const told = line.replace(IS_DATED, '')
    const { sum, isAll } = saidIn(told)
    if (!sum) continue
    // A correction starts from the amount before the line it replaces: after 2000 from nothing,
    // 说错了，是存了两千八 gives 2800, not 4800. Since before then stays 0, a second correction works too.
    const from = IS_PUT_RIGHT.test(told) ? before : saved
    before = from
    saved = isAll ? sum : from + sum
  }
  return saved
}

export function tellSaved(goal: Goal): string | undefined {
  const [target, saved] = [targetOf(goal), savedFor(goal)]
  if (!target || !/[存攒买换还]/.test(goal.title)) return undefined
  // Rounding to cents removes the stray digits of floating-point subtraction.
  const left = Number((target - saved).toFixed(2))
  const verb = /还(?!差)/.test(goal.title) ? '还' : '攒'
  const has = saved ? `${verb}了 ${saved} 元，` : `还没有记过${verb}了多少，`
  return left > 0 ? `${has}离 ${target} 元还差 ${left} 元。` : `${has}${target} 元已经够了！`
}
