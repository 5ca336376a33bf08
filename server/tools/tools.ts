/** All that 小汐 can do. */
import { diaryTools } from './diaryTools.ts'
import { remember, reviewMemories, tellMemories } from './memoryTools.ts'
import { createBill, tellSpending } from './moneyTools.ts'
import { completeTodo, createTodo, listTodos, tellDay } from './todoTools.ts'
import type { Tool } from './Tool.ts'

export const TOOLS: readonly Tool[] = [
  ...diaryTools,
  createBill,
  tellSpending,
  remember,
  tellMemories,
  reviewMemories,
  listTodos,
  createTodo,
  completeTodo,
  tellDay,
]
