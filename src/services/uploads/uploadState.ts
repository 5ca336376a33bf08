/** The state of an upload, for the screen. */
export interface MediaUploadState {
  isUploading: boolean
  /** 0 to 100, for the current step (compressing or uploading). */
  progress: number
  error: string | null
  isCompressing: boolean
}

export const IDLE: MediaUploadState = { isUploading: false, progress: 0, error: null, isCompressing: false }
