import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { sets } from '@/core/http/writes'

export interface SearchResult {
  /** The record's id. For a web page, this is `WebPage.token`. */
  id: string
  type: string
  title: string
  /** Begins with YYYY-MM-DD. */
  date: string
  extra?: {
    thumbnailUrl?: string
    imageUrl?: string
    screenshotUrl?: string
    /** The name of a place. */
    location?: string
    /** When a photo was taken; null if unknown. */
    shotAt?: string | null
    /** Set for a message of the chat. */
    sessionId?: string
    /** `groupId` and `messageId` are set for a message of a group. */
    groupId?: string
    messageId?: string
    /** Set for a voice message. `duration` is in seconds. */
    audioUrl?: string
    duration?: number
  }
}

export interface SearchHistoryEntry {
  id: string
  keyword: string
}

interface TypedSearch {
  type: string
  query: string
  page?: number
  pageSize?: number
  date?: string
}

export const SearchApi = {
  saveHistory: (keyword: string) => sets.post('/search/history', { keyword }),
  getHistory: () => apiClient.get<SearchHistoryEntry[]>('/search/history'),
  clearHistory: () => deleteOnce('/search/history'),
  searchAll: (q: string, date?: string) => apiClient.get<SearchResult[]>('/search', { q, date: date || undefined }),
  searchByType: ({ type, query, page, pageSize, date }: TypedSearch) =>
    apiClient.get<{ results: SearchResult[]; hasMore: boolean }>('/search/by-type', {
      type,
      q: query,
      page: page || undefined,
      pageSize: pageSize || undefined,
      date: date || undefined,
    }),
  /** How many records the user made on each day, by YYYY-MM-DD. */
  getHeatmap: (startDate?: string, endDate?: string) =>
    apiClient.get<{ heatmap: Record<string, number> }>('/search/heatmap', {
      startDate: startDate || undefined,
      endDate: endDate || undefined,
    }),
}
