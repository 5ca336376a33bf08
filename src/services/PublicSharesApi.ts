import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { makes } from '@/core/http/writes'

interface SharedMedia {
  url: string
  thumbnailUrl?: string
}

export interface PublicSharedMessage {
  id: string
  /** "user" for the sharer's own words; all else is the assistant's. */
  role: string
  createdAt: string
  content?: string
  images?: SharedMedia[]
  video?: SharedMedia
  audio?: { url: string }
  voiceText?: string
  file?: SharedMedia & { filename?: string; size?: number; mimeType?: string }
  /** A card, whose content is not shared. */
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
  /** Its address is a path on the app's own host. */
  create: (share: { clientId: string; sessionId?: string; messageIds?: string[] }) =>
    makes.post<{ id: string; url: string; hidesSecrets?: boolean }>('/messages/public-shares', share),
  /** Takes the link's messages out of every other link too. */
  revoke: async (id: string) => deleteOnce(`/messages/public-shares/${pathSegment(id)}`),
  getPublic: async (token: string) => apiClient.get<PublicMessageShare>(`/public/messages/${pathSegment(token)}`),
}
