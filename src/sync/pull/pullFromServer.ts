import { appLogger } from '@/core/log/appLogger'
import { getCurrentUserId } from '@/localdata/currentUser'
import { db } from '@/localdata/db'
import { DIARY_FIELDS, diaryRepository, toLocalDiary } from '@/localdata/repositories/diaryRepository'
import { GOAL_FIELDS, goalRepository, toLocalGoal } from '@/localdata/repositories/goalRepository'
import { noteMessageRepository, toLocalNoteMessage } from '@/localdata/repositories/noteMessageRepository'
import { toLocalTag } from '@/localdata/repositories/TagRepository'
import { TODO_FIELDS, todoRepository, toLocalTodo } from '@/localdata/repositories/todoRepository'
import { STAR_INSIGHT_TAG } from '@/services/DiariesApi'
import type { NoteMessage } from '@/services/JottingsApi'
import { MessageApi } from '@/services/MessageApi'
import { recordLists } from '@/services/recordLists'
import { tagRepository } from '../push/pushTag'
import { mirrorList } from './mirrorList'

const NOTES_LIMIT = 200

/** Copies the user's records from the server. Fails if one kind of record fails, but keeps what was already copied. */
export async function pullFromServer(userId: string): Promise<void> {
  await Promise.all([
    mirrorList(userId, {
      repository: diaryRepository,
      table: db.diaries,
      open: recordLists.diaries,
      toRow: toLocalDiary,
      fields: Object.keys(DIARY_FIELDS),
      isListed: ({ tags }) => !tags.includes(STAR_INSIGHT_TAG),
    }),
    mirrorList(userId, {
      repository: goalRepository,
      table: db.goals,
      open: recordLists.goals,
      toRow: toLocalGoal,
      fields: Object.keys(GOAL_FIELDS),
    }),
    mirrorList(userId, {
      repository: tagRepository,
      table: db.tags,
      open: recordLists.tags,
      toRow: toLocalTag,
      fields: [],
    }),
    mirrorList(userId, {
      repository: todoRepository,
      table: db.todos,
      open: recordLists.todos,
      toRow: toLocalTodo,
      fields: TODO_FIELDS,
    }),
    pullNotes(userId),
  ])
}

/** Copies only the latest jottings, at most `NOTES_LIMIT`. */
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
