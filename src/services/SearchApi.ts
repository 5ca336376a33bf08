import { apiClient } from '@/core/http/apiClient'

interface TypedSearch {
  type: string
  query: string
  page?: number
  pageSize?: number
  date?: string
}

export const SearchApi = {
  saveHistory: (keyword: string) => apiClient.post<unknown>('/search/history', { keyword }),
  getHistory: <T>() => apiClient.get<T>('/search/history'),
  clearHistory: () => apiClient.delete<unknown>('/search/history'),
  searchAll: <T>(q: string, date?: string) => apiClient.get<T>('/search', { q, date: date || undefined }),
  searchByType: <T>({ type, query, page, pageSize, date }: TypedSearch) =>
    apiClient.get<T>('/search/by-type', {
      type,
      q: query,
      page: page || undefined,
      pageSize: pageSize || undefined,
      date: date || undefined,
    }),
  getHeatmap: <T>(startDate?: string, endDate?: string) =>
    apiClient.get<T>('/search/heatmap', { startDate: startDate || undefined, endDate: endDate || undefined }),
}
