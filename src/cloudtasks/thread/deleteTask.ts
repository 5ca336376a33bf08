import { chatScopeKey } from '@/chat/engine/scopeKeys'
import { RemoteJobsApi } from '@/services/RemoteJobsApi'
import { removeQuickTask } from '../quick/quickTasks'
import { turnQueueOf } from './turnQueueOf'

/**
 * Deletes what this device keeps for a deleted task: its quick task and its queued messages. Otherwise the quick task
 * would lead nowhere, and every sign-out would warn of unsent messages that the user can't find any more.
 */
export function forgetTask(id: string): void {
  removeQuickTask({ rootJobId: id })
  turnQueueOf(chatScopeKey({ sessionId: `task:${id}` })).clear()
}

export async function deleteTask(id: string): Promise<void> {
  await RemoteJobsApi.remove(id)
  forgetTask(id)
}
