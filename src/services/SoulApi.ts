import { apiClient } from '@/core/http/apiClient'
import { makes } from '@/core/http/writes'

/** What the assistant knows of itself or of the user, written by the server alone. */
export interface SoulDocument {
  /** Markdown. */
  content?: string
  /** Absent counts as idle. */
  status?: 'idle' | 'running' | 'done' | 'failed'
  version?: number
  generatedAt?: string | null
  failingReason?: string
}

export const SoulApi = {
  getAssistantSoul: () => apiClient.get<SoulDocument | null | undefined>('/soul/assistant'),
  getUserSoul: () => apiClient.get<SoulDocument | null | undefined>('/soul/user'),
  /** Starts a job; its state is asked for by its id. */
  refreshUserSoul: () => makes.post<{ jobId: string }>('/soul/user/refresh', {}),
  getGenerationStatus: (jobId: string) => apiClient.get<SoulDocument>('/soul/user/status', { jobId }),
}
