import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import { kept, makes, sets } from '@/core/http/writes'
import type { ServerMessage } from '@/localdata/repositories/noteMessageRepository'

interface TextInput {
  /** Sent again with the same one, a message is made only once. */
  clientId?: string
  content: string
  source: string
  sessionId?: string
  [field: string]: unknown
}

/** The server's store of messages. Jottings are among them; what the device keeps of those is in `JottingsApi`. */
export const MessageApi = {
  // Who makes a message sends it again, by `storeOnce`. A recording would wait a minute for its queue, beside the copy
  // that the server has already.

  createText: (body: TextInput) => kept.post<ServerMessage>('/messages/text', body),
  createVoice: (body: object) => makes.post<ServerMessage>('/messages/voice', body),
  createImage: (body: object) => kept.post<ServerMessage>('/messages/image', body),
  createFile: (body: object) => kept.post<ServerMessage>('/messages/file', body),
  createVideo: (body: object) => kept.post<ServerMessage>('/messages/video', body),
  createLocation: (body: object) => kept.post<ServerMessage>('/messages/location', body),
  createDirectory: (body: object) => kept.post<ServerMessage>('/messages/directory', body),

  /** Whole as it came: its length, compared with the limit, tells whether it is the full list. */
  list: ({ source, sessionId, limit, offset }: ListFilter = {}) =>
    apiClient.get<ServerMessage[]>('/messages', withoutEmpty({ source, sessionId, limit, offset })),

  getToday: async () => ({ messages: await apiClient.get<ServerMessage[]>('/messages/today') }),

  getById: async (id: string) => apiClient.get<ServerMessage>(`/messages/${pathSegment(id)}`),

  getSince: ({ since, source, goalId, limit }: SinceRequest) =>
    apiClient.get<{ messages: ServerMessage[]; truncated: boolean; nextSince: string }>('/messages/since', {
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
