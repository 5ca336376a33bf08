import { addScheduledTask } from '../cloudtasks/scheduled/tasks.ts'
import { ApiError } from '../http/errors.ts'
import { asText } from '../http/readRequest.ts'
import { mediaOf } from '../media.ts'
import { deleteFilePermanently, revisionOf } from '../media/uploadedFiles.ts'
import { messagesOf } from '../messages.ts'
import { billsOf } from '../plugins/finance/bills.ts'
import { findOwn } from '../resources/collection.ts'
import { createTheme } from '../resources/customThemes.ts'
import { goalsOf } from '../resources/goals.ts'
import { habitsOf } from '../resources/habits.ts'
import { newTodo, todosOf } from '../resources/todos.ts'
import { findNotDeleted } from '../resources/trash.ts'
import type { ExecuteOperation } from './executeProposal.ts'

/** The functions that carry out operations on records. The key is the type of the operation. */
export const changeRecords: Record<string, ExecuteOperation> = {
  create_todo({ world, userId }, { title, date }) {
    todosOf(world).insert(userId, newTodo({ title: asText(title), date: asText(date) }, null))
    return {}
  },
  delete_todo({ world, userId }, { todoId }) {
    const todo = todosOf(world).find(userId, asText(todoId))
    // A todo that is deleted already isn't an error.
    if (todo) todosOf(world).remove(todo)
    return {}
  },
  delete_goal({ world, userId }, { goalId }) {
    const goal = goalsOf(world).find(userId, asText(goalId))
    if (goal) goalsOf(world).update(goal, { deletedAt: new Date().toISOString() })
    return {}
  },
  delete_habit({ world, userId }, { habitId }) {
    const habit = habitsOf(world).find(userId, asText(habitId))
    if (habit) habitsOf(world).remove(habit)
    return {}
  },
  delete_finance_record({ world, userId }, { billId }) {
    const bill = billsOf(world).find(userId, asText(billId))
    if (bill) billsOf(world).remove(bill)
    return {}
  },
  create_schedule_task({ world, userId }, payload) {
    addScheduledTask(world, userId, payload)
    return {}
  },
  create_app_theme({ world, userId }, { name }) {
    createTheme(world, userId, asText(name))
    return {}
  },
  move_app_drive_file_to_trash({ world, userId }, { fileId }) {
    const table = mediaOf(world)
    table.update(findNotDeleted(table, userId, asText(fileId), '文件'), { deletedAt: new Date().toISOString() })
    return {}
  },
  async delete_app_album_photo({ world, userId }, { fileId, revision }) {
    const { id } = findOwn(mediaOf(world), userId, asText(fileId), '照片')
    if ((await revisionOf(world, id)) !== revision) throw new ApiError(409, '照片已经变化，请重新确认', 'CHANGED')
    return { deletedMessageIds: await deleteFilePermanently(world, userId, id) }
  },
  delete_app_chat_session({ world, userId }, { sessionId }) {
    const messages = messagesOf(world)
    messages.removeMany(messages.all(userId).filter((message) => message.sessionId === sessionId))
    return {}
  },
  async download_app_album_photo({ world, userId }, { fileId, revision }) {
    const { id } = findOwn(mediaOf(world), userId, asText(fileId), '照片')
    return { delivery: { href: `/upload/${id}/content?revision=${asText(revision)}`, label: '下载照片' } }
  },
}
