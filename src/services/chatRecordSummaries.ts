import { useEffect, useSyncExternalStore } from 'react'
import { apiClient } from '@/core/http/apiClient'
import { onSessionEnd } from '@/core/session/sessionEnd'

/** The import of a file with a forwarded conversation: its status, and what the conversation contains. */
export interface WechatRecordFileSummary {
  fileId: string
  recordId: string | null
  status: 'none' | 'pending' | 'processing' | 'ready' | 'failed'
  title: string | null
  messageCount: number | null
  mediaCount: number | null
  participants: string[] | null
  startAt: string | null
  endAt: string | null
}

const LIFETIME_MS = 30_000
const BATCH_SIZE = 30
const FLUSH_DELAY_MS = 60

const known = new Map<string, { summary: WechatRecordFileSummary; expiresAt: number }>()
const wanted = new Set<string>()
const listeners = new Set<() => void>()
let timer: ReturnType<typeof setTimeout> | undefined
/** Increased at the end of each session, so that late responses for the previous user are dropped. */
let session = 0

onSessionEnd('traces', () => {
  session += 1
  known.clear()
  wanted.clear()
})

const notImported = (fileId: string): WechatRecordFileSummary => ({
  fileId,
  recordId: null,
  status: 'none',
  title: null,
  messageCount: null,
  mediaCount: null,
  participants: null,
  startAt: null,
  endAt: null,
})

export async function getWechatRecordSummaries(fileIds: readonly string[]): Promise<WechatRecordFileSummary[]> {
  if (!fileIds.length) return []
  const query = { fileIds: fileIds.join(',') }
  return (await apiClient.get<{ items?: WechatRecordFileSummary[] }>('/wechat-records/summaries', query)).items ?? []
}

function scheduleFlush(): void {
  timer ??= setTimeout(() => {
    timer = undefined
    void flush()
  }, FLUSH_DELAY_MS)
}

/** Reads the requested summaries in batches, because many cards ask at the same time. */
async function flush(): Promise<void> {
  const fileIds = [...wanted].slice(0, BATCH_SIZE)
  if (!fileIds.length) return
  fileIds.forEach((id) => wanted.delete(id))
  const askedIn = session
  const found = await getWechatRecordSummaries(fileIds).catch(() => [])
  if (askedIn !== session) return
  const expiresAt = Date.now() + LIFETIME_MS
  for (const fileId of fileIds) {
    const summary = found.find((each) => each.fileId === fileId) ?? notImported(fileId)
    known.set(fileId, { summary, expiresAt })
  }
  listeners.forEach((listener) => listener())
  if (wanted.size) scheduleFlush()
}

export function getCachedWechatRecordSummary(fileId: string): WechatRecordFileSummary | null {
  const entry = known.get(fileId)
  return entry && entry.expiresAt > Date.now() ? entry.summary : null
}

export function requestWechatRecordSummary(fileId: string): void {
  if (!fileId || getCachedWechatRecordSummary(fileId)) return
  wanted.add(fileId)
  scheduleFlush()
}

/** Called when imports have ended. Messages with these files then show the new summary. */
export function invalidateWechatRecordSummaries(fileIds: readonly string[]): void {
  let hasChanged = false
  for (const fileId of fileIds.filter(Boolean)) {
    hasChanged = known.delete(fileId) || hasChanged
    wanted.add(fileId)
  }
  if (hasChanged) listeners.forEach((listener) => listener())
  scheduleFlush()
}

export function subscribeWechatRecordSummaries(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** An expired summary stays on the screen until a new one has been read. */
export function useWechatRecordFileSummary(fileId: string | undefined): WechatRecordFileSummary | null {
  useEffect(() => {
    if (fileId) requestWechatRecordSummary(fileId)
  }, [fileId])
  return useSyncExternalStore(subscribeWechatRecordSummaries, () => (fileId && known.get(fileId)?.summary) || null)
}
