import { API_BASE_URL } from '../platform/apiHost'
import { postFormWithProgress } from './postFormWithProgress'
import { MULTIPART_THRESHOLD_BYTES, type UploadRecord, type UploadRequest } from './uploadRequest'
import { uploadWithFallbacks } from './uploadWithFallbacks'
import { withNetworkRetry } from './withNetworkRetry'

/** Sends a small file in one request, because direct and multipart uploads need several. */
function uploadBySize(
  upload: UploadRequest,
  postWhole: (requestId: string) => Promise<UploadRecord>,
): Promise<UploadRecord> {
  const post = () => withNetworkRetry(postWhole, upload.file)
  return upload.file.size >= MULTIPART_THRESHOLD_BYTES ? uploadWithFallbacks(upload, post) : post()
}

export function uploadFileAuto(
  file: File,
  onProgress?: (percent: number) => void,
  folderId?: string,
): Promise<UploadRecord> {
  const { name: filename, type } = file
  const mimeType = type || 'application/octet-stream'
  return uploadBySize({ type: 'file', file, filename, mimeType, onProgress, folderId }, (requestId) => {
    const form = new FormData()
    form.append('file', file)
    if (folderId) form.append('folderId', folderId)
    return postFormWithProgress(`${API_BASE_URL}/upload/file`, form, { timeoutMs: 120_000, onProgress, requestId })
  })
}

export interface AudioUploadOptions {
  onProgress?: (percent: number) => void
  folderId?: string
  purpose?: string
}

export function uploadAudioAuto(
  file: Blob,
  filename: string,
  seconds: number,
  { onProgress, folderId, purpose }: AudioUploadOptions = {},
): Promise<UploadRecord> {
  const duration = Math.round(seconds)
  const mimeType = file.type || 'audio/mpeg'
  return uploadBySize(
    { type: 'audio', file, filename, mimeType, duration, onProgress, folderId, purpose },
    (requestId) => {
      const form = new FormData()
      form.append('file', file, filename)
      form.append('duration', String(duration))
      if (folderId) form.append('folderId', folderId)
      if (purpose) form.append('purpose', purpose)
      return postFormWithProgress(`${API_BASE_URL}/upload/audio`, form, { onProgress, requestId })
    },
  )
}
