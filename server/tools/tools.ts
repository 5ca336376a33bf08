/** All that 小汐 can do. */
import { calmTools } from './calmTools.ts'
import { tellDebts } from './debtTools.ts'
import { deviceTools } from './deviceTools.ts'
import { diaryTools } from './diaryTools.ts'
import { proposeDriveOrder } from './driveTools.ts'
import { addKeyResults, changeGoal, createGoalTool, deleteGoal, noteProgress, tellGoals } from './goalTools.ts'
import {
  changeHabitTool,
  checkInHabits,
  createHabitTool,
  deleteHabit,
  tellHabits,
  tellMissedDays,
} from './habitTools.ts'
import { lookTools } from './lookTools.ts'
import { mannerTools } from './mannerTools.ts'
import { remember, reviewMemories, tellMemories } from './memoryTools.ts'
import { createBill, deleteBills, listBills, tellSpending, updateBill } from './moneyTools.ts'
import { recall } from './recallTools.ts'
import { changeSchedule, proposeSchedule, stopSchedule, tellReminders, tellSchedules } from './scheduleTools.ts'
import { searchRecords } from './searchTools.ts'
import { createUserSkill } from './skillTools.ts'
import { starTools } from './starTools.ts'
import { deleteTodo, moveTodos, renameTodo, sortOverdue } from './todoChanges.ts'
import { completeTodo, createTodo, createTodos, listTodos, tellDay, tellDays, tellOpen, tellTodo } from './todoTools.ts'
import type { Tool } from './Tool.ts'
import { workTools } from './workTools.ts'

const todoTools = [
  listTodos,
  createTodo,
  createTodos,
  completeTodo,
  moveTodos,
  renameTodo,
  deleteTodo,
  tellDay,
  tellDays,
  tellOpen,
  tellTodo,
  sortOverdue,
]
const goalTools = [createGoalTool, addKeyResults, noteProgress, changeGoal, deleteGoal, tellGoals]
const habitTools = [createHabitTool, checkInHabits, changeHabitTool, deleteHabit, tellHabits, tellMissedDays]
const scheduleTools = [proposeSchedule, changeSchedule, stopSchedule, tellSchedules, tellReminders]

const moneyTools = [createBill, updateBill, deleteBills, tellSpending, listBills]
const noteTools = [...diaryTools, ...moneyTools, remember, tellMemories, reviewMemories, tellDebts]

export const TOOLS: readonly Tool[] = [
  ...noteTools,
  ...todoTools,
  ...goalTools,
  ...habitTools,
  ...scheduleTools,
  recall,
  searchRecords,
  createUserSkill,
  proposeDriveOrder,
  ...workTools,
  ...starTools,
  ...calmTools,
  ...deviceTools,
  ...lookTools,
  ...mannerTools,
]
