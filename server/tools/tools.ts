/**
 * The tools that an AI model can use. A tool is left out if another one can do the same, or if it only writes a text
 * that the model can write itself. `editDiary` is left out because it would overwrite what the user has written.
 */
import { applyTheme, createTheme, moveNavTab, restoreLook } from './appearanceTools.ts'
import { callUser, setManner, setQuietHours } from './assistantStyleTools.ts'
import { controlAudio, controlFocus, setVoice, startTodoFocus } from './deviceTools.ts'
import { addToDiary, createDiary, listDiariesTool, listJottings, writeDiary, writeJotting } from './diaryTools.ts'
import { proposeDriveOrder } from './driveTools.ts'
import { dropProposal } from './dropProposal.ts'
import { changeGoal, createGoalTool, deleteGoal, noteProgress, removeKeyResults, tellGoals } from './goalTools.ts'
import {
  changeHabitTool,
  checkInHabits,
  createHabitTool,
  deleteHabit,
  tellHabits,
  tellMissedDays,
} from './habitTools.ts'
import { remember } from './memoryTools.ts'
import { createBill, deleteBills, tellSpending, updateBill } from './moneyTools.ts'
import { recall } from './recallTools.ts'
import { createWorkout, playSound, recommendPractice } from './relaxationTools.ts'
import { changeSchedule, proposeSchedule, stopSchedule, tellSchedules } from './scheduleTools.ts'
import { searchRecords } from './searchTools.ts'
import { showCard } from './showCard.ts'
import { showPost } from './showPost.ts'
import { createUserSkill, tellSkill } from './skillTools.ts'
import { tellStars } from './starTools.ts'
import { deleteTodo, moveTodos, renameTodo } from './todoChanges.ts'
import { completeTodo, createTodos, listTodos } from './todoTools.ts'
import type { Tool } from './Tool.ts'
import { addWorkspaceRecord } from './workspaceTools.ts'
import { proposeTask, reviewProject, reviewTask } from './workTools.ts'

const todos = [listTodos, createTodos, completeTodo, moveTodos, renameTodo, deleteTodo]
const schedules = [proposeSchedule, changeSchedule, stopSchedule, tellSchedules]
const goals = [createGoalTool, changeGoal, noteProgress, removeKeyResults, deleteGoal, tellGoals]
const habits = [createHabitTool, checkInHabits, changeHabitTool, deleteHabit, tellHabits, tellMissedDays]
const diaries = [listDiariesTool, writeDiary, addToDiary, createDiary, listJottings, writeJotting]
const bills = [createBill, updateBill, deleteBills, tellSpending]
const memories = [remember, recall, searchRecords, tellStars]
const work = [proposeTask, reviewTask, reviewProject, createUserSkill, tellSkill, proposeDriveOrder]
const rest = [recommendPractice, createWorkout, playSound, controlAudio, controlFocus, startTodoFocus]
const looks = [applyTheme, restoreLook, createTheme, moveNavTab, setVoice, callUser, setManner, setQuietHours]

export const TOOLS: readonly Tool[] = [
  ...todos,
  ...schedules,
  ...goals,
  ...habits,
  ...diaries,
  ...bills,
  addWorkspaceRecord,
  ...memories,
  ...work,
  ...rest,
  ...looks,
  dropProposal,
  showCard,
  showPost,
]
