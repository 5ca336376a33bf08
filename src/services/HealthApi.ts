import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import { queries, sets } from '@/core/http/writes'
import { invalidateLocalFirst } from '@/localdata/queryCache/localFirst'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'

export interface HealthProvider {
  id: string
  name: string
  description?: string
  bound: boolean
  /** Whether the provider can be connected now. */
  available: boolean
  lastSyncAt?: string | null
}

/** Days are YYYY-MM-DD at UTC+8; every list is oldest first. */
export interface HealthOverview {
  bound: boolean
  days: { date: string; steps: number }[]
  stats: {
    avgSteps: number
    totalSteps: number
    avgSleepMinutes: number
    /** 0 or absent when it was not measured. */
    avgRestingHeartRate?: number
    workoutCount: number
    workoutDistanceMeters: number
  }
  sleepSessions: { date: string; startTime: string; endTime: string; minutes: number }[]
  /** Beats per minute. */
  heartRateSamples: { timestamp: string; value: number }[]
}

export interface HealthWorkout {
  id: string
  type: string
  startTime: string
  durationSeconds: number
  distanceMeters: number
  /** Seconds per kilometre. */
  avgPaceSeconds?: number | null
  calories: number
  hasTrack: boolean
}

/** The coordinates are in WGS-84. Convert them to GCJ-02 for Chinese maps. */
export interface TrackPoint {
  latitude: number
  longitude: number
}

/** How many records of each kind were imported. */
export interface HealthSyncResult {
  dailySummaries: number
  samples: number
  workouts: number
}

/** Fitness bands, watches and apps that the user has connected. */
export const HealthApi = {
  getProviders: () => apiClient.get<{ providers: HealthProvider[] }>('/health/providers'),
  getAuthorizeUrl: async (provider: string) =>
    queries.post<{ url: string }>(`/health/${pathSegment(provider)}/authorize-url`),
  sync: (request: { days?: number } = {}) =>
    refreshAfter(sets.post<HealthSyncResult>('/health/sync', request), 'health'),
  getOverview: (days = 7) => apiClient.get<HealthOverview>('/health/overview', { days }),
  getWorkouts: (filter?: { limit?: number }) => apiClient.get<{ items: HealthWorkout[] }>('/health/workouts', filter),
  getWorkoutTrack: async (id: string) =>
    apiClient.get<{ points: TrackPoint[] }>(`/health/workouts/${pathSegment(id)}/track`),
  /** Also deletes the provider's data, on the server and on this device. */
  async unbind(provider: string): Promise<void> {
    await refreshAfter(sets.post(`/health/${pathSegment(provider)}/unbind`), 'health')
    await invalidateLocalFirst(['health'])
  },
}
