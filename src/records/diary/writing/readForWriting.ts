import { waitAtMost } from '@/core/link/waitAtMost'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import type { AbandonedDraft } from '../../PageDrafts'
import { diaryDay } from '../cards/diaryDay'
import { readAbandonedDiaryDrafts, type DiaryDraft } from './diaryDrafts'
import { loadDiary, loadDiaryDay, type DiaryDay } from './loadDiaryDay'
import { storeAbandonedDiaries } from './storeAbandonedDiaries'
import type { DiaryWriterOptions } from './writerState'

const STORING_MS = 1_000

interface Beginning {
  /** Undefined if the diary or the day could not be loaded. */
  day?: DiaryDay
  /** The changes that an earlier page had not saved when it was closed. */
  left?: AbandonedDraft<DiaryDraft>
}

/** Loads what a page for writing begins with: the diary to edit, or a day with its jottings and its diary. */
export async function readForWriting({ editId, date, movedIds = [] }: DiaryWriterOptions): Promise<Beginning> {
  // Saves what closed tabs have left unsaved, because it may belong to the same diary.
  await waitAtMost(STORING_MS, storeAbandonedDiaries())
  const readDay = async () => {
    const { diary, ...day } = await loadDiaryDay(date)
    const isOfDay = diary && diaryDay(diary.date) === date && !movedIds.includes(diary.id)
    return isOfDay ? { ...day, diary } : day
  }
  const reading = editId ? loadDiary(editId).then((diary) => ({ notes: [], diary })) : readDay()
  const day = await reading.catch((failure: unknown) => {
    appLogger.error('[CreateDiary] Failed to load data', { error: failureText(failure) })
    return undefined
  })
  const isOwn = ({ draft: { diaryId, base, isJoining } }: AbandonedDraft<DiaryDraft>) =>
    editId ? diaryId === editId : (!diaryId || isJoining) && base.date === date
  return { day, left: (await readAbandonedDiaryDrafts()).find(isOwn) }
}
