import { create } from 'zustand'
import { madeOf } from '@/core/http/localFallback'
import { endsWithSession } from '@/core/session/sessionEnd'
import { writeLocalFirstAndNotify } from '@/localdata/queryCache/localFirst'
import { deleteQueryCacheEntry, readQueryCache } from '@/localdata/queryCache/queryCacheStore'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'
import { DiariesApi, type DiaryEntry, type DiaryPage } from '@/services/DiariesApi'
import { useDeletedDiariesStore } from '../cards/deletedDiaries'
import { diaryDay } from '../cards/diaryDay'
import type { DiaryPhoto } from '../reading/diaryPhotos'

/** What the device keeps of the diaries that were shown, and how a change here reaches every screen at once. */

export const DIARY_LIST_KEY: QueryKey = ['diaries', 'list']
export const diaryDetailKey = (id: string): QueryKey => ['diaries', 'detail', { id }]

const PAGE_SIZE = 20

interface FurtherDiaries {
  diaries: DiaryEntry[]
  /** The last page that was loaded by scrolling. */
  page: number
  /** Unknown until a further page was loaded. */
  hasMore?: boolean
  /** One was deleted, so those that follow have moved up into a page that was loaded before. */
  hasGap?: boolean
}

/** The pages behind the first one; they live as long as the app runs. */
export const useFurtherDiaries = create<FurtherDiaries>()(() => ({ diaries: [], page: 1 }))
endsWithSession(useFurtherDiaries)

export const forgetFurtherDiaries = (): void => useFurtherDiaries.setState(useFurtherDiaries.getInitialState(), true)

/** The device's own copy doesn't know how large its photos are, and the list would move once it is told. */
export function withPhotoSizes(diary: DiaryEntry, known: readonly DiaryPhoto[]): DiaryEntry {
  const sizeOf = (id: string) => {
    const { width, height } = known.find((photo) => photo.id === id) ?? {}
    return { width, height }
  }
  return { ...diary, images: diary.images?.map((image) => ({ ...sizeOf(image.id), ...image })) }
}

/** The first page as the server or, without it, this device has it. */
export async function askForFirstPage(): Promise<DiaryPage> {
  const page = await askForDiaries(1)
  const shown = (await readQueryCache<DiaryPage>(DIARY_LIST_KEY))?.payload.data ?? []
  keepPushedOut(shown, page.data)
  const photos = shown.flatMap(({ images }) => images ?? [])
  return madeOf(page, { ...page, data: page.data.map((diary) => withPhotoSizes(diary, photos)) })
}

/** New diaries push the last ones out of the first page. They still stand between it and the pages loaded before. */
function keepPushedOut(shown: readonly DiaryEntry[], firstPage: readonly DiaryEntry[]): void {
  const { diaries } = useFurtherDiaries.getState()
  if (!diaries.length) return
  const listed = new Set(firstPage.map(({ id }) => id))
  const [last] = shown.filter(({ id }) => listed.has(id)).slice(-1)
  // Nobody knows how many are missing in between.
  if (!last) return forgetFurtherDiaries()
  const known = new Set([...shown, ...diaries].map(({ id }) => id))
  const newcomers = firstPage.filter(({ id }) => !known.has(id)).length
  const after = shown.indexOf(last) + 1
  useFurtherDiaries.setState({ diaries: [...shown.slice(after, after + newcomers), ...diaries] })
}

export async function askForDiaries(page: number): Promise<DiaryPage> {
  const answer = await DiariesApi.getPage(page, PAGE_SIZE)
  useDeletedDiariesStore.getState().markAsLiving(answer.data.map(({ id }) => id))
  return answer
}

/** A diary was written here. Lists show it without asking, with a link or without one. */
export async function showWrittenDiary(diary: DiaryEntry): Promise<void> {
  await writeLocalFirstAndNotify(diaryDetailKey(diary.id), diary)
  const isSame = ({ id, clientId }: DiaryEntry) => id === diary.id || (!!clientId && clientId === diary.clientId)
  const put = (list: DiaryEntry[]) => list.map((each) => (isSame(each) ? diary : each))
  const { diaries } = useFurtherDiaries.getState()
  const isFurther = diaries.some(isSame)
  if (isFurther) useFurtherDiaries.setState({ diaries: put(diaries) })
  await changeFirstPage((page) => {
    if (isFurther || page.data.some(isSame)) return { ...page, data: put(page.data) }
    const day = diaryDay(diary.date)
    const at = page.data.findIndex((each) => diaryDay(each.date) <= day)
    // An old day belongs to a page that is still to come.
    if (at < 0 && page.hasMore) return page
    const place = at < 0 ? page.data.length : at
    const data = [...page.data.slice(0, place), diary, ...page.data.slice(place)]
    return { ...page, data, total: page.total + 1 }
  })
}

export async function removeDeletedDiary(id: string): Promise<void> {
  const without = (list: DiaryEntry[]) => list.filter((each) => each.id !== id)
  useFurtherDiaries.setState(({ diaries }) => ({ diaries: without(diaries), hasGap: true }))
  await deleteQueryCacheEntry(diaryDetailKey(id))
  await changeFirstPage((page) => ({ ...page, data: without(page.data), total: Math.max(0, page.total - 1) }))
}

let lastChange: Promise<void> = Promise.resolve()

/** One change after the other: two that read the same page would undo each other. */
function changeFirstPage(change: (page: DiaryPage) => DiaryPage): Promise<void> {
  lastChange = lastChange.then(async () => {
    const known = await readQueryCache<DiaryPage>(DIARY_LIST_KEY)
    if (known) await writeLocalFirstAndNotify(DIARY_LIST_KEY, change(known.payload))
  })
  return lastChange
}
