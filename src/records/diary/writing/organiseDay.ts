import type { DiaryEntry } from '@/services/DiariesApi'
import { NotesApi } from '@/services/NotesApi'
import { loadDiaryDay } from './loadDiaryDay'

/** Days whose diary the assistant is making. Their pages may be left and opened again meanwhile. */
const underWay = new Map<string, Promise<DiaryEntry>>()

export const isBeingOrganised = (date: string): boolean => underWay.has(date)

/**
 * Has the assistant make the day's diary of its jottings, or waits for the one that it is making. That takes long, and the
 * answer may be lost: writing on by hand would then make a second diary.
 */
export function organiseDay(date: string, isKnown: (diary: DiaryEntry) => boolean): Promise<DiaryEntry> {
  const find = async () => {
    const { diary } = await loadDiaryDay(date)
    return diary && !isKnown(diary) ? diary : undefined
  }
  const organising =
    underWay.get(date) ?? NotesApi.summarize<DiaryEntry>(date, find).finally(() => underWay.delete(date))
  underWay.set(date, organising)
  return organising
}
