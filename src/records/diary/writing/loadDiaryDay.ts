import { isNotFound } from '@/core/http/ApiError'
import { isNetworkClassError } from '@/core/http/classifyError'
import { waitAtMost } from '@/core/link/waitAtMost'
import { diaryRepository } from '@/localdata/repositories/diaryRepository'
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

/** The page waits no longer for a silent server: then writing begins with what the device has. */
const PATIENCE_MS = 8_000

/** A diary that is to be changed. */
export async function loadDiary(id: string): Promise<DiaryEntry> {
  const asked = DiariesApi.getById(id)
  return (await waitAtMost(PATIENCE_MS, asked)) ?? (await DiariesApi.getCopy(id)) ?? asked
}

/** What there is of a day: its jottings, and its diary in the version that counts on this device. */
export async function loadDiaryDay(date: string): Promise<DiaryDay> {
  let answer: DayAnswer = {}
  const ask = async () => {
    answer = await NotesApi.getByDate<DayAnswer>(date).catch((failure: unknown): DayAnswer => {
      if (isNetworkClassError(failure) || isNotFound(failure)) return {}
      throw failure
    })
    return answer.diary ? [answer.diary] : []
  }
  // One that was deleted on this device may still stand at the server.
  const [diary] = (await waitAtMost(PATIENCE_MS, diaryRepository.readServer(ask))) ?? []
  const { notes, images } = answer
  // Read by itself the diary has what was changed here and still waits for its sending.
  const own = diary
    ? ((await DiariesApi.getPendingByDate(date)) ?? (await loadDiary(diary.id).catch(() => diary)))
    : await DiariesApi.getCachedByDate(date)
  // Without its recording a private one would stand there as a text, with all its words.
  const jottings = (notes ?? []).filter(({ privacyLocked }) => !privacyLocked).map(noteToJotting)
  const noteOf = (photoId: string) =>
    jottings.find(({ imageFileId, imageFileIds = [] }) => [imageFileId, ...imageFileIds].includes(photoId))?.id
  const photos = (images ?? []).map((photo) => ({ ...photo, noteId: noteOf(photo.id) }))
  return { notes: jottings, diary: own ?? undefined, photos }
}
