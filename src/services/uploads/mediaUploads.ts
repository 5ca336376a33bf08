import { appLogger } from '@/core/log/appLogger'
import { failureText, isAbortLikeError } from '@/core/log/networkFailures'
import { API_BASE_URL } from '@/core/platform/apiHost'
import { isDesktopWeb } from '@/core/platform/platform'
import { messageOf } from '@/core/text/messageOf'
import { getAudioDuration } from '@/core/upload/getAudioDuration'
import { UnknownPicture } from '@/core/upload/media/compressImage'
import { extractExifMetadata, type ExifMetadata } from '@/core/upload/media/extractExifMetadata'
import { postFormWithProgress } from '@/core/upload/postFormWithProgress'
import { uploadAudioAuto, uploadFileAuto, type AudioUploadOptions } from '@/core/upload/uploadAuto'
import { postUploadForm, postVideoForm } from '@/core/upload/uploadCalls'
import { MULTIPART_THRESHOLD_BYTES, type UploadRecord } from '@/core/upload/uploadRequest'
import { uploadWithFallbacks } from '@/core/upload/uploadWithFallbacks'
import { withNetworkRetry } from '@/core/upload/withNetworkRetry'
import { prepareVideoForUpload } from './prepareVideoForUpload'
import { shrinkPhoto } from './shrinkPhoto'
import { IDLE, type MediaUploadState } from './uploadState'

const COMPRESSING = { ...IDLE, isCompressing: true }
const UPLOADING = { ...IDLE, isUploading: true }
const DONE = { ...IDLE, progress: 100 }

type OnProgress = (percent: number) => void

interface FileUploadOptions {
  onProgress?: OnProgress
  folderId?: string
}

export interface VideoUploadOptions extends FileUploadOptions {
  /** Gets the file to upload and the original, which may be the same. The upload waits until this function resolves. */
  onCompressed?: (file: File, picked: File) => void | Promise<void>
  onCompressFailed?: (picked: File) => void
}

export interface LivePhotoUpload {
  image: UploadRecord
  livePhotoVideo: { id: string; url: string; size?: number; duration: number | null } | null
}

export type MediaUploads = ReturnType<typeof createMediaUploads>

/** Tells the album that there is a new picture. */
function announced<Answer>(stored: Answer): Answer {
  globalThis.dispatchEvent?.(new Event('picture-stored'))
  return stored
}

/** The upload functions of one screen. They prepare and send the picked files, and report the progress to `show`. */
export function createMediaUploads(show: (state: MediaUploadState) => void) {
  /** Runs an upload and shows its result. Failures are also thrown to the caller. A cancelled upload shows no error. */
  async function run<Result>(upload: () => Promise<Result>, label?: string, details?: object): Promise<Result> {
    try {
      const result = await upload()
      show(DONE)
      return result
    } catch (failure) {
      if (isAbortLikeError(failure)) show(IDLE)
      else {
        if (label) appLogger.error(`[Upload] ${label} error`, { message: failureText(failure), ...details })
        show({ ...IDLE, error: messageOf(failure, '上传失败') })
      }
      throw failure
    }
  }

  async function photoForm(field: string, photo: File, exif?: ExifMetadata): Promise<FormData> {
    show(COMPRESSING)
    const metadata = exif ?? (await extractExifMetadata(photo))
    const { file } = await shrinkPhoto(photo)
    const form = new FormData()
    form.append(field, file)
    if (Object.keys(metadata).length) form.append('exif', JSON.stringify(metadata))
    show(UPLOADING)
    return form
  }

  const uploadImage = (
    photo: File,
    exif?: ExifMetadata,
    { folderId, signal }: { folderId?: string; signal?: AbortSignal } = {},
  ): Promise<UploadRecord> =>
    run(async () => {
      const form = await photoForm('file', photo, exif)
      if (folderId) form.append('folderId', folderId)
      return announced(await postUploadForm('/upload/image', form, undefined, undefined, signal, photo))
    })

  const uploadLivePhoto = (
    photo: File,
    video: File,
    exif?: ExifMetadata,
    signal?: AbortSignal,
  ): Promise<{ image: UploadRecord; video: UploadRecord }> =>
    run(async () => {
      const form = await photoForm('image', photo, exif)
      form.append('video', video)
      return announced(await postUploadForm('/upload/live-photo', form, '实况照片上传失败', undefined, signal, photo))
    })

  /** If the browser can't decode the image, the original file is uploaded as a document. */
  const uploadImageOrFile = (
    photo: File,
    options: { folderId?: string },
  ): Promise<UploadRecord & { isDocument?: boolean }> =>
    uploadImage(photo, undefined, options).catch(async (failure: unknown) => {
      if (failure instanceof UnknownPicture) return { ...(await uploadFile(photo, options)), isDocument: true }
      throw failure
    })

  async function uploadLivePhotoOrImage(
    photo: File,
    { videoFile, exif, signal }: { videoFile?: File; exif?: ExifMetadata; signal?: AbortSignal } = {},
  ): Promise<LivePhotoUpload> {
    if (!videoFile) return { image: await uploadImage(photo, exif, { signal }), livePhotoVideo: null }
    const { image, video } = await uploadLivePhoto(photo, videoFile, exif, signal)
    const { id, url, size, duration = null } = video
    return { image, livePhotoVideo: { id, url, size, duration } }
  }

  const uploadAudio = (
    audio: Blob,
    fileName?: string,
    { duration, ...options }: AudioUploadOptions & { duration?: number } = {},
  ): Promise<UploadRecord> =>
    run(
      async () => {
        show(UPLOADING)
        const name = fileName?.trim() || `audio.${audioExtension(audio.type)}`
        return uploadAudioAuto(audio, name, await audioSeconds(audio, duration), options)
      },
      'audio',
      { fileName, blobSize: audio.size, blobType: audio.type },
    )

  const uploadVoiceRecording = (
    audio: Blob,
    duration: number,
    options: FileUploadOptions = {},
  ): Promise<UploadRecord> => uploadAudio(audio, undefined, { ...options, duration, purpose: 'recording' })

  const uploadFile = (file: File, { onProgress, folderId }: FileUploadOptions = {}): Promise<UploadRecord> =>
    run(
      () => {
        show(UPLOADING)
        return uploadFileAuto(file, onProgress, folderId)
      },
      'file',
      { fileName: file.name, fileSize: file.size, fileType: file.type },
    )

  function uploadVideo(picked: File, given: VideoUploadOptions | OnProgress = {}): Promise<UploadRecord> {
    const options = typeof given === 'function' ? { onProgress: given } : given
    const reportIn = (state: MediaUploadState) => (progress: number) => {
      show({ ...state, progress })
      options.onProgress?.(progress)
    }
    return run(async () => {
      show(IDLE)
      const { file, duration } = await prepareVideoForUpload(picked, {
        ...options,
        onStart: () => show(COMPRESSING),
        onProgress: reportIn(COMPRESSING),
      })
      show(UPLOADING)
      return sendVideo(file, duration || undefined, options.folderId, reportIn(UPLOADING))
    }, 'video')
  }

  return {
    uploadImage,
    uploadImageOrFile,
    uploadLivePhoto,
    uploadLivePhotoOrImage,
    uploadAudio,
    uploadVoiceRecording,
    uploadFile,
    uploadVideo,
  }
}

function audioExtension(mimeType: string): string {
  if (/mp4|m4a/.test(mimeType)) return 'm4a'
  return ['webm', 'wav', 'ogg', 'aac'].find((name) => mimeType.includes(name)) ?? 'mp3'
}

async function audioSeconds(audio: Blob, known = 0): Promise<number> {
  if (Number.isFinite(known) && known > 0) {
    appLogger.info('[Upload] audio duration from recorder', { duration: known })
    return known
  }
  const duration = await getAudioDuration(audio)
  appLogger.info('[Upload] audio duration', { duration, blobType: audio.type, blobSize: audio.size })
  return duration
}

function sendVideo(
  file: File,
  duration: number | undefined,
  folderId: string | undefined,
  onProgress: OnProgress,
): Promise<UploadRecord> {
  const postWhole = () => {
    const form = new FormData()
    form.append('file', file)
    if (duration) form.append('duration', String(duration))
    if (folderId) form.append('folderId', folderId)
    return isDesktopWeb()
      ? withNetworkRetry(
          (requestId) => postFormWithProgress(`${API_BASE_URL}/upload/video`, form, { onProgress, requestId }),
          file,
        )
      : postVideoForm(form, file)
  }
  if (file.size < MULTIPART_THRESHOLD_BYTES) return postWhole()
  const { name: filename, type } = file
  const upload = {
    type: 'video',
    file,
    filename,
    mimeType: type || 'video/mp4',
    duration,
    folderId,
    onProgress,
  } as const
  return uploadWithFallbacks(upload, postWhole)
}
