import { useEffect, useEffectEvent, useState } from 'react'
import { useAuth } from '@/auth/useAuth'
import { refreshMessageImageUrls } from '@/chat/engine/messages/signedUrls'
import { isNotFound } from '@/core/http/ApiError'
import { copyResultFlags } from '@/core/http/localFallback'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { DiariesApi, type DiaryEntry } from '@/services/DiariesApi'
import { TagsApi } from '@/services/TagsApi'
import { useDeletedDiariesStore } from '../cards/deletedDiaries'
import { diaryDetailKey, showWrittenDiary, withChangesBeingSaved } from '../list/diaryCaches'
import type { DiaryPhoto } from './diaryPhotos'
import type { SourceRef } from './sourceNotes'

/** A diary with the fields that only its own page shows. */
export interface DiaryDetail extends Omit<DiaryEntry, 'images' | 'relatedGoals'> {
  images?: DiaryPhoto[] | null
  relatedGoals?: { id: string; title?: string; category?: string; progress?: number }[] | null
  sourceRefs?: SourceRef[]
  /** Suggestions for a chat with the assistant about this diary. */
  insights?: { title: string; reason: string; prompt: string }[]
}

async function readDiary(id: string): Promise<DiaryDetail> {
  const diary = await DiariesApi.getById(id)
  useDeletedDiariesStore.getState().markAsLiving([id, diary.id])
  const [fresh] = await refreshMessageImageUrls([{ ...diary, images: diary.images ?? [] }])
  return copyResultFlags(diary, withChangesBeingSaved(fresh as DiaryDetail))
}

export function useDiaryDetail(id: string | undefined) {
  const { isAuthenticated } = useAuth()
  const isOnline = useOnlineStatus()
  const asked = useLocalFirstQuery<DiaryDetail>({
    key: diaryDetailKey(id ?? 'none'),
    fetcher: () => readDiary(id!),
    offlineFallback: async () => (await DiariesApi.getById(id!)) as DiaryDetail,
    enabled: isAuthenticated && !!id,
  })
  // If the diary was deleted on another device, this device's copy isn't shown either.
  const query = isNotFound(asked.error) ? { ...asked, data: undefined } : asked
  return {
    query,
    isOffline: !isOnline,
    isGeneratingTags: useTagSuggestion(query.data, isOnline),
  }
}

/** Lets the assistant add tags to a diary that has none. Returns true while this is running. */
function useTagSuggestion(diary: DiaryDetail | undefined, isOnline: boolean): boolean {
  const [settledId, setSettledId] = useState<string>()
  const id = diary && !diary.tags?.length && diary.content.trim() ? diary.id : undefined
  const content = diary?.content ?? ''
  const suggest = useEffectEvent((wanted: string) => suggestTags(wanted, content))
  useEffect(() => {
    if (id && isOnline) void suggest(id).finally(() => setSettledId(id))
  }, [id, isOnline])
  return id !== undefined && isOnline && settledId !== id
}

async function suggestTags(id: string, content: string): Promise<void> {
  try {
    const { suggested = [] } = await TagsApi.suggest<{ suggested?: string[] }>(content)
    if (!suggested.length) return
    // Loads the diary again, because the user may have chosen tags while the suggestion was running. Those tags are
    // kept.
    const { tags } = await DiariesApi.getById(id)
    if (!tags?.length) await showWrittenDiary(await DiariesApi.update(id, { tags: suggested }))
  } catch (failure) {
    appLogger.error('[Diaries] Failed to generate tags', { error: failureText(failure) })
  }
}
