import { create } from 'zustand'
import { endsWithSession } from '@/core/session/sessionEnd'
import { isLocalId } from '@/core/storage/localIds'
import { writeLocalFirstAndNotify } from '@/localdata/queryCache/localFirst'
import type { PagedListConfig } from '@/localdata/queryCache/PagedList'
import { deleteQueryCacheEntry } from '@/localdata/queryCache/queryCacheStore'
import { updateInCache } from '@/localdata/queryCache/removeFromCache'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'
import { DiariesApi, type DiaryEntry, type DiaryPage } from '@/services/DiariesApi'
import { useDeletedDiariesStore } from '../cards/deletedDiaries'
import { diaryDay } from '../cards/diaryDay'
import type { DiaryPhoto } from '../reading/diaryPhotos'

export const diaryDetailKey = (id: string): QueryKey => ['diaries', 'detail', { id }]

/**
 * Right after an upload the server doesn't return the size of a photo. It is taken from `known`, so that the list
 * doesn't jump later.
 */
export function withPhotoSizes(diary: DiaryEntry, known: readonly DiaryPhoto[]): DiaryEntry {
  const images = diary.images?.map((image) => {
    const { width, height } = known.find(({ id }) => id === image.id) ?? {}
    return { ...image, width: image.width ?? width, height: image.height ?? height }
  })
  return { ...diary, images }
}

/**
 * `total` includes the diaries that only this device has. They are subtracted, because the server's pages don't contain
 * them.
 */
function toListPage({ data, total, page, limit, hasMore }: DiaryPage) {
  const counted = total - data.filter(({ id }) => isLocalId(id)).length
  return { items: data, total: counted, totalPages: hasMore ? Math.ceil(counted / limit) : page }
}

/**
 * All diaries, the newest day first. Offline they come from this device's database, which also has the diaries that
 * were not sent yet.
 */
export const DIARIES: PagedListConfig<DiaryEntry> = {
  domain: 'diaries',
  op: 'list',
  pageSize: 20,
  getId: ({ id }) => id,
  renew: (shown, fresh) => withPhotoSizes(fresh, shown.images ?? []),
  fetchPage: async (page, pageSize) => {
    const answer = await DiariesApi.getPage(page, pageSize)
    useDeletedDiariesStore.getState().markAsLiving(answer.data.map(({ id }) => id))
    return toListPage({ ...answer, data: answer.data.map(withChangesBeingSaved) })
  },
  readCopy: async (page, pageSize) => {
    const copy = await DiariesApi.getCopiedPage(page, pageSize)
    return copy ? { payload: toListPage(copy), savedAt: Date.now() } : null
  },
}

/**
 * Diaries written on this device that the list has not received from the server yet, which may take seconds on a slow
 * connection.
 */
export const useWrittenDiaries = create<{ written: readonly DiaryEntry[] }>()(() => ({ written: [] }))
endsWithSession(useWrittenDiaries)

const forgetWritten = (isOld: (diary: DiaryEntry) => boolean): void =>
  useWrittenDiaries.setState(({ written }) => ({ written: written.filter((diary) => !isOld(diary)) }))

const isSame = (one: DiaryEntry, other: DiaryEntry): boolean =>
  one.id === other.id || (!!one.clientId && one.clientId === other.clientId)

/** Whether the list still has the diary under its local id, while `written` already has the server's id. */
const isLocalVersionOf = (listed: DiaryEntry, written: DiaryEntry): boolean =>
  isSame(listed, written) && isLocalId(listed.id) && !isLocalId(written.id)

/**
 * Forgets written diaries that the list contains now. Otherwise they would stay in the list after another device has
 * deleted them.
 */
export function forgetListed(diaries: readonly DiaryEntry[]): void {
  const isListed = (diary: DiaryEntry) => diaries.some((each) => isSame(each, diary) && !isLocalVersionOf(each, diary))
  if (useWrittenDiaries.getState().written.some(isListed)) forgetWritten(isListed)
}

/** Adds the diaries that were written since the list was loaded. */
export function withWritten(
  diaries: readonly DiaryEntry[],
  written: readonly DiaryEntry[],
  hasMore: boolean,
): readonly DiaryEntry[] {
  const listed = diaries.map((each) => written.find((diary) => isLocalVersionOf(each, diary)) ?? each)
  const missing = written.filter((diary) => !listed.some((each) => isSame(each, diary)))
  return missing.reduceRight((list, diary) => {
    const day = diaryDay(diary.date)
    const at = list.findIndex((each) => diaryDay(each.date) <= day)
    // The diary is older than all loaded ones, so it comes with a later page.
    if (at < 0 && hasMore) return list
    const place = at < 0 ? list.length : at
    return [...list.slice(0, place), diary, ...list.slice(place)]
  }, listed)
}

/**
 * Changes that are still being saved after their page was left, by diary id. Until they are saved, the server returns
 * the old text.
 */
const changesBeingSaved = new Map<string, Partial<DiaryEntry>>()

export async function showWhileSaving(id: string, changes: Partial<DiaryEntry>, saving: Promise<unknown>) {
  changesBeingSaved.set(id, changes)
  await updateInCache('diaries', id, () => changes)
  await saving
  if (changesBeingSaved.get(id) === changes) changesBeingSaved.delete(id)
}

export const withChangesBeingSaved = <Diary extends { id: string }>(diary: Diary): Diary => ({
  ...diary,
  ...changesBeingSaved.get(diary.id),
})

/** After this device has saved a diary, shows the new version on all screens at once, without a request. */
export async function showWrittenDiary(diary: DiaryEntry): Promise<void> {
  forgetWritten((each) => isSame(each, diary))
  useWrittenDiaries.setState(({ written }) => ({ written: [diary, ...written] }))
  await writeLocalFirstAndNotify(diaryDetailKey(diary.id), diary)
}

export async function forgetDeletedDiary(id: string): Promise<void> {
  forgetWritten((diary) => diary.id === id)
  await deleteQueryCacheEntry(diaryDetailKey(id))
}
