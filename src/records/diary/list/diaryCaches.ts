import { create } from 'zustand'
import { endsWithSession } from '@/core/session/sessionEnd'
import { isLocalId } from '@/core/storage/localIds'
import { writeLocalFirstAndNotify } from '@/localdata/queryCache/localFirst'
import type { PagedListConfig } from '@/localdata/queryCache/PagedList'
import { deleteQueryCacheEntry } from '@/localdata/queryCache/queryCacheStore'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'
import { changeInCopies } from '@/localdata/queryCache/takeOutOfCopies'
import { DiariesApi, type DiaryEntry, type DiaryPage } from '@/services/DiariesApi'
import { useDeletedDiariesStore } from '../cards/deletedDiaries'
import { diaryDay } from '../cards/diaryDay'
import type { DiaryPhoto } from '../reading/diaryPhotos'

export const diaryDetailKey = (id: string): QueryKey => ['diaries', 'detail', { id }]

/** The server doesn't say how large a photo is that has just gone up, and the list would move once it does. */
export function withPhotoSizes(diary: DiaryEntry, known: readonly DiaryPhoto[]): DiaryEntry {
  const images = diary.images?.map((image) => {
    const { width, height } = known.find(({ id }) => id === image.id) ?? {}
    return { ...image, width: image.width ?? width, height: image.height ?? height }
  })
  return { ...diary, images }
}

/** What waits on this device stands first, and is in no count of the server's. */
function toListPage({ data, total, page, limit, hasMore }: DiaryPage) {
  const counted = total - data.filter(({ id }) => isLocalId(id)).length
  return { items: data, total: counted, totalPages: hasMore ? Math.ceil(counted / limit) : page }
}

/** All diaries, the newest day first. This device's own records are the copies: what was written on it is among them. */
export const DIARIES: PagedListConfig<DiaryEntry> = {
  domain: 'diaries',
  op: 'list',
  pageSize: 20,
  getId: ({ id }) => id,
  renew: (shown, fresh) => withPhotoSizes(fresh, shown.images ?? []),
  fetchPage: async (page, pageSize) => {
    const answer = await DiariesApi.getPage(page, pageSize)
    useDeletedDiariesStore.getState().markAsLiving(answer.data.map(({ id }) => id))
    return toListPage({ ...answer, data: answer.data.map(withWordsOnTheWay) })
  },
  readCopy: async (page, pageSize) => {
    const copy = await DiariesApi.getCopiedPage(page, pageSize)
    return copy ? { payload: toListPage(copy), savedAt: Date.now() } : null
  },
}

/** Written here, and not heard of from the server yet: over a slow link the list would lack them for seconds. */
export const useWrittenDiaries = create<{ written: readonly DiaryEntry[] }>()(() => ({ written: [] }))
endsWithSession(useWrittenDiaries)

const forgetWritten = (isOld: (diary: DiaryEntry) => boolean): void =>
  useWrittenDiaries.setState(({ written }) => ({ written: written.filter((diary) => !isOld(diary)) }))

const isSame = (one: DiaryEntry, other: DiaryEntry): boolean =>
  one.id === other.id || (!!one.clientId && one.clientId === other.clientId)

/** The list still has it as it was before the server gave it a name. */
const isFirstForm = (listed: DiaryEntry, written: DiaryEntry): boolean =>
  isSame(listed, written) && isLocalId(listed.id) && !isLocalId(written.id)

/** The list has them now. Kept on, they would outlive their deletion on another device. */
export function forgetListed(diaries: readonly DiaryEntry[]): void {
  const isListed = (diary: DiaryEntry) => diaries.some((each) => isSame(each, diary) && !isFirstForm(each, diary))
  if (useWrittenDiaries.getState().written.some(isListed)) forgetWritten(isListed)
}

/** The list with what was written since it was read. */
export function withWritten(
  diaries: readonly DiaryEntry[],
  written: readonly DiaryEntry[],
  hasMore: boolean,
): readonly DiaryEntry[] {
  const listed = diaries.map((each) => written.find((diary) => isFirstForm(each, diary)) ?? each)
  const missing = written.filter((diary) => !listed.some((each) => isSame(each, diary)))
  return missing.reduceRight((list, diary) => {
    const day = diaryDay(diary.date)
    const at = list.findIndex((each) => diaryDay(each.date) <= day)
    // An old day belongs to a page that is still to come.
    if (at < 0 && hasMore) return list
    const place = at < 0 ? list.length : at
    return [...list.slice(0, place), diary, ...list.slice(place)]
  }, listed)
}

/** What pages that were left are still saving, by diary: over a slow link the server answers with the older words. */
const onTheWay = new Map<string, Partial<DiaryEntry>>()

export async function showWhileSaving(id: string, changes: Partial<DiaryEntry>, saving: Promise<unknown>) {
  onTheWay.set(id, changes)
  await changeInCopies('diaries', id, () => changes)
  await saving
  if (onTheWay.get(id) === changes) onTheWay.delete(id)
}

export const withWordsOnTheWay = <Diary extends { id: string }>(diary: Diary): Diary => ({
  ...diary,
  ...onTheWay.get(diary.id),
})

/** A diary was written here. Every screen shows it without asking, with a link or without one. */
export async function showWrittenDiary(diary: DiaryEntry): Promise<void> {
  forgetWritten((each) => isSame(each, diary))
  useWrittenDiaries.setState(({ written }) => ({ written: [diary, ...written] }))
  await writeLocalFirstAndNotify(diaryDetailKey(diary.id), diary)
}

export async function forgetDeletedDiary(id: string): Promise<void> {
  forgetWritten((diary) => diary.id === id)
  await deleteQueryCacheEntry(diaryDetailKey(id))
}
