/** How far an upload is, as its screen shows it. */
export interface MediaUploadState {
  isUploading: boolean
  /** 0 to 100, of the running step. */
  progress: number
  error: string | null
  isCompressing: boolean
}

export const IDLE: MediaUploadState = { isUploading: false, progress: 0, error: null, isCompressing: false }
