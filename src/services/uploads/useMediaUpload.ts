import { useState } from 'react'
import type { MediaUploads } from './mediaUploads'
import { IDLE, type MediaUploadState } from './uploadState'

/** The upload functions for a screen, and the state of the running upload. */
export function useMediaUpload(): MediaUploadState & MediaUploads {
  const [state, setState] = useState(IDLE)
  const [uploads] = useState(() => lazyUploads(setState))
  return { ...state, ...uploads }
}

/** Loads the code for uploads only when the first upload starts, so that composers open faster. */
export function lazyUploads(show: (state: MediaUploadState) => void): MediaUploads {
  const load = async () => (await import('./mediaUploads')).createMediaUploads(show)
  return {
    uploadImage: async (...given) => (await load()).uploadImage(...given),
    uploadImageOrFile: async (...given) => (await load()).uploadImageOrFile(...given),
    uploadLivePhoto: async (...given) => (await load()).uploadLivePhoto(...given),
    uploadLivePhotoOrImage: async (...given) => (await load()).uploadLivePhotoOrImage(...given),
    uploadAudio: async (...given) => (await load()).uploadAudio(...given),
    uploadVoiceRecording: async (...given) => (await load()).uploadVoiceRecording(...given),
    uploadFile: async (...given) => (await load()).uploadFile(...given),
    uploadVideo: async (...given) => (await load()).uploadVideo(...given),
  }
}
