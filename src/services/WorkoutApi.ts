import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import { changing } from '@/localdata/queryCache/recordsChanged'

/** A training course that was deleted. */
export interface TrashedWorkout {
  id: string
  title: string
  category?: string
  stepCount: number
  createdAt: string
  deletedAt: string
}

const plan = (id: string): string => `/workout/plans/${pathSegment(id)}`

/** Training courses. */
export const WorkoutApi = {
  getTrash: () => apiClient.get<TrashedWorkout[]>('/workout/trash'),
  restore: async (id: string) => changing(apiClient.post(`${plan(id)}/restore`, {}), 'workout'),
  permanentDelete: async (id: string) => apiClient.delete(`${plan(id)}/permanent`),
  emptyTrash: () => apiClient.delete('/workout/trash/empty'),
}
