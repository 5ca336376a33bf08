/** The functions that handle the messages of each gist. */
import type { Way } from './Reply.ts'
import { newGoal, newHabit, tellProgress } from './ways/goalsAndHabits.ts'
import { changeLook, changeManner, changeVoice, takeName } from './ways/manners.ts'
import { book, tellSums } from './ways/money.ts'
import { keep, keepDay, tellAgain } from './ways/notes.ts'
import { plan, planAgain, tellPlans } from './ways/plans.ts'
import { changeRecord, finish } from './ways/records.ts'
import { playSound, practise, startTimer, startWorkout } from './ways/rest.ts'
import { tellAbilities, tellFontSize, tellLimits } from './ways/talk.ts'

/**
 * What is done with the messages of one gist. An entry without an offer has nothing to ask first,
 * which suits functions that only tell, play or change something.
 */
interface GistWay {
  lead: Way
  /**
   * Only for functions that create a record. If the gist isn't certain, 小汐 asks this question first, with this
   * choice.
   */
  offer?: readonly [question: string, choice: string]
}

/**
 * Keyed by gist. The type is Partial, so a lookup may give undefined, and the caller has to handle
 * a gist that has no entry. Some gists share a function: bill and income both go to book, while
 * change and billfix both go to changeRecord, which looks at bills first if the text speaks of
 * money and at plans first otherwise. So a changed function may affect more than one gist.
 */
export const WAYS: Partial<Record<string, GistWay>> = {
  todo: { lead: plan, offer: ['要放进待办吗？', '放进待办'] },
  repeat: { lead: planAgain },
  plans: { lead: tellPlans },
  done: { lead: finish },
  change: { lead: changeRecord },
  billfix: { lead: changeRecord },
  habit: { lead: newHabit, offer: ['要养成习惯，一起打卡吗？', '一起打卡'] },
  goal: { lead: newGoal, offer: ['要定成目标吗？', '定成目标'] },
  progress: { lead: tellProgress },
  bill: { lead: book, offer: ['这笔要记账吗？', '记一笔'] },
  income: { lead: book, offer: ['这笔要记账吗？', '记一笔'] },
  sums: { lead: tellSums },
  keep: { lead: keep, offer: ['要我记下来吗？', '记下来'] },
  diary: { lead: keepDay, offer: ['要写进日记吗？', '写进日记'] },
  recall: { lead: tellAgain },
  focus: { lead: startTimer },
  calm: { lead: practise },
  workout: { lead: startWorkout },
  sound: { lead: playSound },
  look: { lead: changeLook },
  letters: { lead: tellFontSize },
  voice: { lead: changeVoice },
  manner: { lead: changeManner },
  name: { lead: takeName },
  able: { lead: tellAbilities },
  cannot: { lead: tellLimits },
}
