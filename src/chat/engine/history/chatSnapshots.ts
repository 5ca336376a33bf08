import type { Table } from 'dexie'
import type { ChatSnapshot } from '@/localdata/db'
import { currentChatUserId } from './currentChatUserId'
import { collectEmbeddedParts, restoreEmbeddedParts, type EmbeddedParts } from './embeddedParts'

interface StoredSnapshot extends ChatSnapshot {
  /** Missing in rows that earlier releases have written. */
  embedded?: EmbeddedParts
}

/** Loads the database code lazily, so that the user can already type in the composer before it has arrived. */
async function openSnapshots() {
  const { db } = await import('@/localdata/db')
  return { db, snapshots: db.chatSnapshots as Table<StoredSnapshot, string> }
}

/** Reads the stored copy of a conversation. It is shown while offline and until the server responds. */
export async function readChatSnapshot(key: string, userId: string): Promise<ChatSnapshot | undefined> {
  const { snapshots } = await openSnapshots()
  const row = await snapshots.get(key)
  if (row?.userId !== userId) return undefined
  // Another user may have signed in meanwhile, and must not find these cards.
  if (row.embedded && currentChatUserId() === userId) restoreEmbeddedParts(row.embedded)
  return row
}

const withEmbedded = (row: ChatSnapshot): StoredSnapshot => ({ ...row, embedded: collectEmbeddedParts(row.messages) })

/** False after a sign-out, which deletes the device's data. Nothing of this user may be written after that. */
const isStillTheirs = ({ userId }: ChatSnapshot): boolean => currentChatUserId() === userId

export async function writeChatSnapshot(row: ChatSnapshot): Promise<void> {
  const whole = withEmbedded(row)
  const { snapshots } = await openSnapshots()
  // No explicit transaction: it would start later, and a chat that is reopened at once would read the old copy.
  if (isStillTheirs(row)) await snapshots.put(whole)
}

/**
 * Stores a copy of a conversation only if the device has none. An existing copy is updated by the chat itself, and may
 * contain messages that the server doesn't have.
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
