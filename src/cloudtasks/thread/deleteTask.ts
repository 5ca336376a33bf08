import { chatScopeKey } from '@/chat/engine/scopeKeys'
import { RemoteJobsApi } from '@/services/RemoteJobsApi'
import { removeQuickTask } from '../quick/quickTasks'
import { turnQueueOf } from './turnQueueOf'

/**
 * Deletes a task, its quick task and its queued messages. Otherwise every sign-out would warn of unsent messages that
 * the user can't find any more.
 */
export async function deleteTask(id: string): Promise<void> {
  await RemoteJobsApi.remove(id)
  removeQuickTask({ rootJobId: id })
  turnQueueOf(chatScopeKey({ sessionId: `task:${id}` })).clear()
}
