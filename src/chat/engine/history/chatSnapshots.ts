import type { Table } from 'dexie'
import type { ChatSnapshot } from '@/localdata/db'
import { currentChatUserId } from './currentChatUserId'
import { collectEmbeddedParts, restoreEmbeddedParts, type EmbeddedParts } from './embeddedParts'

interface StoredSnapshot extends ChatSnapshot {
  /** Rows of earlier releases have none. */
  embedded?: EmbeddedParts
}

/** Its code comes after the composer, which takes text without it. */
async function openSnapshots() {
  const { db } = await import('@/localdata/db')
  return { db, snapshots: db.chatSnapshots as Table<StoredSnapshot, string> }
}

/** The device's own copy of a conversation, for the time before the server answers and without a link. */
export async function readChatSnapshot(key: string, userId: string): Promise<ChatSnapshot | undefined> {
  const { snapshots } = await openSnapshots()
  const row = await snapshots.get(key)
  if (row?.userId !== userId) return undefined
  // Another user may have signed in meanwhile, and must not find these cards.
  if (row.embedded && currentChatUserId() === userId) restoreEmbeddedParts(row.embedded)
  return row
}

const withEmbedded = (row: ChatSnapshot): StoredSnapshot => ({ ...row, embedded: collectEmbeddedParts(row.messages) })

/** After a sign-out the device is cleared already. */
const isStillTheirs = ({ userId }: ChatSnapshot): boolean => currentChatUserId() === userId

export async function writeChatSnapshot(row: ChatSnapshot): Promise<void> {
  const whole = withEmbedded(row)
  const { snapshots } = await openSnapshots()
  // Without a transaction of its own: it would begin after the reading of a chat that is opened again at once.
  if (isStillTheirs(row)) await snapshots.put(whole)
}

/**
 * For a conversation that the device has no copy of. From then on the chat keeps its copy itself: there are words in it
 * that the server doesn't have.
 */
export async function writeFirstChatSnapshot(row: ChatSnapshot): Promise<void> {
  const { db, snapshots } = await openSnapshots()
  await db.transaction('rw', snapshots, async () => {
    const known = await snapshots.get(row.key)
    if (isStillTheirs(row) && known?.userId !== row.userId) await snapshots.put(withEmbedded(row))
  })
}

export async function deleteChatSnapshot(key: string): Promise<void> {
  const { snapshots } = await openSnapshots()
  await snapshots.delete(key)
}
