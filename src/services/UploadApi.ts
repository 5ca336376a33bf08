import { apiClient } from '@/core/http/apiClient'
import { unlessGone } from '@/core/http/ApiError'
import { pathSegment } from '@/core/http/pathSegment'
import { changing } from '@/localdata/queryCache/recordsChanged'

/** Files that lie on the server already; sending them there is `core/upload`. */
export const UploadApi = {
  getFileUrl: async (id: string) => apiClient.get<{ url: string }>(`/upload/${pathSegment(id)}/url`),
  deleteFile: async (id: string) =>
    changing(apiClient.delete(`/upload/${pathSegment(id)}`), 'drive', 'album').catch(unlessGone),
  extractAudioFromVideo: (videoFileId: string) => apiClient.post('/upload/video/extract-audio', { videoFileId }),
}
