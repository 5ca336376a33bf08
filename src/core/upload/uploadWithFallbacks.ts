import { appLogger } from '../log/appLogger'
import { directUpload } from './directUpload'
import { multipartUpload } from './multipartUpload'
import { DirectUploadUnavailableError, MultipartUnavailableError } from './uploadErrors'
import type { UploadRecord, UploadRequest } from './uploadRequest'

/**
 * Tries a direct upload, then a multipart upload, then a single request. The next one is only tried if the server
 * doesn't support the one before: any other error ends the upload.
 */
export async function uploadWithFallbacks(
  upload: UploadRequest,
  postWhole: () => Promise<UploadRecord>,
): Promise<UploadRecord> {
  const { type } = upload
  const kind = type === 'video' ? '（视频）' : ''
  try {
    return await directUpload(upload)
  } catch (failure) {
    if (!(failure instanceof DirectUploadUnavailableError)) throw failure
    appLogger.warn(`[Upload] 直传不可用，回退分片上传${kind}`, { error: failure.message, type })
  }
  try {
    return await multipartUpload(upload)
  } catch (failure) {
    if (!(failure instanceof MultipartUnavailableError)) throw failure
    appLogger.warn(`[Upload] 分片上传不可用，回退单次上传${kind}`, { error: failure.message, type })
  }
  return postWhole()
}
