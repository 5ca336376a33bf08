import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { creates } from '@/core/http/writes'

interface SharedMedia {
  url: string
  thumbnailUrl?: string
}

export interface PublicSharedMessage {
  id: string
  /** "user" for the user who shared the messages; any other value means the assistant. */
  role: string
  createdAt: string
  content?: string
  images?: SharedMedia[]
  video?: SharedMedia
  audio?: { url: string }
  voiceText?: string
  file?: SharedMedia & { filename?: string; size?: number; mimeType?: string }
  /** Set if the message is a card. The card's content is not shared. */
  cardType?: string
}

export interface PublicMessageShare {
  title: string
  authorName: string
  messageCount: number
  sharedAt: string
  messages: PublicSharedMessage[]
}

/** Messages that anyone with the link may read. */
export const PublicSharesApi = {
  /** The returned `url` is a path on the app's own host. */
  create: (share: { clientId: string; sessionId?: string; messageIds?: string[] }) =>
    creates.post<{ id: string; url: string; hidesSecrets?: boolean }>('/messages/public-shares', share),
  /** Also removes the messages of this link from all other links. */
  revoke: async (id: string) => deleteOnce(`/messages/public-shares/${pathSegment(id)}`),
  getPublic: async (token: string) => apiClient.get<PublicMessageShare>(`/public/messages/${pathSegment(token)}`),
}
