import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'

/** Local ids of messages that were deleted while this window was sending them. */
const deleted = new Set<string>()

export const markDeletedWhileSending = (id: string): void => void deleted.add(id)
export const wasDeletedWhileSending = (id: string | undefined): boolean => id !== undefined && deleted.has(id)

/**
 * Called when the server has created a message. If the user deleted it while it was being sent, `remove` deletes it on
 * the server too, and the result is true. If the result is false, the message exists and has to be shown.
 */
export async function removeIfDeletedWhileSending(
  id: string | undefined,
  remove: () => Promise<unknown>,
): Promise<boolean> {
  if (!wasDeletedWhileSending(id)) return false
  try {
    await remove()
    return true
  } catch (failure) {
    appLogger.warn('[Messages] 撤下已删除的消息失败', { id, error: failureText(failure) })
    return false
  }
}
