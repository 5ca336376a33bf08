/** Handles requests for new habits and goals, and questions about their progress. */
import { listGoals } from '../../resources/goals.ts'
import { habitsOf } from '../../resources/habits.ts'
import { activeGoals, createGoalTool, tellGoals } from '../../tools/goalTools.ts'
import { changeHabitTool, createHabitTool, tellHabits } from '../../tools/habitTools.ts'
import { extractTitle } from '../classifier/extractTitle.ts'
import type { MessageContext } from '../MessageContext.ts'
import { parseNumber } from '../parsing/parseNumber.ts'
import { parseEndDate } from '../parsing/parsePeriod.ts'
import { questionReply, toolReply, type Reply } from '../Reply.ts'

/** Matches how often a week something is done: 每周跑步三次 */
const WEEKLY = /[每一]个?(?:周|星期|礼拜)[^，,]{0,8}?([一两二三四五六1-6])\s*[次回天趟]/

/**
 * WEEKLY captures only one to six, so 每周跑步三次 passes 三 to parseNumber, while 每周七次 gives undefined.
 * Undefined means that no such frequency was found, not zero.
 */
export function timesAWeek(text: string): number | undefined {
  const [, times] = WEEKLY.exec(text) ?? []
  return times ? parseNumber(times) : undefined
}

export function handleHabit({ world, userId, text }: MessageContext): Reply {
  const name = extractTitle(text, 'habit')
  if (!name) return questionReply('想养成什么习惯？')
  const weeklyTarget = timesAWeek(text)
  // Only an exactly equal name counts as the same habit. Without this lookup, a repeated request
  // would call createHabitTool again for a habit that the user already has.
  const known = habitsOf(world)
    .all(userId)
    .find((habit) => habit.name === name)
  // weeklyTarget is undefined here if the message names no frequency.
  if (!known) return toolReply(createHabitTool, { name, weeklyTarget })
  // 背单词一周三次就行 changes the habit if it exists.
  return weeklyTarget ? toolReply(changeHabitTool, { id: known.id, weeklyTarget }) : toolReply(tellHabits, {})
}

export function handleGoal({ text, clock }: MessageContext): Reply {
  const title = extractTitle(text, 'goal')
  return title
    ? toolReply(createGoalTool, { title, targetDate: parseEndDate(text, clock) })
    : questionReply('想做到什么，希望多久做到？')
}

/**
 * Without a word for habits, the answer is about goals only if at least one is active. 坚持得怎么样
 * leads to the habits even if there are active goals.
 */
export const handleProgressQuestion = ({ world, userId, text }: MessageContext): Reply =>
  /打卡|习惯|坚持/.test(text) || !activeGoals(listGoals(world, userId)).length
    ? toolReply(tellHabits, {})
    : toolReply(tellGoals, {})
