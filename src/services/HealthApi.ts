import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'

type Body = Record<string, unknown>

/** Bands, watches and apps that the user has linked. */
export const HealthApi = {
  getProviders: <T>() => apiClient.get<T>('/health/providers'),
  getAuthorizeUrl: (provider: string) =>
    apiClient.post<{ url: string }>(`/health/${pathSegment(provider)}/authorize-url`),
  sync: <T>(request: Body = {}) => apiClient.post<T>('/health/sync', request),
  getOverview: <T>(days = 7) => apiClient.get<T>('/health/overview', { days }),
  getWorkouts: <T>(filter?: Body) => apiClient.get<T>('/health/workouts', filter),
  getWorkoutTrack: <T>(id: string) => apiClient.get<T>(`/health/workouts/${pathSegment(id)}/track`),
  unbind: (provider: string) => apiClient.post<unknown>(`/health/${pathSegment(provider)}/unbind`),
}
