import { ApiError } from '@/core/http/ApiError'
import { isNetworkClassError } from '@/core/http/classifyError'
import { DiariesApi, type DiaryEntry } from '@/services/DiariesApi'
import { NotesApi } from '@/services/NotesApi'
import type { Jotting } from '../jottings/list/jotting'
import type { DiaryPhoto } from '../reading/diaryPhotos'
import type { DiaryFormPhoto } from './diaryForm'
import { noteToJotting, type DayNote } from './notes/dayNotes'

export interface DiaryDay {
  notes: Jotting[]
  diary?: DiaryEntry
  /** Photos of its jottings, for a diary that is still to be written. */
  photos?: DiaryFormPhoto[]
}

interface DayAnswer {
  notes?: DayNote[] | null
  diary?: DiaryEntry | null
  images?: DiaryPhoto[] | null
}

/** What there is of a day: its jottings, and its diary in the version that counts on this device. */
export async function loadDiaryDay(date: string): Promise<DiaryDay> {
  const { notes, diary, images }: DayAnswer = await NotesApi.getByDate<DayAnswer>(date).catch((failure: unknown) => {
    if (isNetworkClassError(failure) || (failure instanceof ApiError && failure.status === 404)) return {}
    throw failure
  })
  // Read by itself the diary has what was changed here and still waits for its sending.
  const own = diary
    ? ((await DiariesApi.getPendingByDate(date)) ?? (await DiariesApi.getById(diary.id).catch(() => diary)))
    : await DiariesApi.getCachedByDate(date)
  const jottings = (notes ?? []).map(noteToJotting)
  const noteOf = (photoId: string) =>
    jottings.find(({ imageFileId, imageFileIds = [] }) => [imageFileId, ...imageFileIds].includes(photoId))?.id
  const photos = (images ?? []).map((photo) => ({ ...photo, noteId: noteOf(photo.id) }))
  return { notes: jottings, diary: own ?? undefined, photos }
}
