import { isNotFound } from '@/core/http/ApiError'
import { UploadApi } from '@/services/UploadApi'

/** Outside the private space a file that lies there is not to be found. Undefined while the server can't be heard. */
export async function isPrivateNow(fileId: string): Promise<boolean | undefined> {
  try {
    await UploadApi.getFileUrl(fileId)
    return false
  } catch (failure) {
    return isNotFound(failure) || undefined
  }
}
