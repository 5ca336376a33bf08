import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import { dispatchGrowthAward, type GrowthReward } from './dispatchGrowthAward'

/** The notes of a day; the jottings of which they are made up belong to `MessageApi`. */
export const NotesApi = {
  getToday: <T>() => apiClient.get<T>('/notes/today'),
  getByDate: async <T>(date: string) => apiClient.get<T>(`/notes/${pathSegment(date)}`),

  async createNote<T extends { growthReward?: GrowthReward }>(note: object): Promise<T> {
    const created = await apiClient.post<T>('/notes', note)
    dispatchGrowthAward(created.growthReward)
    return created
  },

  deleteNote: async (id: string) => apiClient.delete(`/notes/${pathSegment(id)}`),
  summarize: async <T>(id: string) => apiClient.post<T>(`/notes/${pathSegment(id)}/summarize`),
  getHeatmap: <T>(startDate?: string, endDate?: string) =>
    apiClient.get<T>('/notes/stats/heatmap', { startDate, endDate }),
}
