import { remindOfTodos } from '../todos/todoReminders.ts'
import type { ServerFeature } from './ServerFeature.ts'

export const todos: ServerFeature = { tick: remindOfTodos }
