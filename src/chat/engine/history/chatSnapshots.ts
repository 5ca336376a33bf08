import type { Table } from 'dexie'
import { db, type ChatSnapshot } from '@/localdata/db'
import { currentChatUserId } from './currentChatUserId'
import { collectEmbeddedParts, restoreEmbeddedParts, type EmbeddedParts } from './embeddedParts'

interface StoredSnapshot extends ChatSnapshot {
  /** Rows of earlier releases have none. */
  embedded?: EmbeddedParts
}

const snapshots = db.chatSnapshots as Table<StoredSnapshot, string>

/** The device's own copy of a conversation, for the time before the server answers and without a link. */
export async function readChatSnapshot(key: string, userId: string): Promise<ChatSnapshot | undefined> {
  const row = await snapshots.get(key)
  if (row?.userId !== userId) return undefined
  // Whoever has signed in meanwhile must not find another's cards.
  if (row.embedded && currentChatUserId() === userId) restoreEmbeddedParts(row.embedded)
  return row
}

export async function writeChatSnapshot(row: ChatSnapshot): Promise<void> {
  await snapshots.put({ ...row, embedded: collectEmbeddedParts(row.messages) })
}

/**
 * For a conversation that the device has no copy of. From then on the chat keeps its copy itself: there are words in it
 * that the server doesn't have.
 */
export const writeFirstChatSnapshot = (row: ChatSnapshot): Promise<void> =>
  db.transaction('rw', snapshots, async () => {
    const known = await snapshots.get(row.key)
    if (known?.userId !== row.userId) await writeChatSnapshot(row)
  })

export const deleteChatSnapshot = (key: string): Promise<void> => snapshots.delete(key)
