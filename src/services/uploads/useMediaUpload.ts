import { useState } from 'react'
import { createMediaUploads, IDLE, type MediaUploads, type MediaUploadState } from './mediaUploads'

/** A screen's uploads, and how far the running one is. */
export function useMediaUpload(): MediaUploadState & MediaUploads {
  const [state, setState] = useState(IDLE)
  const [uploads] = useState(() => createMediaUploads(setState))
  return { ...state, ...uploads }
}
