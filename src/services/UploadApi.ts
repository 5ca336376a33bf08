import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'

/** Files that lie on the server already; sending them there is `core/upload`. */
export const UploadApi = {
  getFileUrl: async (id: string) => apiClient.get<{ url: string }>(`/upload/${pathSegment(id)}/url`),
  deleteFile: async (id: string) => apiClient.delete(`/upload/${pathSegment(id)}`),
  extractAudioFromVideo: (videoFileId: string) => apiClient.post('/upload/video/extract-audio', { videoFileId }),
}
