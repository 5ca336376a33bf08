import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { isLocalId } from '@/core/storage/localIds'
import { todoRepository } from '@/localdata/repositories/todoRepository'
import { resolveRecord } from '@/services/recordCalls'
import { TodosApi } from '@/services/TodosApi'

export interface FocusSession {
  status: 'completed' | 'interrupted'
  mode: 'free' | 'pomodoro' | 'stopwatch' | 'rest'
  plannedSeconds: number
  actualSeconds: number
}

/**
 * Records on the server how long the user worked on a todo. If that fails, the session is lost and the countdown goes
 * on.
 */
export async function recordFocusSession(todoId: string, session: FocusSession): Promise<void> {
  try {
    // A todo created offline gets a new id from the server when it is synced, perhaps during its countdown.
    const id = isLocalId(todoId) ? (await resolveRecord(todoRepository, todoId)).id : todoId
    await TodosApi.createSession(id, { ...session, actualSeconds: Math.max(0, session.actualSeconds) })
  } catch (failure) {
    appLogger.error('[CountdownStore] 记录会话失败', { todoId, status: session.status, error: failureText(failure) })
  }
}
