import { isNotFound } from '@/core/http/ApiError'
import { UploadApi } from '@/services/UploadApi'

/**
 * Whether a file is in the private space: then the public API doesn't find it. Undefined if the server can't be
 * reached.
 */
export async function isPrivateNow(fileId: string): Promise<boolean | undefined> {
  try {
    await UploadApi.getFileUrl(fileId)
    return false
  } catch (failure) {
    return isNotFound(failure) || undefined
  }
}
