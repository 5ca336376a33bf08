import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'

/** Files that lie on the server already; sending them there is `core/upload`. */
export const UploadApi = {
  getFileUrl: (id: string) => apiClient.get<{ url: string }>(`/upload/${pathSegment(id)}/url`),
  deleteFile: (id: string) => apiClient.delete<unknown>(`/upload/${pathSegment(id)}`),
  extractAudioFromVideo: <T>(videoFileId: string) => apiClient.post<T>('/upload/video/extract-audio', { videoFileId }),
}
