import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'

/** Messages that were deleted while this window was sending them, by the ids that they had here. */
const deleted = new Set<string>()

export const noteDeletedOnTheWay = (id: string): void => void deleted.add(id)
export const wasDeletedOnTheWay = (id: string | undefined): boolean => id !== undefined && deleted.has(id)

/**
 * The server may make a message whose deletion it has not heard of. `remove` deletes it there too; true when that has
 * worked. Where it fails, the message has to be shown again.
 */
export async function isTakenBack(id: string | undefined, remove: () => Promise<unknown>): Promise<boolean> {
  if (!wasDeletedOnTheWay(id)) return false
  try {
    await remove()
    return true
  } catch (failure) {
    appLogger.warn('[Messages] 撤下已删除的消息失败', { id, error: failureText(failure) })
    return false
  }
}
