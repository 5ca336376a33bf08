import { mapInPieces } from '@/core/activity/mapInPieces'
import { appLogger } from '@/core/log/appLogger'
import { getCurrentUserId } from '@/localdata/currentUser'
import type { SyncFields } from '@/localdata/db'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { diaryRepository, toLocalDiary } from '@/localdata/repositories/diaryRepository'
import { goalRepository, toLocalGoal } from '@/localdata/repositories/goalRepository'
import { noteMessageRepository, toLocalNoteMessage } from '@/localdata/repositories/noteMessageRepository'
import type { SyncedRepository } from '@/localdata/repositories/SyncedRepository'
import { toLocalTag } from '@/localdata/repositories/TagRepository'
import { todoRepository, toLocalTodo } from '@/localdata/repositories/todoRepository'
import { DiariesApi, STAR_INSIGHT_TAG } from '@/services/DiariesApi'
import { GoalsApi } from '@/services/GoalsApi'
import { MessageApi, type NoteMessage } from '@/services/MessageApi'
import { TagsApi } from '@/services/TagsApi'
import { TodosApi } from '@/services/TodosApi'
import { SERVER_ONLY } from './push/pushRecord'
import { tagRepository } from './push/pushTag'

const NOTES_LIMIT = 200
const ALL_DAYS = ['2000-01-01', '2100-12-31'] as const

/** Takes over the server's records of a user. One kind that fails ends the pull; what came before stays. */
export async function pullFromServer(userId: string): Promise<void> {
  const pullAll = <Record, Row>(read: () => Promise<Record[]>, toRow: (record: Record, userId: string) => Row) => {
    return async () => mapInPieces(await read(), (record) => toRow(record, userId))
  }
  const mirror = async <Row extends SyncFields>(
    repository: SyncedRepository<Row>,
    ...list: Parameters<SyncedRepository<Row>['mirrorServer']>
  ) => {
    if (await repository.mirrorServer(...list)) recordsChanged(repository.namespace)
  }
  await Promise.all([
    mirror(
      diaryRepository,
      pullAll(() => DiariesApi.getAll(undefined, undefined, SERVER_ONLY), toLocalDiary),
      ({ tags }) => !tags.includes(STAR_INSIGHT_TAG),
    ),
    mirror(
      goalRepository,
      pullAll(() => GoalsApi.getAll(SERVER_ONLY), toLocalGoal),
    ),
    mirror(tagRepository, pullAll(TagsApi.getAll, toLocalTag)),
    mirror(
      todoRepository,
      pullAll(() => TodosApi.getAllByRange(...ALL_DAYS, SERVER_ONLY), toLocalTodo),
    ),
    pullNotes(userId),
  ])
}

/** The server lists the latest only. */
async function pullNotes(userId: string): Promise<void> {
  const askedAt = Date.now()
  let listed: NoteMessage[] = []
  const notes = await noteMessageRepository.readServer(
    async () => (listed = await MessageApi.list({ source: 'daily_note', limit: NOTES_LIMIT })),
  )
  if (getCurrentUserId() !== userId) return
  await noteMessageRepository.importFromServer(
    notes.map((note) => toLocalNoteMessage(note, userId)),
    askedAt,
  )
  try {
    await noteMessageRepository.reconcileDeletedInServerPage({
      userId,
      serverMessages: listed.map(({ id, timestamp }) => ({ id, timestamp })),
      coversAll: listed.length < NOTES_LIMIT,
      askedAt,
    })
  } catch (failure) {
    appLogger.warn('[Sync] Note cache reconcile failed (ignored)', { error: String(failure) })
  }
}
