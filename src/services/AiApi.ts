import type { ChatCardData } from '@/chat/cards/types'
import type { ChatContext, ChatHistoryItem, ChatStreamEvent } from '@/chat/engine/types'
import { apiClient } from '@/core/http/apiClient'
import { getApiBaseUrl } from '@/core/http/apiHost'
import { createStreamGenerator } from '@/core/http/eventStream'
import { pathSegment } from '@/core/http/pathSegment'
import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'

export interface ChatHistoryAnswer {
  messages: ChatHistoryItem[]
  nextCursor: string | null
  hasMore: boolean
}

interface NewMessages {
  messages: ChatHistoryItem[]
  nextSince?: string
  truncated?: boolean
}

export interface AsyncTask {
  id: string
  toolName: string
}

export interface ChatStreamOptions {
  signal?: AbortSignal
  streamId?: string
  context?: ChatContext
  hasVoice?: boolean
  voiceDuration?: string
  voiceText?: string
  audioFileId?: string
  hasImage?: boolean
  imageFileIds?: string[]
  imageFileId?: string
  hasFile?: boolean
  fileId?: string
  fileIds?: string[]
  hasVideo?: boolean
  videoFileId?: string
  hasLocation?: boolean
  latitude?: number
  longitude?: number
  locationName?: string
  address?: string
  skipUserMessage?: boolean
  quotedMessageId?: string | null
  references?: unknown[]
  skillSlugs?: string[]
}

/** Only what is set travels: the whole turn stands in the address. */
function streamQuery(content: string, sessionId: string | undefined, options: ChatStreamOptions): URLSearchParams {
  const query = new URLSearchParams({ content })
  const add = (name: string, value: unknown) => {
    if (Array.isArray(value)) {
      if (value.length) query.set(name, JSON.stringify(value))
    } else if (value === true || typeof value === 'number' || (typeof value === 'string' && value))
      query.set(name, String(value))
  }
  const { context } = options
  add('sessionId', sessionId)
  for (const name of ['streamId', 'hasVoice', 'voiceDuration', 'voiceText', 'audioFileId'] as const)
    add(name, options[name])
  if (context)
    add('context', JSON.stringify({ ...context, type: context.type === 'assistant' ? 'general' : context.type }))
  for (const name of [
    'hasImage',
    'imageFileIds',
    'imageFileId',
    'hasFile',
    'fileId',
    'fileIds',
    'hasVideo',
    'videoFileId',
    'hasLocation',
    'latitude',
    'longitude',
    'locationName',
    'address',
    'skipUserMessage',
    'quotedMessageId',
    'references',
    'skillSlugs',
  ] as const)
    add(name, options[name])
  query.set('adminInline', '1')
  return query
}

/** Some answers are a bare list: then that is all there is. */
const asPage = (answer: ChatHistoryAnswer | ChatHistoryItem[]): ChatHistoryAnswer =>
  Array.isArray(answer) ? { messages: answer, nextCursor: null, hasMore: false } : answer

const whenSet = (fields: Record<string, unknown>): Record<string, unknown> =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value))

type Body = Record<string, unknown>

/** The assistant: its answers, its memory of the conversation, its ears and its suggestions. */
export const AiApi = {
  chatStream: (content: string, sessionId?: string, { signal, ...options }: ChatStreamOptions = {}) =>
    createStreamGenerator(
      '/ai/chat/stream',
      streamQuery(content, sessionId, options),
      signal,
    ) as AsyncGenerator<ChatStreamEvent>,
  goalDiscovery: () =>
    createStreamGenerator('/ai/features/goal-discovery', new URLSearchParams()) as AsyncGenerator<ChatStreamEvent>,

  chat: <T>(body: Body) => apiClient.post<T>('/ai/chat', body),
  stopChatStream: (streamId: string) => apiClient.post<unknown>('/ai/chat/stop', { streamId }),
  greeting: (body: Body) => apiClient.post<{ id?: string; message: string }>('/ai/greeting', body),
  planGoal: <T>(body: Body) => apiClient.post<T>('/ai/goal-planning', body),

  speechToText: (body: Body) => apiClient.post<{ text?: string; confidence?: number }>('/ai/voice/stt', body),
  polishVoiceText: (body: Body) => apiClient.post<{ polishedText?: string }>('/ai/voice/polish', body),
  sttAndPolish: <T>(body: Body) => apiClient.post<T>('/ai/voice/stt-polish', body),
  getVideoSubtitle: <T>(id: string) => apiClient.get<T>(`/ai/video/${pathSegment(id)}/subtitle`),
  getAudioSubtitle: <T>(id: string) => apiClient.get<T>(`/ai/audio/${pathSegment(id)}/subtitle`),
  getVideoExtractedAudio: <T>(id: string) => apiClient.get<T>(`/ai/video/${pathSegment(id)}/audio`),
  transcribeVideo: <T>(videoFileId: string, language?: string) =>
    apiClient.post<T>('/ai/video/transcribe', { videoFileId, language }),

  getChatHistory: async (range: { sessionId?: string; cursor?: string; limit?: number } = {}) =>
    asPage(await apiClient.get('/ai/chat-history', whenSet(range))),
  getChatSessions: <T>() => apiClient.get<T>('/ai/sessions'),
  getChatHistorySince: (range: { since: string; sessionId?: string; limit?: number }) =>
    apiClient.get<NewMessages>('/ai/chat-history/since', whenSet(range)),
  getChatHistoryAround: async (range: { messageId: string; limit?: number }) =>
    asPage(await apiClient.get('/ai/chat-history/around', whenSet(range))),
  deleteMessage: (id: string) => apiClient.delete<unknown>(`/ai/messages/${pathSegment(id)}`),
  clearSessionMessages: (sessionId: string) =>
    apiClient.delete<unknown>(`/ai/sessions/${pathSegment(sessionId)}/messages`),
  deleteSession: (sessionId: string) => apiClient.delete<unknown>(`/ai/sessions/${pathSegment(sessionId)}`),
  updateVoiceText: (messageId: string, voiceText: string) =>
    apiClient.post<unknown>(`/ai/messages/${pathSegment(messageId)}/voice-text`, { voiceText }),

  getUnreadGreetingCount: (since?: string) =>
    apiClient.get<{ count: number }>('/ai/unread-greeting-count', whenSet({ since })),
  getRecentNotices: <T>(limit = 5) => apiClient.get<T>('/ai/notices', { limit }),

  saveCallRecord: <T>(body: Body) => apiClient.post<T>('/ai/call/records', body),
  getCallRecord: <T>(id: string) => apiClient.get<T>(`/ai/call/records/${pathSegment(id)}`),
  listCallRecords: <T>(params: Body) => apiClient.get<T>('/ai/call/records', params),
  attachCallAudio: (id: string, audioFileId: string) =>
    apiClient.patch<unknown>(`/ai/call/records/${pathSegment(id)}/audio`, { audioFileId }),

  getActiveAsyncTasks: async (signal?: AbortSignal) =>
    unwrapData(await typedApiClient.GET<{ tasks: AsyncTask[] }>('/ai/async-tasks/active', { signal })),

  getDailyReview: <T>(date: string) => apiClient.get<T>('/ai/daily-review', { date }),
  getTodayGoalRecommendation: <T>() => apiClient.get<T>('/ai/today-goal-recommendation'),
  getFutureGrowthSummary: <T>() => apiClient.get<T>('/ai/future-growth-summary'),
  recommendTodosQuestions: <T>(goalId?: string) =>
    apiClient.post<T>('/ai/recommend-todos-questions', whenSet({ goalId })),
  recommendTodos: <T>(answers?: unknown, goalId?: string, mode?: string) =>
    apiClient.post<T>('/ai/recommend-todos', whenSet({ answers, goalId, mode })),
  recommendTodayPlan: <T>(date?: string) => apiClient.post<T>('/ai/today-plan/recommend', whenSet({ date })),
  recommendBreakthrough: (date?: string) =>
    apiClient.post<ChatCardData | null>('/ai/breakthrough/recommend', whenSet({ date })),
  confirmBreakthrough: <T>(id: string) => apiClient.post<T>(`/ai/breakthrough/${pathSegment(id)}/confirm`, {}),
  recommendGoalQuestions: <T>() => apiClient.post<T>('/ai/recommend-goal-questions', {}),

  async getFileContent(fileId: string): Promise<Blob> {
    const answer = await fetch(`${getApiBaseUrl()}/upload/${pathSegment(fileId)}/content`, {
      headers: { Authorization: `Bearer ${apiClient.getToken() ?? ''}` },
    })
    if (!answer.ok) throw new Error(`Failed to get file content: ${answer.status}`)
    return answer.blob()
  },
}
