/** For files of this size and larger, direct and multipart uploads are tried first. */
export const MULTIPART_THRESHOLD_BYTES = 5 * 1024 * 1024

export interface UploadRequest {
  type: 'file' | 'audio' | 'video'
  file: Blob
  filename: string
  mimeType: string
  /** Whole seconds. */
  duration?: number
  folderId?: string
  /** "recording" marks a voice recording. */
  purpose?: string
  onProgress?: (percent: number) => void
  signal?: AbortSignal
}

/** The server's record of a finished upload. */
export interface UploadRecord {
  id: string
  url: string
  key?: string
  filename?: string
  mimeType?: string
  size?: number
  duration?: number | null
  width?: number | null
  height?: number | null
  [detail: string]: unknown
}
