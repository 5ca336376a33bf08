import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'
import { writeOnce } from '@/core/http/writeOnce'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'

export const EXPORT_DATA_TYPES = [
  { value: 'diary', label: '日记', description: '包含文字、图片、位置、心情等信息' },
  { value: 'note', label: '随记', description: '每日碎片记录，包含文字、图片、语音' },
  { value: 'goal', label: '目标', description: '目标及关键成果追踪' },
  { value: 'todo', label: '待办', description: '待办事项及完成状态' },
  { value: 'chat', label: '聊天', description: '与 AI 管家的对话记录' },
] as const

export type ExportDataType = (typeof EXPORT_DATA_TYPES)[number]['value']

interface ExportRequest {
  types: ExportDataType[]
  /** YYYY-MM-DD, inclusive. Undefined means no limit. */
  startDate?: string
  endDate?: string
}

export interface ExportTask {
  id: string
  status: 'pending' | 'processing' | 'completed' | 'failed' | 'deleted'
  progress?: number
  /** What the server is doing, for example "查询数据". */
  currentStep?: string
  error?: string
  /** The name of the downloaded file. */
  filename?: string
}

export interface ExportRecord {
  id: string
  types: string[]
  fileSize?: number
  filename: string
  createdAt: string
  /** "processing" while the file is being created, "deleted" after the server has removed it. */
  status: string
  expired?: boolean
}

export const isRunning = ({ status }: Pick<ExportRecord, 'status'>): boolean =>
  status === 'processing' || status === 'pending'

/** The server packs the user's data into an archive and keeps it for a week. */
export const exportApi = {
  create: async (request: ExportRequest) => {
    // If the response is lost, the app looks for an export with a new id.
    const before = new Set((await exportApi.getHistory()).map(({ id }) => id))
    const look = async () => {
      const made = (await exportApi.getHistory()).find(({ id }) => !before.has(id))
      return made && { taskId: made.id }
    }
    return refreshAfter(
      writeOnce(() => apiClient.post<{ taskId: string }>('/export', request), look),
      'export',
    )
  },
  getTaskStatus: async (id: string, signal: AbortSignal) =>
    unwrapData(await typedApiClient.GET<ExportTask>('/export/tasks/{id}', { params: { path: { id } }, signal })),
  getDownloadUrl: async (id: string) =>
    apiClient.get<{ downloadUrl: string }>(`/export/tasks/${pathSegment(id)}/download`),
  getHistory: () => apiClient.get<ExportRecord[]>('/export/history'),
  getHistoryDownload: async (id: string) =>
    apiClient.get<{ downloadUrl: string; filename: string }>(`/export/history/${pathSegment(id)}/download`),
}
