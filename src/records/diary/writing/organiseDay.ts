import type { DiaryEntry } from '@/services/DiariesApi'
import { NotesApi } from '@/services/NotesApi'
import { loadDiaryDay } from './loadDiaryDay'

/** The running requests, by day. If the page of a day is left and opened again, it waits for the same request. */
const underWay = new Map<string, Promise<DiaryEntry>>()

export const isBeingOrganised = (date: string): boolean => underWay.has(date)

/**
 * Has the assistant write the day's diary from its jottings, or waits for the request that is already running. This
 * takes long, and the response may be lost. In that case, `find` checks whether the diary was written anyway.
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
