/** All that 小汐 can do. */
import { diaryTools } from './diaryTools.ts'
import { remember, reviewMemories, tellMemories } from './memoryTools.ts'
import { createBill, tellSpending } from './moneyTools.ts'
import { deleteTodo, moveTodos, sortOverdue } from './todoChanges.ts'
import { completeTodo, createTodo, createTodos, listTodos, tellDay, tellDays } from './todoTools.ts'
import type { Tool } from './Tool.ts'

const todoTools = [
  listTodos,
  createTodo,
  createTodos,
  completeTodo,
  moveTodos,
  deleteTodo,
  tellDay,
  tellDays,
  sortOverdue,
]

const noteTools = [...diaryTools, createBill, tellSpending, remember, tellMemories, reviewMemories]

export const TOOLS: readonly Tool[] = [...noteTools, ...todoTools]
