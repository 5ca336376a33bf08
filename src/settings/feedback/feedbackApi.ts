import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { writeOnce } from '@/core/http/writeOnce'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { refreshAfterDelete } from '@/localdata/queryCache/removeFromCache'

export const FEEDBACK_TYPES = [
  { value: 'bug', label: '问题反馈' },
  { value: 'suggestion', label: '功能建议' },
  { value: 'other', label: '其他' },
] as const

export type FeedbackType = (typeof FEEDBACK_TYPES)[number]['value']

interface NewFeedback {
  type: FeedbackType
  content: string
  contact?: string
  imageFileIds: string[]
  appVersion: string
  platform: string
  deviceId?: string
}

export interface FeedbackRecord {
  id: string
  type: string
  status: string
  content: string
  imageFileIds?: string[]
  images?: { id: string; url: string }[]
  createdAt: string
}

const SHOWN = 20

const getHistory = async () =>
  (await apiClient.get<{ data: FeedbackRecord[] }>('/feedback', { page: 1, limit: SHOWN })).data

export const feedbackApi = {
  send: async (feedback: NewFeedback) => {
    // If the response is lost, the app looks for feedback with this text and a new id. The text alone isn't enough,
    // because the user may have sent it before.
    const before = new Set((await getHistory()).map(({ id }) => id))
    const look = async () =>
      (await getHistory()).find(({ id, content }) => content === feedback.content && !before.has(id))
    return refreshAfter(
      writeOnce(() => apiClient.post<FeedbackRecord>('/feedback', feedback), look),
      'feedback',
    )
  },
  getHistory,
  remove: async (id: string) => refreshAfterDelete(deleteOnce(`/feedback/${pathSegment(id)}`), 'feedback', id),
}
