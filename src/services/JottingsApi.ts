import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { withLocalFallback } from '@/core/http/localFallback'
import { pathSegment } from '@/core/http/pathSegment'
import { queued } from '@/core/http/writes'
import { generateUuid } from '@/core/storage/generateUuid'
import { isLocalId } from '@/core/storage/localIds'
import { getCurrentUserId } from '@/localdata/currentUser'
import type { LocalNoteMessage } from '@/localdata/db'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { goalRepository } from '@/localdata/repositories/goalRepository'
import {
  noteMessageRepository,
  toLocalNoteMessage,
  type ServerMessage,
} from '@/localdata/repositories/noteMessageRepository'
import { withDatabaseTimeout } from '@/localdata/withDatabaseTimeout'
import { MessageApi } from './MessageApi'
import {
  changeRecord,
  keepCopy,
  mustExist,
  resolveRecord,
  applyPendingChanges,
  writeRecord,
  type CallOptions,
} from './recordCalls'

/** A message on the server whose `source` is "daily_note". */
export type NoteMessage = ServerMessage

export interface RecentNotes {
  /** The newest first. */
  messages: NoteMessage[]
  total: number
  /** Ids of jottings that this device still had, but that were deleted on another one. */
  removedIds: string[]
}

interface JottingInput {
  /** A repeated request with the same `clientId` creates no second jotting. */
  clientId?: string
  content: string
  /** When the jotting was written; now by default. */
  timestamp?: string
  goalId?: string
}

const JOTTING = 'daily_note'
const NOT_HERE = '本地缓存中不存在该随记'
const STORE_FAILED = '[MessageApi] 写入已保存随记的缓存失败'

/** The user's jottings, which are short notes. They can also be read and written offline. */
export const JottingsApi = {
  /** If the server can't be reached, the jotting is stored on this device and sent later. */
  async createText(body: JottingInput, { queueOffline = true } = {}): Promise<NoteMessage> {
    const goal = queueOffline && body.goalId ? await resolveRecord(goalRepository, body.goalId) : undefined
    const goalId = goal?.id ?? body.goalId
    const clientId = body.clientId ?? generateUuid()
    return writeRecord<NoteMessage, NoteMessage>(
      noteMessageRepository,
      {
        send: () => queued.post('/messages/text', { ...body, source: JOTTING, clientId, ...(goalId && { goalId }) }),
        store: (message, userId) => keepCopy(() => store([message], userId), STORE_FAILED),
        writeLocal: async (userId) =>
          fromLocalNoteMessage(
            await noteMessageRepository.createLocalMessage({
              userId,
              clientId,
              role: 'user',
              type: 'text',
              content: body.content,
              source: JOTTING,
              ...(goalId && { goalId }),
              timestamp: body.timestamp ? new Date(body.timestamp) : new Date(),
            }),
          ),
        refusal: '未登录，无法离线发送随记',
      },
      { serverOnly: !queueOffline, isLocal: goal?.isLocal },
    )
  },

  async getRecent(limit?: number, offset?: number, goalId?: string): Promise<RecentNotes> {
    const goal = goalId ? await resolveRecord(goalRepository, goalId) : undefined
    const page = { limit, offset, goalId: goal?.id }
    const readCopies = async () => {
      const notes = await readLocalPage(page)
      return notes?.total ? { ...notes, messages: notes.messages.map(fromLocalNoteMessage), removedIds: [] } : undefined
    }
    if (goal?.isLocal) return (await readCopies()) ?? { messages: [], total: 0, removedIds: [] }
    return withLocalFallback(() => readServerPage(page), readCopies)
  },

  /** The jottings on this device, which a screen can show before the server has answered. */
  async getCachedRecent(limit?: number, offset?: number, goalId?: string) {
    const notes = await readLocalPage({ limit, offset, goalId })
    const shown = notes?.messages.filter((row) => row.render || row.type === 'text') ?? []
    return shown.length ? { messages: shown.map(fromLocalNoteMessage), total: notes!.total } : null
  },

  /** Applies the edits that this device has not sent yet. */
  withUnsentEdits: <Shown extends { id: string }>(jottings: Shown[]): Promise<Shown[]> =>
    applyPendingChanges(noteMessageRepository, jottings, {
      show: (row) => fromLocalNoteMessage(row) as object as Shown,
      isMissing: () => false,
    }),

  /** The jotting that a link points to. A link that was created before the jotting was uploaded contains a local id. */
  async getNotesLinkTarget(id: string): Promise<NoteMessage | undefined> {
    if (!isLocalId(id)) return MessageApi.getById(id)
    const userId = getCurrentUserId()
    const row = userId ? await noteMessageRepository.getLocalLinkTarget(id, userId) : undefined
    return row && getCurrentUserId() === userId ? fromLocalNoteMessage(row) : undefined
  },

  /** Fails offline, unless the jotting exists only on this device. */
  async delete(id: string): Promise<void> {
    const ref = await resolveRecord(noteMessageRepository, id)
    if (ref.isLocal || isLocalId(ref.id)) return noteMessageRepository.deleteLocal(id)
    await refreshAfter(deleteOnce(`/messages/${pathSegment(ref.id)}`), noteMessageRepository.namespace)
    await keepCopy(() => noteMessageRepository.forget(id))
  },

  async updateContent(id: string, content: string, options: CallOptions = {}): Promise<NoteMessage> {
    // This device has no copy that could be changed, so the change can only go to the server.
    if (!options.serverOnly && !(await noteMessageRepository.locate(id))) return MessageApi.updateContent(id, content)
    return changeRecord<NoteMessage, NoteMessage, LocalNoteMessage>(
      noteMessageRepository,
      id,
      {
        send: async (serverId) => queued.patch(`/messages/${pathSegment(serverId)}/content`, { content }),
        store: (message, userId) => store([message], userId),
        writeLocal: async () =>
          fromLocalNoteMessage(mustExist(await noteMessageRepository.updateContentLocal(id, content), NOT_HERE)),
        refusal: NOT_HERE,
      },
      options,
    )
  },
}

interface PageRequest {
  limit?: number
  offset?: number
  goalId?: string
}

const store = (messages: NoteMessage[], userId: string, askedAt?: number): Promise<unknown> =>
  noteMessageRepository.importFromServer(
    messages.map((message) => toLocalNoteMessage(message, userId)),
    askedAt,
  )

async function readServerPage({ limit, offset, goalId }: PageRequest): Promise<RecentNotes> {
  const userId = getCurrentUserId()
  const askedAt = Date.now()
  let answer!: Omit<RecentNotes, 'removedIds'>
  const messages = await noteMessageRepository.readServer(async () => {
    answer = await apiClient.get('/messages/recent', { limit, offset, goalId: goalId || undefined })
    return answer.messages
  })
  let removedIds: string[] = []
  if (userId && getCurrentUserId() === userId) {
    const copying = keepCopy(async () => {
      await store(messages, userId, askedAt)
      if (offset) return
      const coversAll = (answer.total ?? answer.messages.length) <= answer.messages.length
      const request = { userId, goalId, serverMessages: answer.messages, coversAll, askedAt }
      removedIds = await noteMessageRepository.reconcileDeletedInServerPage(request)
    })
    await withDatabaseTimeout(copying)
  }
  const shown = await applyPendingChanges(noteMessageRepository, messages, {
    show: fromLocalNoteMessage,
    isListed: (row) => !goalId || row.goalId === goalId,
    isMissing: (row) => !offset && !row.serverId,
  })
  const total = (answer.total ?? answer.messages.length) + shown.length - answer.messages.length
  return { ...answer, total, messages: shown, removedIds }
}

async function readLocalPage({ limit = 50, offset = 0, goalId }: PageRequest) {
  const userId = getCurrentUserId()
  return userId ? noteMessageRepository.getRecentMessages(userId, { limit, offset, goalId }) : undefined
}

function fromLocalNoteMessage({ id, role, type, content, source, goalId, ...row }: LocalNoteMessage): NoteMessage {
  const own = {
    clientId: row.clientId,
    role,
    source: source || JOTTING,
    goalId,
    timestamp: row.timestamp.toISOString(),
    createdAt: row.createdAt.toISOString(),
  }
  if (!row.render) return { ...own, id, type: 'text', content: content ?? '' }
  const render = row.render as NoteMessage
  return { ...render, ...own, type: render.type ?? type, content: content ?? render.content }
}
