import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import { queued, creates, sets } from '@/core/http/writes'
import type { ServerMessage } from '@/localdata/repositories/noteMessageRepository'

interface TextInput {
  /** A repeated request with the same `clientId` creates no second message. */
  clientId?: string
  content: string
  source: string
  sessionId?: string
  [field: string]: unknown
}

/** Messages on the server. Jottings are messages too, but `JottingsApi` also keeps them on this device. */
export const MessageApi = {
  // If no response arrives, the callers repeat these requests, for a recording up to a minute later. Until then, the
  // user would see both the local recording and the server's copy. So `createVoice` uses `creates`, which repeats the
  // request at once.

  createText: (body: TextInput) => queued.post<ServerMessage>('/messages/text', body),
  createVoice: (body: object) => creates.post<ServerMessage>('/messages/voice', body),
  createImage: (body: object) => queued.post<ServerMessage>('/messages/image', body),
  createFile: (body: object) => queued.post<ServerMessage>('/messages/file', body),
  createVideo: (body: object) => queued.post<ServerMessage>('/messages/video', body),
  createLocation: (body: object) => queued.post<ServerMessage>('/messages/location', body),
  createDirectory: (body: object) => queued.post<ServerMessage>('/messages/directory', body),

  /** Returns the page as the server sent it. So a page with fewer than `limit` messages is the last one. */
  list: ({ source, sessionId, limit, offset }: ListFilter = {}) =>
    apiClient.get<ServerMessage[]>('/messages', withoutEmpty({ source, sessionId, limit, offset })),

  getToday: async () => ({ messages: await apiClient.get<ServerMessage[]>('/messages/today') }),

  getById: async (id: string) => apiClient.get<ServerMessage>(`/messages/${pathSegment(id)}`),

  getSince: ({ since, source, goalId, limit }: SinceRequest) =>
    apiClient.get<MessageChanges>('/messages/since', {
      since,
      ...withoutEmpty({ source, goalId, limit }),
    }),

  updateVoiceText: async (id: string, voiceText: string) =>
    sets.patch<ServerMessage>(`/messages/${pathSegment(id)}/voice-text`, { voiceText }),

  setFeedback: async <T>(id: string, feedback: object) =>
    sets.patch<T>(`/messages/${pathSegment(id)}/feedback`, feedback),

  updateContent: async (id: string, content: string, confirmedVoiceName?: string) =>
    sets.patch<ServerMessage>(`/messages/${pathSegment(id)}/content`, {
      content,
      ...(confirmedVoiceName && { confirmedVoiceName }),
    }),
}

interface MessageChanges {
  messages: ServerMessage[]
  /** Ids of deleted messages, also of those that the request didn't ask for. */
  deletedIds?: string[]
  truncated: boolean
  nextSince: string
}

interface ListFilter {
  source?: string
  sessionId?: string
  limit?: number
  offset?: number
}

interface SinceRequest {
  since: string
  source?: string
  goalId?: string
  limit?: number
}

const withoutEmpty = (query: Record<string, string | number | undefined>) =>
  Object.fromEntries(Object.entries(query).filter(([, value]) => value))
