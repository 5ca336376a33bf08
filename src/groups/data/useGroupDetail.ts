import { useEffect, useRef } from 'react'
import { useGroupChatContextStore } from '@/chat/engine/history/groupChatContext'
import { chatScopeKey } from '@/chat/engine/scopeKeys'
import { listOutboxVoices, removeOutboxVoice } from '@/chat/engine/voiceMessages/voiceOutbox'
import { ApiError } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { deleteQueryCacheEntry } from '@/localdata/queryCache/queryCacheStore'
import { refreshThisTab } from '@/localdata/queryCache/recordsChanged'
import { removeFromCache } from '@/localdata/queryCache/removeFromCache'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { GroupsApi } from '@/services/GroupsApi'
import { notifyGroupsBadgeRefresh } from '@/services/notices/groupsBadge'
import { deleteGroupSnapshot } from './groupSnapshots'

/** The key begins with `group`, not `groups`: queries under `groups` are loaded again whenever a message was read. */
const keyOf = (groupId: string): QueryKey => ['group', 'detail', { groupId }]

/** The group no longer exists, or the user isn't a member any more. A lost connection doesn't count. */
export const isGroupRefused = (failure: unknown): boolean =>
  failure instanceof ApiError && [403, 404].includes(failure.status)

/** A group with its members. If it was opened before, it is also available offline. */
export function useGroupDetail(groupId: string) {
  const { data, error, isInitialLoading, refresh } = useLocalFirstQuery({
    key: keyOf(groupId),
    schema: 1,
    fetcher: () => GroupsApi.getGroup(groupId),
  })
  const isGone = isGroupRefused(error)
  const forgotten = useRef<string>(undefined)
  useEffect(() => {
    if (!isGone || forgotten.current === groupId) return
    forgotten.current = groupId
    void forgetGroup(groupId)
  }, [isGone, groupId])
  return {
    detail: isGone ? undefined : data,
    isGone,
    isLoading: isInitialLoading,
    refreshDetail: async () => {
      await refresh({ force: true })
      refreshThisTab('groups')
    },
  }
}

/** Deletes all data of a group from the device, because the user may no longer read it. */
export async function forgetGroup(groupId: string): Promise<void> {
  const carried = useGroupChatContextStore.getState()
  if (carried.groupId === groupId) carried.clearGroupChatContext()
  try {
    await deleteGroupSnapshot(groupId)
    for (const { localMessageId } of await listOutboxVoices(chatScopeKey({ groupId })))
      await removeOutboxVoice(localMessageId)
    await deleteQueryCacheEntry(keyOf(groupId))
    await removeFromCache('groups', [groupId])
  } catch (failure) {
    appLogger.warn('[Groups] 清除群组本地内容失败', { error: failureText(failure) })
  }
  notifyGroupsBadgeRefresh()
}
