import { apiClient } from './apiClient'
import { ApiError } from './ApiError'
import { parseRecordList, type RecordHeads } from './parseRecordList'

/** All records of one kind, as listed by the server. */
export interface RecordList<Listed> {
  heads: RecordHeads
  /** Returns the records at these positions in the list. */
  read: (places: readonly number[]) => Promise<Listed[]>
  close: () => void
}

/** Up to this size in bytes, parsing on the page is faster than starting a worker. */
const MAX_BYTES_ON_PAGE = 100_000

/** Requests a list that may be very long. A worker parses it, and the page gets only the records that it needs. */
export async function openRecordList<Listed>(
  path: string,
  params?: Record<string, string>,
): Promise<RecordList<Listed>> {
  const body = await apiClient.getBlob(path, params)
  const isLong = body.size > MAX_BYTES_ON_PAGE && typeof Worker !== 'undefined'
  return (isLong && (await parseInWorker<Listed>(body))) || parseOnPage(body)
}

async function parseOnPage<Listed>(body: Blob): Promise<RecordList<Listed>> {
  try {
    const { heads, read } = await parseRecordList(body)
    return { heads, read: async (places) => read(places) as Listed[], close: () => undefined }
  } catch (cause) {
    throw new ApiError('响应解析失败', 200, 'InvalidResponse', 'INVALID_RESPONSE', cause)
  }
}

/**
 * Returns undefined if the worker fails, for example because the server no longer has the worker's file after an
 * update.
 */
async function parseInWorker<Listed>(body: Blob): Promise<RecordList<Listed> | undefined> {
  const worker = new Worker(new URL('./recordListWorker.ts', import.meta.url), { type: 'module' })
  const ask = <Answer>(question: Blob | readonly number[]) =>
    new Promise<Answer>((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<Answer>) => resolve(data)
      worker.onerror = ({ message }) => reject(new Error(message || 'worker failed'))
      worker.postMessage(question)
    })
  const close = () => worker.terminate()
  try {
    return { heads: await ask<RecordHeads>(body), read: (places) => ask(places), close }
  } catch {
    close()
    return undefined
  }
}
