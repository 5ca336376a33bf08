import { messageOf } from '@/core/text/messageOf'
import { wechatRecordsApi, type WechatRecord } from '@/services/wechatRecordsApi'

const INTERVAL_MS = 800
const MAX_ATTEMPTS = 90

export class WechatRecordPollCancelledError extends Error {
  override name = 'WechatRecordPollCancelledError'
  constructor() {
    super('聊天记录轮询已取消')
  }
}

/** The server answers with this error while the record is still being imported. */
export const isWechatRecordProcessingError = (error: unknown): boolean => messageOf(error, '').includes('正在整理中')

export const isFinished = ({ status = 'ready' }: WechatRecord): boolean => status === 'ready' || status === 'failed'

interface PollOptions {
  isCancelled: () => boolean
  /** Called with each response except the final successful one. */
  onProgress?: (record: WechatRecord) => void
}

/** Polls a record until its import has ended. Throws if it fails, takes too long or is cancelled. */
export async function pollWechatRecordUntilReady(
  id: string,
  { isCancelled, onProgress }: PollOptions,
): Promise<WechatRecord> {
  const goOn = () => {
    if (isCancelled()) throw new WechatRecordPollCancelledError()
  }
  for (let attempt = 0; attempt < MAX_ATTEMPTS; attempt += 1) {
    goOn()
    const record = await wechatRecordsApi.getRecord(id).catch((failure: unknown) => {
      goOn()
      if (!isWechatRecordProcessingError(failure)) throw failure
      return undefined
    })
    goOn()
    if (record && record.status === 'ready') return record
    if (record) onProgress?.(record)
    if (record?.status === 'failed') throw new Error(record.error || '聊天记录整理失败，请重新分享后导入')
    await new Promise((resolve) => setTimeout(resolve, INTERVAL_MS))
  }
  throw new Error('聊天记录整理超时，请稍后重新打开查看')
}
