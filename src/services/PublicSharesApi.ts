import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'

/** Messages that anyone with the link may read. */
export const PublicSharesApi = {
  create: (share: Record<string, unknown>) =>
    apiClient.post<{ id: string; url: string }>('/messages/public-shares', share),
  revoke: (id: string) => apiClient.delete<unknown>(`/messages/public-shares/${pathSegment(id)}`),
  getPublic: <T>(token: string) => apiClient.get<T>(`/public/messages/${pathSegment(token)}`),
}
