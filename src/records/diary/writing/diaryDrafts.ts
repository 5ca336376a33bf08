import { deleteQueryCacheEntry, readQueryCache, writeQueryCache } from '@/localdata/queryCache/queryCacheStore'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'
import type { DiaryForm } from './diaryForm'

/** Whose words, and of which day or diary. */
export interface DiaryDraftScope {
  userId: string
  entry: string
}

/** Changes that no save has taken yet. */
export interface DiaryDraft {
  form: DiaryForm
  /** The diary on which they were made. */
  base: DiaryForm
  diaryId: string
  clientId: string
}

const keyOf = (scope: DiaryDraftScope): QueryKey => ['diary-editor', 'draft', { ...scope }]

export const readDiaryDraft = async (scope: DiaryDraftScope): Promise<DiaryDraft | undefined> =>
  (await readQueryCache<DiaryDraft>(keyOf(scope)))?.payload

/** Addresses within this run of the app mean nothing in the next. */
const withoutPassingUrls = (form: DiaryForm): DiaryForm => ({
  ...form,
  images: form.images.map((image) => (image.url.startsWith('blob:') ? { ...image, url: '' } : image)),
})

export const keepDiaryDraft = (scope: DiaryDraftScope, draft: DiaryDraft): Promise<void> =>
  writeQueryCache(keyOf(scope), { ...draft, form: withoutPassingUrls(draft.form) })

export const dropDiaryDraft = (scope: DiaryDraftScope): Promise<void> => deleteQueryCacheEntry(keyOf(scope))
