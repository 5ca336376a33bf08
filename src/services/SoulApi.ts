import { apiClient } from '@/core/http/apiClient'

export const SoulApi = {
  getAssistantSoul: <T>() => apiClient.get<T>('/soul/assistant'),
  getUserSoul: <T>() => apiClient.get<T>('/soul/user'),
  /** Starts a job; its state is asked for by its id. */
  refreshUserSoul: () => apiClient.post<{ jobId: string }>('/soul/user/refresh'),
  getGenerationStatus: <T>(jobId: string) => apiClient.get<T>('/soul/user/status', { jobId }),
}
