import { chatScopeKey } from '@/chat/engine/scopeKeys'
import { RemoteJobsApi } from '@/services/RemoteJobsApi'
import { turnsOf } from './turnsOf'

/** With what still waits for it: each sign-out would warn of that, and nobody could find it any more. */
export async function deleteTask(id: string): Promise<void> {
  await RemoteJobsApi.remove(id)
  turnsOf(chatScopeKey({ sessionId: `task:${id}` })).clear()
}
