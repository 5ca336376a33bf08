import { deleteQueryCacheKey, listQueryCacheNamespace } from '@/localdata/queryCache/queryCacheStore'
import { PageDrafts, type LeftDraft } from '../../PageDrafts'
import type { DiaryForm } from './diaryForm'

/** Changes that no save has taken yet. */
export interface DiaryDraft {
  form: DiaryForm
  /** The diary on which they were made. */
  base: DiaryForm
  /** Empty while the diary has never been saved. */
  diaryId: string
  /** For the diary that these words still have to become: one that was made already has used up its own. */
  clientId: string
  /** When the user last changed something; earlier releases did not note it. */
  writtenAt?: number
  /** What was sent under the client id without an answer: the server may have it. */
  sent?: DiaryForm
  /** The assistant was making the diary of the day, into which they belong. */
  isJoining?: boolean
}

export const diaryDrafts = new PageDrafts<DiaryDraft>('diary-draft')

export async function readLeftDiaryDrafts(): Promise<LeftDraft<DiaryDraft>[]> {
  // Earlier releases kept them among the cached answers, and never read those of past days again.
  const older = await listQueryCacheNamespace('diary-editor')
  return [
    ...older.map(({ key, payload }) => ({ draft: payload as DiaryDraft, drop: () => void deleteQueryCacheKey(key) })),
    ...(await diaryDrafts.readLeft()),
  ]
}

/** Addresses within this run of the app mean nothing in the next. */
export const withoutPassingUrls = (form: DiaryForm): DiaryForm => ({
  ...form,
  images: form.images.map((image) => (image.url.startsWith('blob:') ? { ...image, url: '' } : image)),
})
