import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import { sets } from '@/core/http/writes'

export type WechatRecordStatus = 'pending' | 'processing' | 'ready' | 'failed'

/** A forwarded conversation that the server imports, or has imported, from an archive. Times are ISO strings. */
export interface WechatRecord {
  id: string
  title: string
  participants: string[]
  messageCount: number
  mediaCount: number
  sources?: unknown[]
  startAt?: string | null
  endAt?: string | null
  updatedAt: string
  /** Only the first part of the conversation was imported. */
  truncated?: boolean
  status?: WechatRecordStatus
  error?: string | null
}

export interface WechatRecordMedia {
  id: string
  kind: 'image' | 'video' | 'audio' | 'file' | 'other'
  marker: string
  filename: string
  fileId?: string | null
  url?: string | null
  thumbUrl?: string | null
  size: number | null
  error?: 'oversize' | 'skipped' | null
}

export type WechatRecordMessageBlock =
  | { type: 'text'; text: string }
  | { type: 'media'; media: Pick<WechatRecordMedia, 'id' | 'marker' | 'filename'> }

export interface WechatRecordMessage {
  id: string
  /** The position of the message in the conversation. */
  seq: number
  sender: string
  sentAt?: string | null
  timeText: string
  blocks: WechatRecordMessageBlock[]
  media: WechatRecordMedia[]
}

export interface WechatRecordMessagePage {
  items: WechatRecordMessage[]
  hasMore: boolean
  nextCursor: number | null
}

export interface WechatRecordSearchHit {
  id: string
  seq: number
  sender: string
  sentAt?: string | null
  snippet?: string | null
  text: string
}

const PAGE_SIZE = 40
const MAX_HITS = 50

export const wechatRecordsApi = {
  importRecords: (fileIds: readonly string[]) => sets.post<WechatRecord>('/wechat-records/import', { fileIds }),
  listRecords: (page: { cursor?: string; limit: number; q?: string }) =>
    apiClient.get<{ items: WechatRecord[]; nextCursor: string | null }>('/wechat-records', page),
  getRecord: async (id: string) => apiClient.get<WechatRecord>(`/wechat-records/${pathSegment(id)}`),
  /** The newest messages, or those just before the message whose `seq` is `below`. */
  listMessages: async (id: string, below?: number) => {
    const older = below === undefined ? {} : { cursor: below, direction: 'older' }
    const path = `/wechat-records/${pathSegment(id)}/messages`
    return apiClient.get<WechatRecordMessagePage>(path, { limit: PAGE_SIZE, ...older })
  },
  searchMessages: async (id: string, q: string) => {
    const path = `/wechat-records/${pathSegment(id)}/search`
    return (await apiClient.get<{ items: WechatRecordSearchHit[] }>(path, { q, limit: MAX_HITS })).items
  },
}
