import { ignorePageLeaveErrors } from '@/core/activity/ignorePageLeaveErrors'
import type { MediaUploads } from './mediaUploads'

type Uploads = Pick<
  MediaUploads,
  'uploadLivePhotoOrImage' | 'uploadVideo' | 'uploadAudio' | 'uploadFile' | 'uploadVoiceRecording'
>

/** Uploads each file only once: if the message with the files is refused and sent again, it uses the same uploads. */
export function uploadOnce(uploads: Uploads): Uploads {
  const stored = new WeakMap<Blob, Promise<unknown>>()
  const once =
    <File extends Blob, Rest extends unknown[], Answer>(upload: (file: File, ...rest: Rest) => Promise<Answer>) =>
    (file: File, ...rest: Rest): Promise<Answer> => {
      const known = stored.get(file) as Promise<Answer> | undefined
      if (known) return known
      const answer = ignorePageLeaveErrors(() => upload(file, ...rest))
      stored.set(file, answer)
      answer.catch(() => stored.delete(file))
      return answer
    }
  return {
    uploadLivePhotoOrImage: once(uploads.uploadLivePhotoOrImage),
    uploadVideo: once(uploads.uploadVideo),
    uploadAudio: once(uploads.uploadAudio),
    uploadFile: once(uploads.uploadFile),
    uploadVoiceRecording: once(uploads.uploadVoiceRecording),
  }
}
