import { deleteQueryCacheKey, listQueryCacheNamespace } from '@/localdata/queryCache/queryCacheStore'
import { PageDrafts, type AbandonedDraft } from '../../PageDrafts'
import type { DiaryForm } from './diaryForm'

/** Changes that have not been saved yet. */
export interface DiaryDraft {
  form: DiaryForm
  /** The version of the diary on which the changes are based. */
  base: DiaryForm
  /** Empty while the diary has never been saved. */
  diaryId: string
  /** Identifies the diary that is created from this draft, if one has to be created. */
  clientId: string
  /** When the user last changed something; earlier releases did not note it. */
  writtenAt?: number
  /** The version that was sent with `clientId`, if no response has arrived. The server may already have it. */
  sent?: DiaryForm
  /**
   * When the draft was stored, the assistant was writing the diary of the same day. The draft has to be added to the
   * assistant's text.
   */
  isJoining?: boolean
}

export const diaryDrafts = new PageDrafts<DiaryDraft>('diary-draft')

export async function readAbandonedDiaryDrafts(): Promise<AbandonedDraft<DiaryDraft>[]> {
  // Earlier releases stored their drafts among the cached responses. Some were never saved, so they are read here too.
  const older = await listQueryCacheNamespace('diary-editor')
  return [
    ...older.map(({ key, payload }) => ({ draft: payload as DiaryDraft, drop: () => void deleteQueryCacheKey(key) })),
    ...(await diaryDrafts.readAbandoned()),
  ]
}

/** Removes object URLs, which are not valid after a reload. */
export const withoutObjectUrls = (form: DiaryForm): DiaryForm => ({
  ...form,
  images: form.images.map((image) => (image.url.startsWith('blob:') ? { ...image, url: '' } : image)),
})
