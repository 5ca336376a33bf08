import { useEffect, useState } from 'react'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { messageOf } from '@/core/text/messageOf'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { invalidateWechatRecordSummaries } from '@/services/chatRecordSummaries'
import { wechatRecordsApi } from '@/services/wechatRecordsApi'
import { pollWechatRecordUntilReady, WechatRecordPollCancelledError } from './pollWechatRecordUntilReady'

const FAILED = '整理失败，已按原文件预览'

type WechatRecordImport =
  | { phase: 'idle' | 'importing' | 'processing' }
  | { phase: 'ready'; recordId: string }
  | { phase: 'failed'; notice: string; reason?: string }

/**
 * Asks the server to import a file as a conversation. If that fails, the original file is shown, and the import is
 * repeated when the server can be reached again. If the repeated import succeeds, the original file stays open, because
 * the user may still be reading it. Only the file's card and the list of conversations are updated.
 */
export function useWechatRecordImport(fileId: string | undefined): WechatRecordImport {
  const [held, setHeld] = useState<{ fileId?: string; state: WechatRecordImport }>({ state: { phase: 'idle' } })
  useEffect(() => {
    if (!fileId) return undefined
    let isOver = false
    let hasFailed = false
    let isRunning = false
    const show = (state: WechatRecordImport) => {
      if (!isOver && !hasFailed) setHeld({ fileId, state })
    }
    const run = async () => {
      if (isRunning) return
      isRunning = true
      try {
        show({ phase: 'importing' })
        const { id } = await wechatRecordsApi.importRecords([fileId])
        show({ phase: 'processing' })
        await pollWechatRecordUntilReady(id, { isCancelled: () => isOver })
        show({ phase: 'ready', recordId: id })
        invalidateWechatRecordSummaries([fileId])
        recordsChanged('wechat-records')
        stopWaiting()
      } catch (failure) {
        if (failure instanceof WechatRecordPollCancelledError) return
        const notice = outcomeText(failure, FAILED)
        show({ phase: 'failed', notice, reason: notice === FAILED ? messageOf(failure, '') : undefined })
        hasFailed = true
      } finally {
        isRunning = false
      }
    }
    const stopWaiting = whenServerReturns(() => void run())
    void run()
    return () => {
      isOver = true
      stopWaiting()
    }
  }, [fileId])
  return held.fileId === fileId ? held.state : { phase: fileId ? 'importing' : 'idle' }
}
