import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { sets } from '@/core/http/writes'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'

/** Files that are already on the server. `core/upload` uploads new ones. */
export const UploadApi = {
  getFileUrl: async (id: string) => apiClient.get<{ url: string }>(`/upload/${pathSegment(id)}/url`),
  deleteFile: async (id: string) => refreshAfter(deleteOnce(`/upload/${pathSegment(id)}`), 'drive'),
  extractAudioFromVideo: (videoFileId: string) => sets.post('/upload/video/extract-audio', { videoFileId }),
}
