import { ignoreNotFound } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { generateUuid } from '@/core/storage/generateUuid'
import type { SendOutboxItem } from '@/localdata/outbox/offlineWriteEntities'
import { sendOrKeep } from '@/localdata/outbox/sendOrKeep'
import { todoRepository } from '@/localdata/repositories/todoRepository'
import { offlineError, resolveRecord } from '@/services/recordCalls'
import { TodosApi } from '@/services/TodosApi'

export interface FocusSession {
  status: 'completed' | 'interrupted'
  mode: 'free' | 'pomodoro' | 'stopwatch' | 'rest'
  plannedSeconds: number
  actualSeconds: number
  endedAt: string
}

/** A session as it waits in the outbox. The history shows it with the title of its todo. */
export interface UnsentFocusSession extends FocusSession {
  clientId: string
  todoId: string
  todo: { title: string }
}

/** The name under which the bindings register `sendWaitingFocus`. */
export const FOCUS_ENTITY = 'focus-session'

/** Records how long the user worked on a todo. If the server can't be reached, the session is sent later. */
export async function recordFocusSession(todo: { id: string; title: string }, session: FocusSession): Promise<void> {
  const record = { ...session, clientId: generateUuid(), todoId: todo.id, todo: { title: todo.title } }
  try {
    await sendOrKeep(FOCUS_ENTITY, record, send)
  } catch (failure) {
    const { status } = session
    appLogger.error('[CountdownStore] 记录会话失败', { todoId: todo.id, status, error: failureText(failure) })
  }
}

async function send({ todoId, todo: _todo, ...session }: UnsentFocusSession): Promise<void> {
  // A todo created offline gets a new id from the server when it is synced, perhaps during its countdown.
  const { id, isLocal } = await resolveRecord(todoRepository, todoId)
  if (isLocal) throw offlineError('待办还没有同步')
  // A todo that was deleted meanwhile has no history any more.
  await TodosApi.createSession(id, session).catch(ignoreNotFound)
}

export const sendWaitingFocus: SendOutboxItem = ({ payload }) => send(payload as UnsentFocusSession)
