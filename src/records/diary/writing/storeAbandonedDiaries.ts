import { isNotFound } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { generateUuid } from '@/core/storage/generateUuid'
import { DiariesApi, type DiaryEntry } from '@/services/DiariesApi'
import { SyncEngine } from '@/sync/SyncEngine'
import type { AbandonedDraft } from '../../PageDrafts'
import { showWrittenDiary, withPhotoSizes } from '../list/diaryCaches'
import { diaryDrafts, readAbandonedDiaryDrafts, type DiaryDraft } from './diaryDrafts'
import { baseOfSent, newDiary, patchOf, readForm, restoreUnsaved, type DiaryForm } from './diaryForm'
import { loadDiaryDay } from './loadDiaryDay'
import { isBeingOrganised } from './organiseDay'
import { replaceLocalPhotoIds } from './photos/replaceLocalPhotoIds'

let storing: Promise<void> = Promise.resolve()

/** Turns the drafts of closed pages into diaries on this device, which are listed at once and then sent. */
export function storeAbandonedDiaries(): Promise<void> {
  storing = storing.then(storeAll)
  return storing
}

/** A new diary needs text. A draft with only a mood or photos is kept until the user opens the same day again. */
const isDiary = ({ draft: { diaryId, form } }: AbandonedDraft<DiaryDraft>): boolean =>
  !!(diaryId || form.content.trim())

/** The draft belongs to a diary that the assistant is still writing. */
const isAwaited = ({ draft }: AbandonedDraft<DiaryDraft>): boolean => isBeingOrganised(draft.base.date)

/**
 * Counts the diaries with changes that exist only as drafts on this device, including diaries that the assistant is still
 * writing.
 */
export async function countAbandonedDiaries(): Promise<number> {
  const diaries = [...(await readAbandonedDiaryDrafts()), ...diaryDrafts.readAll()].filter(isDiary)
  return new Set(diaries.map(({ draft }) => draft.clientId)).size
}

async function storeAll(): Promise<void> {
  let hasStored = false
  for (const { draft, drop } of (await readAbandonedDiaryDrafts()).filter((left) => isDiary(left) && !isAwaited(left)))
    try {
      const diary = await storeDraft(draft)
      if (diary) void showWrittenDiary(withPhotoSizes(diary, draft.form.images))
      drop()
      hasStored = true
    } catch (failure) {
      appLogger.warn('[CreateDiary] Failed to store what was left unsaved', { error: failureText(failure) })
    }
  if (hasStored) void SyncEngine.sync()
}

/** Returns undefined if the user has deleted the diary after the last change. */
async function storeDraft(draft: DiaryDraft): Promise<DiaryEntry | undefined> {
  const { form, base, diaryId, clientId, sent, writtenAt } = draft
  // The assistant was writing this diary when the page was closed. Its text is only on the server, so the diary is
  // loaded from there.
  const organised = draft.isJoining && (await loadDiaryDay(base.date)).diary
  if (organised && (!diaryId || organised.id === diaryId)) return addChanges(organised, form, base)
  if (diaryId)
    try {
      return await addChanges(await findDiary(diaryId), form, base)
    } catch (failure) {
      if (!isNotFound(failure)) throw failure
      if (writtenAt && (await DiariesApi.wasDeletedSince(writtenAt, diaryId))) return undefined
      // Another device has deleted the diary while it was being written here, so the text becomes a new diary. The
      // closed page may have created that diary already. The same `clientId` prevents a second one.
      return DiariesApi.create(newDiary(form, writtenAt ? clientId : generateUuid()), { isLocal: true })
    }
  const first = sent ?? form
  const diary = await DiariesApi.create(newDiary(first, clientId), { isLocal: true, mayHaveArrived: !!sent })
  return addChanges(diary, form, baseOfSent(diary, first, base))
}

/**
 * The diary as this device has it, with changes that were not sent yet. If the device has no copy, it comes from the
 * server.
 */
export const findDiary = async (id: string): Promise<DiaryEntry> =>
  (await DiariesApi.getCopy(id)) ?? (await DiariesApi.getById(id))

async function addChanges(diary: DiaryEntry, form: DiaryForm, base: DiaryForm): Promise<DiaryEntry> {
  const stored = readForm(diary, form.date)
  const named = await replaceLocalPhotoIds(stored, form, base)
  const patch = patchOf(restoreUnsaved(stored, named(form), named(base)), stored)
  return Object.keys(patch).length ? DiariesApi.update(diary.id, patch, { isLocal: true }) : diary
}
