/** What a sentence is about is plain, though no row and no form knows its words: the record has what its title tells. */
import { titleIn } from '../../gist/titleIn.ts'
import { sumIn } from '../../plugins/finance/readAmounts.ts'
import { categoryOf, takeDay } from '../../plugins/finance/toldBill.ts'
import { createGoalTool } from '../../tools/goalTools.ts'
import { createHabitTool } from '../../tools/habitTools.ts'
import { createBill } from '../../tools/moneyTools.ts'
import { createTodo } from '../../tools/todoTools.ts'
import { readEnd } from '../readEnd.ts'
import { readWhen } from '../readWhen.ts'
import { does, type Hearing, type Reply } from '../Wish.ts'
import { isTheirs } from './keeping.ts'
import { OTHERS_STRIVE } from './planName.ts'
import { OF_OTHERS } from './planning.ts'
import { ASKS_TO_REMIND, isThing } from './readPlan.ts'
import { todoName } from './todoName.ts'

/**
 * A clock time, or a single number followed by a counter, is no price: 狂苗用了3支. With a second
 * number, as in 3支笔15块, the pattern fails and the sum is read after all.
 */
const COUNTS = /\d[:：]\d\d|^\D*\d+[支只个瓶盒颗粒片页张本套件台辆条包袋箱桶把根次][^\d]*$/

/** 给庙里捐了一百香火钱 · 拼多多三双袜子9.9包邮 */
function bookPlainly({ text, clock }: Hearing, type: 'expense' | 'income'): Reply | undefined {
  // The day is taken out before the sum is looked for, so that the digits of a date aren't booked
  // as money. Where none is named, the clock's own day is used.
  const { day: date = clock.day(), rest } = takeDay(text, clock)
  // 狂苗用了3支
  const amount = COUNTS.test(rest) ? 0 : sumIn(rest)
  const description = titleIn(text, type === 'income' ? 'income' : 'bill')
  // An amount of 0, from COUNTS or from a text without a sum, books nothing. The category is
  // sought in the short description first, then in the whole text, and falls back to 其他.
  return amount
    ? does(createBill, {
        type,
        amount,
        category: categoryOf(description) ?? categoryOf(text) ?? '其他',
        description,
        date,
      })
    : undefined
}

export function plainly(gist: string, hearing: Hearing): Reply | undefined {
  const { text } = hearing
  if (/^(?:隔壁|邻居|同事|人家|[他她])/.test(text) || isTheirs(text) || OF_OTHERS.test(text)) return undefined
  if (gist === 'bill') return bookPlainly(hearing, 'expense')
  if (gist === 'income') return bookPlainly(hearing, 'income')
  if (/habit|goal/.test(gist) && OTHERS_STRIVE.test(text)) return undefined
  const learnt = /habit|goal/.test(gist) ? titleIn(text, gist) : ''
  const title = gist === 'todo' ? todoName(text, hearing) : learnt
  if (title.length < 2 || !isThing(title) || /什么|多少/.test(title)) return undefined
  if (gist === 'habit') return does(createHabitTool, { name: title.slice(0, 40) })
  if (gist === 'goal') return does(createGoalTool, { title, targetDate: readEnd(hearing, text).targetDate })
  // 烤糊一炉，六十个 asks for nothing.
  if (!/[要得该]|记得|忘|[没完空]了|见底/.test(text) && text.search(ASKS_TO_REMIND) < 0) return undefined
  const { day: date, time } = readWhen(text, hearing.clock)
  return does(createTodo, { title, date, time })
}
