/** All that 小汐 can do. */
import { diaryTools } from './diaryTools.ts'
import { completeTodo, createTodo, listTodos, tellDay } from './todoTools.ts'
import type { Tool } from './Tool.ts'

export const TOOLS: readonly Tool[] = [...diaryTools, listTodos, createTodo, completeTodo, tellDay]
