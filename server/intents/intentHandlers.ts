/** The functions that handle the messages of each intent. */
import { handleChangeOrCancel, handleDone } from './handlers/changesAndCompletion.ts'
import { handleGoal, handleHabit, handleProgressQuestion } from './handlers/goalsAndHabits.ts'
import { handleAbilities, handleFontSize, handleUnsupported } from './handlers/help.ts'
import { handleBill, handleSpendingQuestion } from './handlers/money.ts'
import { handleDiary, handleNote, handleSearch } from './handlers/notesAndSearch.ts'
import { handleSpeakingStyle, handleTheme, handleUserName, handleVoice } from './handlers/personalization.ts'
import { handleFocus, handleMeditation, handleSound, handleWorkout } from './handlers/timersAndSounds.ts'
import { handlePlanQuestion, handleRecurringReminder, handleTodo } from './handlers/todosAndReminders.ts'
import type { Handler } from './Reply.ts'

/**
 * One entry of the table below. The handler is required, while `confirmation` is optional: intents
 * such as `search` or `focus` go without it, and so does `recurringReminder`.
 */
interface IntentHandler {
  /**
   * Gets the context of the message and returns a reply, or undefined if it can't make anything of
   * the text. handleTodo, for example, returns undefined if it finds no plan and nobody asks to be
   * reminded, so a caller has to deal with a missing reply.
   */
  handle: Handler
  /**
   * For handlers that create a record. If the intent is uncertain, 小汐 first asks `question`. The button `choice`
   * means yes.
   */
  confirmation?: readonly [question: string, choice: string]
}

/**
 * Maps intent names to their handlers. The keys must be spelled like the names from
 * classifyIntent. Because the key type is `string`, the compiler doesn't notice a misspelled one.
 * `Partial` makes a lookup possibly undefined, which callers need to check: `smallTalk`, for
 * example, is a name with no entry here. Two intents may share a handler, as `expense` and
 * `income` do.
 */
export const INTENT_HANDLERS: Partial<Record<string, IntentHandler>> = {
  todo: { handle: handleTodo, confirmation: ['要放进待办吗？', '放进待办'] },
  recurringReminder: { handle: handleRecurringReminder },
  planQuestion: { handle: handlePlanQuestion },
  done: { handle: handleDone },
  changeOrCancel: { handle: handleChangeOrCancel },
  billCorrection: { handle: handleChangeOrCancel },
  habit: { handle: handleHabit, confirmation: ['要养成习惯，一起打卡吗？', '一起打卡'] },
  goal: { handle: handleGoal, confirmation: ['要定成目标吗？', '定成目标'] },
  progressQuestion: { handle: handleProgressQuestion },
  expense: { handle: handleBill, confirmation: ['这笔要记账吗？', '记一笔'] },
  income: { handle: handleBill, confirmation: ['这笔要记账吗？', '记一笔'] },
  spendingQuestion: { handle: handleSpendingQuestion },
  note: { handle: handleNote, confirmation: ['要我记下来吗？', '记下来'] },
  diary: { handle: handleDiary, confirmation: ['要写进日记吗？', '写进日记'] },
  search: { handle: handleSearch },
  focus: { handle: handleFocus },
  meditation: { handle: handleMeditation },
  workout: { handle: handleWorkout },
  sound: { handle: handleSound },
  theme: { handle: handleTheme },
  fontSize: { handle: handleFontSize },
  voice: { handle: handleVoice },
  speakingStyle: { handle: handleSpeakingStyle },
  userName: { handle: handleUserName },
  abilities: { handle: handleAbilities },
  unsupported: { handle: handleUnsupported },
}
