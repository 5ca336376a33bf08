import type { ChatCardData } from '@/chat/engine/cards/types'
import type { ChatHistoryItem, ChatStreamEvent } from '@/chat/engine/types'
import { apiClient } from '@/core/http/apiClient'
import { ApiError } from '@/core/http/ApiError'
import { deleteOnce } from '@/core/http/deleteOnce'
import { createStreamGenerator } from '@/core/http/eventStream'
import { fetchFile } from '@/core/http/fetchFile'
import { notifyGlobalErrorHandler, parseErrorResponse } from '@/core/http/httpCore'
import { pathSegment } from '@/core/http/pathSegment'
import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'
import { queries, queued, sets } from '@/core/http/writes'
import { getApiBaseUrl } from '@/core/platform/apiHost'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { chatStreamQuery, type ChatStreamOptions } from './chatStreamQuery'

export interface ChatHistoryAnswer {
  messages: ChatHistoryItem[]
  nextCursor: string | null
  hasMore: boolean
}

interface NewMessages {
  messages: ChatHistoryItem[]
  /** The messages that were deleted since the last request, on any device. */
  deletedIds?: string[]
  nextSince?: string
  truncated?: boolean
}

/** The assistant's background tasks. */
export interface AsyncTasks {
  tasks: { id: string; toolName: string }[]
  /** Ids of tasks that have ended without a result. */
  failedIds?: string[]
}

/** The result of speech recognition. */
export interface HeardSpeech {
  text?: string
  confidence?: number
  emotion?: string
}

export interface SubtitleCue {
  startMs: number
  endMs: number
  text: string
}

export interface SubtitleRecord {
  hasSubtitle?: boolean
  text?: string
  segments?: SubtitleCue[]
}

/** The audio track of a video, extracted into its own file. */
export interface ExtractedAudio {
  id: string
  url: string
  filename?: string
  title?: string
  artist?: string
  duration?: number
}

export interface CallTurn {
  role: 'user' | 'assistant'
  content: string
}

export interface CallRecord {
  id: string
  durationSec: number
  transcript: CallTurn[]
  summary?: string
  /** "pending" or "failed"; any other value means that the summary is done. */
  summaryStatus?: string
  /** Absent until a recording was attached, and after it was deleted or made private. */
  audioUrl?: string
  createdAt: string
  updatedAt?: string
}

export interface NewCallRecord {
  /** A repeated request with the same `clientId` creates no second record. */
  clientId: string
  sessionId?: string
  durationSec: number
  transcript: readonly CallTurn[]
  /** When the call ended: the record may be uploaded much later. */
  endedAt?: string
}

interface CallRecordPage {
  items: CallRecord[]
  nextCursor?: string | null
  hasMore: boolean
}

/** A text that the assistant prepares. It has `content` only when `status` is "ready". */
export interface PreparedText {
  status: string
  content?: string
}

export interface RecommendQuestion {
  id: string
  text: string
  options: { value: string; label: string }[]
}

export interface TodoRecommendation {
  title: string
  goalId?: string | null
  /** HH:mm, like `endTime`. */
  time?: string | null
  endTime?: string | null
  estimatedSeconds?: number | null
}

export interface TodayPlanItem extends TodoRecommendation {
  /** "reschedule" moves an existing todo from `sourceDate` to the planned day. */
  action: 'create' | 'reschedule'
  sourceTodoId?: string
  sourceDate?: string
}

export interface TodayPlanRecommendation {
  summary?: string
  recommendations?: TodayPlanItem[]
}

interface BreakthroughAnswer {
  /** The other fields are set only when this is "created". */
  status: string
  messageId?: string
  card?: ChatCardData
  content?: string
  createdAt?: string
}

/** The server may answer with a plain array. It is then the whole history. */
const asPage = (answer: ChatHistoryAnswer | ChatHistoryItem[]): ChatHistoryAnswer =>
  Array.isArray(answer) ? { messages: answer, nextCursor: null, hasMore: false } : answer

const whenSet = (fields: Record<string, unknown>): Record<string, unknown> =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value))

type Body = Record<string, unknown>

const message = (id: string): string => `/ai/messages/${pathSegment(id)}`
const session = (id: string): string => `/ai/sessions/${pathSegment(id)}`
const call = (id: string): string => `/ai/call/records/${pathSegment(id)}`

/** Timeouts for speech recognition: the server needs minutes for a recording, and longer for a long video. */
const SPEECH_TIMEOUT_MS = 300_000
const TRANSCRIPTION_TIMEOUT_MS = 600_000

/** The assistant: chat, chat history, speech recognition, calls and suggestions. */
export const AiApi = {
  chatStream: (content: string, sessionId?: string, { signal, ...options }: ChatStreamOptions = {}) =>
    createStreamGenerator(
      '/ai/chat/stream',
      chatStreamQuery(content, sessionId, options),
      signal,
    ) as AsyncGenerator<ChatStreamEvent>,
  goalDiscovery: (signal?: AbortSignal) =>
    createStreamGenerator(
      '/ai/features/goal-discovery',
      new URLSearchParams(),
      signal,
    ) as AsyncGenerator<ChatStreamEvent>,

  chat: (body: Body) => queries.post('/ai/chat', body),
  stopChatStream: (streamId: string) => sets.post('/ai/chat/stop', { streamId }),
  greeting: (body: { scene?: string; diaryId?: string; goalId?: string; sessionId?: string }) =>
    queries.post<{ id?: string; message: string }>('/ai/greeting', body),
  planGoal: (body: Body) => queries.post('/ai/goal-planning', body),

  speechToText: (recording: { audioFileId?: string; audioUrl?: string; language?: string }) =>
    queries.post<HeardSpeech>('/ai/voice/stt', recording, SPEECH_TIMEOUT_MS),
  polishVoiceText: (body: { text: string; messageId?: string }) =>
    queries.post<{ polishedText?: string }>('/ai/voice/polish', body),
  sttAndPolish: (body: Body) => queries.post('/ai/voice/stt-polish', body),
  getVideoSubtitle: async (id: string) =>
    apiClient.get<SubtitleRecord | undefined>(`/ai/video/${pathSegment(id)}/subtitle`),
  getAudioSubtitle: async (id: string) =>
    apiClient.get<SubtitleRecord | undefined>(`/ai/audio/${pathSegment(id)}/subtitle`),
  /** `null` or `undefined` until the audio has been extracted. */
  getVideoExtractedAudio: async (id: string) =>
    apiClient.get<ExtractedAudio | null | undefined>(`/ai/video/${pathSegment(id)}/audio`),
  /** The server keeps the transcript: a repeated request returns it at once. */
  transcribeVideo: (videoFileId: string, language?: string) =>
    queries.post<SubtitleRecord>('/ai/video/transcribe', { videoFileId, language }, TRANSCRIPTION_TIMEOUT_MS),

  getChatHistory: async (range: { sessionId?: string; cursor?: string; limit?: number } = {}) =>
    asPage(await apiClient.get('/ai/chat-history', whenSet(range))),
  getChatSessions: () => apiClient.get('/ai/sessions'),
  getChatHistorySince: (range: { since: string; sessionId?: string; limit?: number }) =>
    apiClient.get<NewMessages>('/ai/chat-history/since', whenSet(range)),
  getChatHistoryAround: async (range: { messageId: string; limit?: number }) =>
    asPage(await apiClient.get('/ai/chat-history/around', whenSet(range))),
  deleteMessage: async (id: string) => deleteOnce(message(id)),
  clearSessionMessages: async (sessionId: string) => deleteOnce(`${session(sessionId)}/messages`),
  deleteSession: async (sessionId: string) => deleteOnce(session(sessionId)),
  updateVoiceText: async (messageId: string, voiceText: string) =>
    sets.post(`${message(messageId)}/voice-text`, { voiceText }),

  getUnreadGreetingCount: (since?: string) =>
    apiClient.get<{ hasNew: boolean; count: number }>('/ai/unread-greeting-count', whenSet({ since })),
  getRecentNotices: (limit = 5) => apiClient.get('/ai/notices', { limit }),

  saveCallRecord: (record: NewCallRecord) =>
    refreshAfter(queued.post<{ callRecordId: string }>('/ai/call/records', record), 'call-records'),
  /**
   * This request completes even if the window is closed. Use it only while the window is closing: browsers refuse such
   * requests above 64 KB, and the record of a long call may be larger.
   */
  saveCallRecordWhileClosing: (record: NewCallRecord) =>
    queued.POST('/ai/call/records', { body: record, keepalive: true }),
  getCallRecord: async (id: string) => apiClient.get<CallRecord>(call(id)),
  listCallRecords: (range: { cursor?: string | null; limit?: number }) =>
    apiClient.get<CallRecordPage>('/ai/call/records', range),
  attachCallAudio: async (id: string, audioFileId: string) =>
    refreshAfter(sets.patch(`${call(id)}/audio`, { audioFileId }), 'call-records'),

  getActiveAsyncTasks: async (signal?: AbortSignal) =>
    unwrapData(await typedApiClient.GET<AsyncTasks>('/ai/async-tasks/active', { signal })),

  getDailyReview: (date: string) => apiClient.get<PreparedText>('/ai/daily-review', { date }),
  getTodayGoalRecommendation: () => apiClient.get<PreparedText>('/ai/today-goal-recommendation'),
  getFutureGrowthSummary: () => apiClient.get<PreparedText>('/ai/future-growth-summary'),
  recommendTodosQuestions: (goalId?: string) =>
    queries.post<{ questions?: RecommendQuestion[] }>('/ai/recommend-todos-questions', whenSet({ goalId })),
  recommendTodos: (answers?: unknown[], goalId?: string, mode?: string) =>
    queries.post<{ recommendations?: TodoRecommendation[] }>('/ai/recommend-todos', whenSet({ answers, goalId, mode })),
  recommendTodayPlan: (date?: string) =>
    queries.post<TodayPlanRecommendation>('/ai/today-plan/recommend', whenSet({ date })),
  recommendBreakthrough: (date?: string) =>
    queries.post<BreakthroughAnswer>('/ai/breakthrough/recommend', whenSet({ date })),
  confirmBreakthrough: async (todoId: string) => sets.post(`/ai/breakthrough/${pathSegment(todoId)}/confirm`, {}),
  recommendGoalQuestions: () => queries.post('/ai/recommend-goal-questions', {}),

  async getFileContent(fileId: string): Promise<Blob> {
    const address = `${getApiBaseUrl()}/upload/${pathSegment(fileId)}/content`
    const token = apiClient.getToken()
    const answer = await fetchFile(address, { Authorization: `Bearer ${token ?? ''}` })
    // If the session has expired, this asks the user to sign in again.
    if (answer.status === 401) notifyGlobalErrorHandler(await parseErrorResponse(answer), token)
    const refusal = `Failed to get file content: ${answer.status}`
    // The file was deleted on another device. With an `ApiError`, the user is told so. With a plain `Error`, the
    // message would blame the network.
    if (answer.status === 404) throw new ApiError(refusal, 404)
    if (!answer.ok) throw new Error(refusal)
    return answer.blob()
  },
}
