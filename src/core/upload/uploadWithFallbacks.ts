import { appLogger } from '../log/appLogger'
import { directUpload } from './directUpload'
import { multipartUpload } from './multipartUpload'
import { DirectUploadUnavailableError, MultipartUnavailableError } from './uploadErrors'
import type { UploadRecord, UploadRequest } from './uploadRequest'

/** The object store first, then parts, then one post: a refusal ends the upload, a way that is closed only itself. */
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
