import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import { changing } from '@/localdata/queryCache/recordsChanged'
import { dispatchGrowthAward, type GrowthReward } from './dispatchGrowthAward'

export interface CreatedNote {
  id: string
  growthReward?: GrowthReward
}

/** The notes of a day; the jottings of which they are made up belong to `MessageApi`. */
export const NotesApi = {
  getToday: <T>() => apiClient.get<T>('/notes/today'),
  getByDate: async <T>(date: string) => apiClient.get<T>(`/notes/${pathSegment(date)}`),

  async createNote(note: object): Promise<CreatedNote> {
    const created = await apiClient.post<CreatedNote>('/notes', note)
    dispatchGrowthAward(created.growthReward)
    return created
  },

  deleteNote: async (id: string) => apiClient.delete(`/notes/${pathSegment(id)}`),
  /** Makes the day's diary of its jottings. */
  summarize: async <T>(id: string) => changing(apiClient.post<T>(`/notes/${pathSegment(id)}/summarize`), 'diaries'),
  getHeatmap: <T>(startDate?: string, endDate?: string) =>
    apiClient.get<T>('/notes/stats/heatmap', { startDate, endDate }),
}
