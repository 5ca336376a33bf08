import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { writeOnce } from '@/core/http/writeOnce'
import { creates } from '@/core/http/writes'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { dispatchGrowthAward, type GrowthReward } from './dispatchGrowthAward'

export interface CreatedNote {
  id: string
  growthReward?: GrowthReward
}

/** The notes of a day. The single jottings in them belong to `JottingsApi`. */
export const NotesApi = {
  getToday: <T>() => apiClient.get<T>('/notes/today'),
  getByDate: async <T>(date: string) => apiClient.get<T>(`/notes/${pathSegment(date)}`),

  async createNote(note: object): Promise<CreatedNote> {
    const created = await creates.post<CreatedNote>('/notes', note)
    dispatchGrowthAward(created.growthReward)
    return created
  },

  deleteNote: async (id: string) => deleteOnce(`/notes/${pathSegment(id)}`),
  /** Writes a diary from the jottings of a day. `find` looks for that diary if the response is lost. */
  summarize: async <T>(id: string, find: () => Promise<T | undefined>) =>
    refreshAfter(
      writeOnce(() => apiClient.post<T>(`/notes/${pathSegment(id)}/summarize`), find),
      'diaries',
    ),
  getHeatmap: <T>(startDate?: string, endDate?: string) =>
    apiClient.get<T>('/notes/stats/heatmap', { startDate, endDate }),
}
