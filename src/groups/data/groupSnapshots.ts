import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { getDataOwner } from '@/localdata/currentUser'
import { db } from '@/localdata/db'
import type { GroupMessage } from '@/services/GroupsApi'
import type { LoadedMessages } from './groupMessages'

export const KEPT_MESSAGES = 50

/** Stores the newest messages of a group on the device, to show them offline and before the server responds. */
export async function writeGroupSnapshot(groupId: string, userId: string, held: LoadedMessages): Promise<void> {
  // No copy may be left on the device after the user has signed out.
  if (getDataOwner() !== userId) return
  const messages = held.messages.slice(-KEPT_MESSAGES)
  const isCut = messages.length < held.messages.length
  const { cursor, hasMore } = isCut ? { cursor: messages[0]!.id, hasMore: true } : held
  const row = { key: groupId, userId, groupId, messages: [...messages], cursor, hasMore, updatedAt: new Date() }
  try {
    await db.groupSnapshots.put(row)
  } catch (failure) {
    appLogger.warn('[Groups] 写入群消息本地快照失败（忽略）', { error: failureText(failure) })
  }
}

export async function readGroupSnapshot(groupId: string, userId: string): Promise<LoadedMessages | undefined> {
  if (!userId) return undefined
  try {
    const row = await db.groupSnapshots.get(groupId)
    if (row?.userId !== userId || !row.messages.length) return undefined
    return { messages: row.messages as GroupMessage[], cursor: row.cursor, hasMore: row.hasMore }
  } catch (failure) {
    appLogger.warn('[Groups] 读取群消息本地快照失败（忽略）', { error: failureText(failure) })
    return undefined
  }
}

export const deleteGroupSnapshot = (groupId: string): Promise<void> => db.groupSnapshots.delete(groupId)
