import { isNotFound } from '@/core/http/ApiError'
import { isNetworkClassError } from '@/core/http/classifyError'
import { waitAtMost } from '@/core/link/waitAtMost'
import { diaryRepository } from '@/localdata/repositories/diaryRepository'
import { DiariesApi, type DiaryEntry } from '@/services/DiariesApi'
import { JottingsApi } from '@/services/JottingsApi'
import { NotesApi } from '@/services/NotesApi'
import type { Jotting } from '../jottings/list/jotting'
import type { DiaryPhoto } from '../reading/diaryPhotos'
import type { DiaryFormPhoto } from './diaryForm'
import { noteToJotting, type DayNote } from './notes/dayNotes'

export interface DiaryDay {
  notes: Jotting[]
  diary?: DiaryEntry
  /** The photos of the day's jottings. A new diary of this day begins with them. */
  photos?: DiaryFormPhoto[]
}

interface DayAnswer {
  notes?: DayNote[] | null
  diary?: DiaryEntry | null
  images?: DiaryPhoto[] | null
}

/** If the server hasn't responded after this time, the user begins to write with the data on this device. */
const PATIENCE_MS = 8_000

/** Loads a diary for editing. If the server takes too long, this device's copy is used. */
export async function loadDiary(id: string): Promise<DiaryEntry> {
  const asked = DiariesApi.getById(id)
  return (await waitAtMost(PATIENCE_MS, asked)) ?? (await DiariesApi.getCopy(id)) ?? asked
}

/**
 * Leaves out private jottings. For a private voice message the server only removes the recording, so its transcription
 * would be shown as text.
 */
const jottingsOf = ({ notes }: DayAnswer): Promise<Jotting[]> =>
  JottingsApi.withUnsentEdits((notes ?? []).filter(({ privacyLocked }) => !privacyLocked).map(noteToJotting))

export const loadDayNotes = async (date: string) => jottingsOf(await NotesApi.getByDate<DayAnswer>(date))

/** Loads the jottings of a day and its diary, with the changes that were not sent yet. */
export async function loadDiaryDay(date: string): Promise<DiaryDay> {
  let answer: DayAnswer = {}
  const ask = async () => {
    answer = await NotesApi.getByDate<DayAnswer>(date).catch((failure: unknown): DayAnswer => {
      if (isNetworkClassError(failure) || isNotFound(failure)) return {}
      throw failure
    })
    return answer.diary ? [answer.diary] : []
  }
  // `readServer` leaves out a diary that was deleted on this device, if the server still has it.
  const [diary] = (await waitAtMost(PATIENCE_MS, diaryRepository.readServer(ask))) ?? []
  // `diary` is the server's version. `own` also has the changes that this device has not sent yet.
  const own = diary
    ? ((await DiariesApi.getPendingByDate(date)) ?? (await loadDiary(diary.id).catch(() => diary)))
    : await DiariesApi.getCachedByDate(date)
  const jottings = await jottingsOf(answer)
  const noteOf = (photoId: string) =>
    jottings.find(({ imageFileId, imageFileIds = [] }) => [imageFileId, ...imageFileIds].includes(photoId))?.id
  const photos = (answer.images ?? []).map((photo) => ({ ...photo, noteId: noteOf(photo.id) }))
  return { notes: jottings, diary: own ?? undefined, photos }
}
