import { useEffect, useState } from 'react'
import { isNotFound } from '@/core/http/ApiError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { messageOf } from '@/core/text/messageOf'
import { writeLocalFirstAndNotify } from '@/localdata/queryCache/localFirst'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { wechatRecordsApi, type WechatRecord } from '@/services/wechatRecordsApi'
import {
  isFinished,
  isWechatRecordProcessingError,
  pollWechatRecordUntilReady,
  WechatRecordPollCancelledError,
} from './pollWechatRecordUntilReady'

const SCHEMA = 1
export const LOAD_FAILED = '聊天记录加载失败，请检查网络后重试'

export interface WechatRecordDetail {
  phase: 'loading' | 'processing' | 'ready' | 'failed'
  record?: WechatRecord
  error?: string
  refresh: () => void
}

/** Only errors about the record itself are shown as they are. All others count as network problems. */
function readableError(failure: unknown): string {
  if (isNotFound(failure)) return '聊天记录不存在，可能已被删除'
  const text = messageOf(failure, '')
  return /整理失败|超时|来源文件|重新分享/.test(text) ? text : LOAD_FAILED
}

/**
 * Loads a record and waits until it is imported. The state isn't reset when `id` changes, so the component that uses
 * this hook needs the id as its `key`.
 */
export function useWechatRecordDetail(id: string): WechatRecordDetail {
  const key: QueryKey = ['wechat-records', 'detail', { id }]
  const query = useLocalFirstQuery({
    key,
    schema: SCHEMA,
    fetcher: () => wechatRecordsApi.getRecord(id),
    enabled: id !== '',
  })
  const isOnline = useOnlineStatus()
  /** The result of polling, which is newer than the cached copy. */
  const [polled, setPolled] = useState<{ record?: WechatRecord; error?: string }>({})
  // Another device may have deleted the record's file or made it private. Its messages must disappear here, too.
  const record = isNotFound(query.error) ? undefined : (polled.record ?? query.data)
  const isUnreadable = !record && isWechatRecordProcessingError(query.error)
  const isUnfinished = isUnreadable || (record !== undefined && !isFinished(record))
  const isPolling = isUnfinished && polled.error === undefined && isOnline

  useEffect(() => {
    if (!isPolling) return undefined
    let isOver = false
    const isCancelled = () => isOver || !networkStatusMonitor.canRequest()
    const onProgress = (seen: WechatRecord) => setPolled({ record: seen })
    pollWechatRecordUntilReady(id, { isCancelled, onProgress }).then(
      async (ready) => {
        setPolled({ record: ready })
        await writeLocalFirstAndNotify(['wechat-records', 'detail', { id }], ready, { schema: SCHEMA })
      },
      (failure: unknown) => {
        if (failure instanceof WechatRecordPollCancelledError) return
        setPolled((last) => ({ ...last, error: readableError(failure) }))
      },
    )
    return () => {
      isOver = true
    }
  }, [id, isPolling])

  const hasGivenUp = polled.error !== undefined
  // Retries when the server can be reached again. `isOnline` can't be used for this: if only the server was down, it
  // was true all the time.
  useEffect(() => (hasGivenUp ? whenServerReturns(() => setPolled({})) : undefined), [hasGivenUp])

  const refresh = () => {
    setPolled({})
    void query.refresh({ force: true })
  }
  const failed = (error?: string) => ({ phase: 'failed', record, error, refresh }) as const
  if (record?.status === 'failed') return failed(record.error || polled.error || '聊天记录整理失败')
  if (polled.error !== undefined) return failed(polled.error)
  if (isUnfinished) return { phase: 'processing', record, refresh }
  if (record) return { phase: 'ready', record, refresh }
  if (query.isInitialLoading || query.isRefreshing) return { phase: 'loading', refresh }
  return failed(isOnline ? readableError(query.error) : undefined)
}
