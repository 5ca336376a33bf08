import Dexie from 'dexie'
import { db, SyncStatus, type LocalNoteMessage } from '../db'
import type { NewRow } from './LocalRepository'
import type { ServerRow } from './mergeServerRow'
import { isSince, SyncedRepository } from './SyncedRepository'

/** A message as the server sends it. Its data for files, places and cards are stored unchanged. */
export interface ServerMessage {
  id: string
  source?: string
  role?: string
  type: string
  content?: string | null
  goalId?: string | null
  timestamp: string
  createdAt?: string
  clientId?: string
  updatedAt?: string
  [field: string]: unknown
}

interface ServerPage {
  userId: string
  goalId?: string
  serverMessages: { id: string; timestamp: string }[]
  /** The page is the complete list: messages missing in it were deleted. */
  coversAll: boolean
  /** When the page was requested. It may lack messages written after that. */
  askedAt?: number
}

class NoteMessageRepository extends SyncedRepository<LocalNoteMessage> {
  protected override linkKey(userId: string, localId: string): string {
    return `note-link:${userId}:${localId}`
  }

  createLocalMessage = (fields: NewRow<LocalNoteMessage>) => this.createLocal(fields)
  updateContentLocal = (id: string, content: string) => this.updateLocal(id, { content })
  deleteLocal = (id: string) => this.delete(id)

  /** The jotting that a link with a local id refers to, also after the jotting got its server id. */
  async getLocalLinkTarget(localId: string, userId: string): Promise<LocalNoteMessage | undefined> {
    const row = await db.transaction('r', db.noteMessages, db.syncMetadata, db.syncQueue, async () =>
      this.find(localId),
    )
    return row?.userId === userId ? row : undefined
  }

  async getRecentMessages(
    userId: string,
    { goalId, limit, offset }: { goalId?: string; limit: number; offset: number },
  ): Promise<{ messages: LocalNoteMessage[]; total: number }> {
    const index = goalId ? '[userId+goalId+timestamp]' : '[userId+timestamp]'
    const start = goalId ? [userId, goalId] : [userId]
    const { rows, total } = await this.readPage(
      () => this.table.where(index).between([...start, Dexie.minKey], [...start, Dexie.maxKey], true, true),
      {
        name: start.join(),
        limit,
        offset,
        isInRange: (row) => row.userId === userId && (!goalId || row.goalId === goalId),
      },
    )
    return { messages: rows, total }
  }

  /** Messages without a time of change are always treated as new. */
  protected override serverTimeOf = ({ render }: ServerRow<LocalNoteMessage>): number | undefined =>
    Date.parse(String(render?.updatedAt)) || undefined

  /** Removes jottings that a page from the server lacks, because they were deleted there. Returns their ids. */
  reconcileDeletedInServerPage({
    userId,
    goalId,
    serverMessages,
    coversAll,
    askedAt = Infinity,
  }: ServerPage): Promise<string[]> {
    const ids = new Set(serverMessages.map((message) => message.id))
    const times = serverMessages.map((message) => Date.parse(message.timestamp)).filter((time) => !Number.isNaN(time))
    const earliest = Math.min(...times)
    // The page has the newest messages. If a message is later than the earliest of them, but not in the page, it was
    // deleted.
    const isCovered = (time: number) => coversAll || time >= earliest
    return this.changeCopies(async () => {
      const stale = await this.table
        .where('userId')
        .equals(userId)
        .and((row) => row.syncStatus === SyncStatus.SYNCED && (!goalId || row.goalId === goalId))
        .and((row) => !isSince(askedAt, row.storedAt))
        .and((row) => !ids.has(row.id) && !ids.has(row.serverId ?? row.id) && isCovered(row.timestamp.getTime()))
        .toArray()
      await this.table.bulkDelete(stale.map((row) => row.id))
      return stale.map((row) => row.serverId ?? row.id)
    })
  }
}

export const noteMessageRepository = new NoteMessageRepository(db.noteMessages, 'noteMessage', 'notes')

export function toLocalNoteMessage(message: ServerMessage, userId: string): ServerRow<LocalNoteMessage> {
  const timestamp = new Date(message.timestamp)
  const stated = new Date(message.createdAt ?? NaN)
  const createdAt = Number.isNaN(stated.getTime()) ? timestamp : stated
  return {
    id: message.id,
    ...(message.clientId && { clientId: message.clientId }),
    userId,
    role: message.role ?? 'user',
    type: message.type,
    content: message.content || undefined,
    // Included even if undefined, to overwrite the goal of an existing row.
    goalId: message.goalId || undefined,
    timestamp,
    source: message.source ?? 'daily_note',
    render: message,
    createdAt,
    updatedAt: createdAt,
  }
}
