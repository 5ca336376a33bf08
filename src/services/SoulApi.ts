import { apiClient } from '@/core/http/apiClient'
import { creates } from '@/core/http/writes'

/** A description of the assistant or of the user. Only the server writes it. */
export interface SoulDocument {
  /** Markdown. */
  content?: string
  /** Absent means "idle". */
  status?: 'idle' | 'running' | 'done' | 'failed'
  version?: number
  generatedAt?: string | null
  failingReason?: string
}

export const SoulApi = {
  getAssistantSoul: () => apiClient.get<SoulDocument | null | undefined>('/soul/assistant'),
  getUserSoul: () => apiClient.get<SoulDocument | null | undefined>('/soul/user'),
  /** Starts a job that writes the user's description again. `getGenerationStatus` reads its state. */
  refreshUserSoul: () => creates.post<{ jobId: string }>('/soul/user/refresh', {}),
  getGenerationStatus: (jobId: string) => apiClient.get<SoulDocument>('/soul/user/status', { jobId }),
}
