import { userStore } from '@/core/session/userStore'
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

/** A page that closes cannot wait for the database. What it leaves here at the last moment is taken over later. */
const lastWordsKey = ({ userId, entry }: DiaryDraftScope): string => `diary-draft:${userId}:${entry}`

export async function readDiaryDraft(scope: DiaryDraftScope): Promise<DiaryDraft | undefined> {
  return readLastWords(scope) ?? (await readQueryCache<DiaryDraft>(keyOf(scope)))?.payload
}

function readLastWords(scope: DiaryDraftScope): DiaryDraft | undefined {
  try {
    return (JSON.parse(userStore.read(lastWordsKey(scope)) ?? 'null') as DiaryDraft | null) ?? undefined
  } catch {
    return undefined
  }
}

/** Addresses within this run of the app mean nothing in the next. */
const withoutPassingUrls = (draft: DiaryDraft): DiaryDraft => {
  const images = draft.form.images.map((image) => (image.url.startsWith('blob:') ? { ...image, url: '' } : image))
  return { ...draft, form: { ...draft.form, images } }
}

export async function keepDiaryDraft(scope: DiaryDraftScope, draft: DiaryDraft): Promise<void> {
  const key = lastWordsKey(scope)
  const older = userStore.read(key)
  await writeQueryCache(keyOf(scope), withoutPassingUrls(draft))
  // What came during the writing is newer than what was written.
  if (userStore.read(key) === older) userStore.remove(key)
}

export const keepDiaryDraftAtOnce = (scope: DiaryDraftScope, draft: DiaryDraft): void =>
  userStore.write(lastWordsKey(scope), JSON.stringify(withoutPassingUrls(draft)))

export async function dropDiaryDraft(scope: DiaryDraftScope): Promise<void> {
  userStore.remove(lastWordsKey(scope))
  await deleteQueryCacheEntry(keyOf(scope))
}
