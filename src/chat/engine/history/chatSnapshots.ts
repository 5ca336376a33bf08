import { db, type ChatSnapshot } from '@/localdata/db'

/** The device's own copy of a conversation, for the time before the server answers and without a link. */
export async function readChatSnapshot(key: string, userId: string): Promise<ChatSnapshot | undefined> {
  const row = await db.chatSnapshots.get(key)
  return row?.userId === userId ? row : undefined
}

export async function writeChatSnapshot(row: ChatSnapshot): Promise<void> {
  await db.chatSnapshots.put(row)
}

export const deleteChatSnapshot = (key: string): Promise<void> => db.chatSnapshots.delete(key)
