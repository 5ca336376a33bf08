import { ApiError } from '../http/ApiError'

/** Direct upload to the object storage is unavailable. A multipart upload is tried next. */
export class DirectUploadUnavailableError extends Error {
  override name = 'DirectUploadUnavailableError'
  constructor(message = '直传不可用') {
    super(message)
  }
}

/** Multipart upload is unavailable. The whole file is sent in one request instead. */
export class MultipartUnavailableError extends Error {
  override name = 'MultipartUnavailableError'
  constructor(message = '分片上传不可用') {
    super(message)
  }
}

/** The connection failed during an upload, or was too slow for it. */
export class UploadNetworkError extends ApiError {
  override name = 'UploadNetworkError'
  constructor(message = '上传失败，请检查网络连接') {
    super(message, 0, 'Network Error')
  }
}

export const UPLOAD_TIMED_OUT = '上传超时，请检查网络连接'

export const uploadCancelled = (): Error => Object.assign(new Error('上传已取消'), { name: 'AbortError' })

/** The error for an error response, with the server's message if there is one. */
export const uploadRefused = (status: number, body: string, fallback = '上传失败'): ApiError =>
  new ApiError(parseUploadErrorMessage(body, fallback), status)

export function parseUploadErrorMessage(body: string, fallback: string): string {
  try {
    type Said = string | string[] | undefined
    const { message, error } = JSON.parse(body) as { message?: Said; error?: { message?: Said } }
    const said = message ?? error?.message
    return (Array.isArray(said) ? said.join('；') : said) || fallback
  } catch {
    return fallback
  }
}
