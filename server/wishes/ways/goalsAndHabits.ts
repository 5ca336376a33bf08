/** Handles requests for new habits and goals, and questions about their progress. */
import { titleIn } from '../../gist/titleIn.ts'
import { listGoals } from '../../resources/goals.ts'
import { activeGoals, createGoalTool, tellGoals } from '../../tools/goalTools.ts'
import { createHabitTool, tellHabits } from '../../tools/habitTools.ts'
import type { MessageContext } from '../MessageContext.ts'
import { asksFor, does, type Reply } from '../Reply.ts'
import { readNumber } from '../values/readNumber.ts'
import { readEnd } from '../values/readPeriod.ts'

/** Matches how often a week something is done: 每周跑步三次 */
const WEEKLY = /[每一]个?(?:周|星期|礼拜)[^，,]{0,8}?([一两二三四五六1-6])[次回天趟]/

/**
 * The count must be a single character right before 次, 回, 天 or 趟: 每周练琴两次 hands 两 to readNumber.
 * Without a match the result is undefined, not zero.
 */
export function timesAWeek(text: string): number | undefined {
  const [, times] = WEEKLY.exec(text) ?? []
  return times ? readNumber(times) : undefined
}

/**
 * Without a name nothing is created; 小汐 asks for it instead.
 */
export function newHabit({ text }: MessageContext): Reply {
  const name = titleIn(text, 'habit')
  return name ? does(createHabitTool, { name, weeklyTarget: timesAWeek(text) }) : asksFor('想养成什么习惯？')
}

/**
 * A date named in the text counts only if it lies after today. Otherwise readEnd tries a length
 * such as 三个月, so a goal may have no end date.
 */
export function newGoal({ text, clock }: MessageContext): Reply {
  const title = titleIn(text, 'goal')
  return title
    ? does(createGoalTool, { title, targetDate: readEnd(text, clock) })
    : asksFor('想做到什么，希望多久做到？')
}

/**
 * Habits are also told when no goal is active, so the goals are never asked for in vain.
 */
export const tellProgress = ({ world, userId, text }: MessageContext): Reply =>
  /打卡|习惯|坚持/.test(text) || !activeGoals(listGoals(world, userId)).length
    ? does(tellHabits, {})
    : does(tellGoals, {})
