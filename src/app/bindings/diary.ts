/*
 * Provides the diary's pages, cards and detail pane, a cleaner for drafts and a counter for
 * diaries not yet sent. In bind it adds the diary to the memory panes and moves its main code to
 * the front of the preloads. The sample page is included in development only: elsewhere the
 * condition is false, and spreading false adds no route.
 */
import { registerMemoryPane } from '@/memory/memoryPanes'
import type { FeatureBindings } from './FeatureBindings'
import { card, page, PAGE_PRELOADS, part, segment } from './lazyParts'

export const diary: FeatureBindings = {
  pages: {
    '/diaries': page(() => import('@/records/diary/list/DiariesPage'), 'DiariesPage'),
    '/diary-detail': page(() => import('@/records/diary/reading/DiaryDetailPage'), 'DiaryDetailPage'),
    '/create-diary': page(() => import('@/records/diary/writing/CreateDiaryPage'), 'CreateDiaryPage'),
    ...(import.meta.env.DEV && {
      '/dev/quick-diary': page(() => import('@/records/diary/writing/quick/QuickFormSample'), 'QuickFormSample'),
    }),
  },
  cards: {
    diary: card(() => import('@/records/diary/cards/DiaryCard'), 'DiaryCard'),
    diary_pending: card(() => import('@/records/diary/cards/DiaryPendingCard'), 'DiaryPendingCard'),
  },
  cleaners: {
    // Deletes the drafts of the given user only, as the id is passed to clear.
    日记草稿: async (userId) => (await import('@/records/diary/writing/diaryDrafts')).diaryDrafts.clear(userId),
  },
  unsent: {
    // The label may repeat the cleaner's, because the two are registered separately.
    日记草稿: async () => (await import('@/records/diary/writing/storeAbandonedDiaries')).countAbandonedDiaries(),
  },
  paneRecords: { diary: segment(() => import('@/records/diary/reading/DiaryDetailPane'), 'DiaryDetailPane') },
  bind: () => {
    // Pane and Action are two exports of one module, so showing both loads it once.
    registerMemoryPane('diary', {
      Pane: segment(() => import('@/records/diary/list/DiariesSegment'), 'DiariesSegment'),
      Action: part(() => import('@/records/diary/list/DiariesSegment'), 'DiaryHeaderActions'),
    })
    // Preloaded before all other pages, so that users can write offline even shortly after an update of the app.
    PAGE_PRELOADS.unshift(
      () => import('@/records/diary/writing/CreateDiaryPage'),
      () => import('@/memory/MemoryHub'),
    )
  },
}
