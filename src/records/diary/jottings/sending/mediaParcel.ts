import type { AttachmentEntry } from '@/chat/engine/attachments/pendingAttachments'
import type { SentMediaItem } from '@/chat/engine/attachments/sendingMedia'
import { extractVideoFirstFrame } from '@/chat/engine/send/extractVideoFirstFrame'
import type { ChatFile } from '@/chat/engine/types'
import { shouldUseLocalFallback } from '@/core/http/classifyError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import type { MediaUploads, VideoUploadOptions } from '@/services/uploads/mediaUploads'
import type { Jotting } from '../list/jotting'
import type { KeptFiles, Parcel, UploadedParcel } from './Parcel'
import { toChatFile } from './toChatFile'
import { waitingFields } from './waitingFields'

type ImageEntry = Extract<AttachmentEntry, { kind: 'image' }>

const isImage = (entry: AttachmentEntry): entry is ImageEntry => entry.kind === 'image'
const fileOf = (entry: AttachmentEntry): File => (isImage(entry) ? entry.image : entry.file).file
const idOf = (entry: AttachmentEntry): string => (isImage(entry) ? entry.image : entry.file).id
const urlOf = (entry: AttachmentEntry): string => (isImage(entry) ? entry.image.url : (entry.file.previewUrl ?? ''))

/**
 * Prepares photos, one video, or photos and videos together to be sent as one jotting. The files keep the user's order.
 */
export function mediaParcel(entries: readonly AttachmentEntry[], text: string, uploads: MediaUploads): Parcel {
  const images = entries.filter(isImage)
  const videos = entries.filter((entry) => !isImage(entry))
  const isSet = images.length > 0 && videos.length > 0
  const shape = isSet ? SHAPES.set : videos.length ? SHAPES.video : SHAPES.images
  const kept: KeptFiles[] = []
  if (images.length) {
    const photos = images.map(({ image: { exif, videoFile } }) => ({ exif, videoFile }))
    kept.push({ type: 'image', files: images.map(fileOf), context: { content: text || '[图片]', photos } })
  }
  for (const video of videos)
    kept.push({ type: 'video', files: [fileOf(video)], context: { content: isSet ? '' : text } })
  return {
    jotting: shape.waiting(entries, text),
    kept,
    ...(isSet && { isQueued: () => false }),
    refusal: shape.refusal,
    upload: (change, onCompressed) =>
      uploadMedia(entries, { uploads, isSet, text, show: shape.follow(entries, change), onCompressed }),
  }
}

type ShowItem = (place: number, patch: SentMediaItem) => void

interface Shape {
  waiting: (entries: readonly AttachmentEntry[], text: string) => Jotting
  /** Returns the function that shows the progress of each file in the list. */
  follow: (entries: readonly AttachmentEntry[], change: (patch: Partial<Jotting>) => void) => ShowItem
  refusal: Parcel['refusal']
}

const toItem = (entry: AttachmentEntry): SentMediaItem => ({
  kind: isImage(entry) ? 'image' : 'video',
  id: idOf(entry),
  url: urlOf(entry),
  uploading: true,
})

const SHAPES: Record<'images' | 'video' | 'set', Shape> = {
  images: {
    waiting: (entries, text) => ({
      ...waitingFields('image'),
      type: 'image',
      content: text || '[图片]',
      imageUrl: urlOf(entries[0]!),
      imageUrls: entries.map(urlOf),
      uploadedCount: 0,
    }),
    follow: (entries, change) => {
      const arrived = new Set<number>()
      return (place, { uploading }) => {
        if (uploading === false) change({ uploadedCount: arrived.add(place).size })
      }
    },
    refusal: () => '图片发送失败，请重试',
  },
  video: {
    waiting: ([video], text) => ({
      ...waitingFields('video'),
      type: 'video',
      content: text,
      videoFile: { id: '', filename: fileOf(video!).name },
      videoFileId: '',
      videoUrl: urlOf(video!),
    }),
    follow:
      (_, change) =>
      (_place, { progress, thumbUrl, width, height, duration }) =>
        change(given({ uploadProgress: progress, thumbnailUrl: thumbUrl, width, height, duration })),
    refusal: (failure) => {
      const text = messageOf(failure, '')
      const isConnectionError = !text || /failed to fetch|network ?error|load failed/i.test(text)
      return isConnectionError ? '视频上传失败，请检查网络后重试' : text
    },
  },
  set: {
    waiting: (entries, text) => ({
      ...waitingFields('video'),
      type: 'video',
      content: text,
      videoFile: { id: '', filename: fileOf(entries.find((entry) => !isImage(entry))!).name },
      videoFileId: '',
      mediaItems: entries.map(toItem),
    }),
    follow: (entries, change) => {
      const items = entries.map(toItem)
      return (place, patch) => {
        items[place] = { ...items[place], ...patch }
        change({ mediaItems: [...items] })
      }
    },
    refusal: (_, isUploaded) => (isUploaded ? '随记保存失败，请重试' : '图片和视频上传失败，请检查网络后重试'),
  },
}

/** Removes undefined fields, so that a patch doesn't overwrite known values with them. */
const given = <T extends object>(fields: T): Partial<T> =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Partial<T>

interface UploadOptions {
  uploads: MediaUploads
  isSet: boolean
  text: string
  show: ShowItem
  onCompressed: VideoUploadOptions['onCompressed']
}

/** Uploads photos first, because they are small. If one file is refused, the others are still uploaded. */
async function uploadMedia(
  entries: readonly AttachmentEntry[],
  { uploads, isSet, text, show, onCompressed }: UploadOptions,
): Promise<UploadedParcel> {
  const files: (ChatFile | undefined)[] = entries.map(() => undefined)
  let lastFailure: unknown
  for (const pass of [true, false])
    for (const [place, entry] of entries.entries()) {
      if (isImage(entry) !== pass) continue
      try {
        files[place] = await uploadOne(entry, { uploads, onCompressed }, (patch) => show(place, patch))
        show(place, { ...files[place], uploading: false })
      } catch (failure) {
        // If the connection is lost, the upload queue sends the whole jotting later. But the queue can't combine photos
        // and videos (`isSet`), so the ones that could not be uploaded go back to the composer.
        if (!isSet && shouldUseLocalFallback(failure)) throw failure
        appLogger.error('[PersistentNotes] 图片或视频上传失败', { error: failureText(failure), place })
        lastFailure = failure
        show(place, { uploading: false, uploadError: true })
      }
    }
  const arrived = entries.flatMap((entry, place) => (files[place] ? [{ entry, file: files[place] }] : []))
  if (!arrived.length) throw lastFailure
  const images = arrived.filter(({ entry }) => isImage(entry)).map(({ file }) => file)
  const videos = arrived.filter(({ entry }) => !isImage(entry)).map(({ file }) => file)
  const mediaOrder = arrived.map(({ file }) => file.id)
  return {
    note: {
      ...(images.length && { hasImage: true, imageFileIds: images.map(({ id }) => id) }),
      ...(videos.length && { hasVideo: true, videoFileId: videos[0]!.id }),
      ...(videos.length > 1 && { videoFileIds: videos.map(({ id }) => id) }),
      ...(isSet && { mediaOrder }),
      // A video without text gets its file name as text. Compressing the video may have changed the name, so the
      // uploaded file's name is used.
      ...(!isSet && !text && videos.length && { content: videos[0]!.filename }),
    },
    shown: {
      ...(images.length && { ...imageFields(images), ...(!videos.length && { type: 'image', mediaItems: undefined }) }),
      ...(videos.length && videoFields(videos)),
      ...(isSet &&
        videos.length && {
          mediaItems: arrived.map(({ entry, file }) => ({ ...toItem(entry), ...file, uploading: false })),
        }),
    },
    ...(arrived.length === entries.length && {
      fileIds: [...(images.length ? [images] : []), ...videos.map((video) => [video])].map((each) =>
        each.map(({ id }) => id),
      ),
    }),
    failedIds: entries.filter((_, place) => !files[place]).map(idOf),
  }
}

const imageFields = (images: readonly ChatFile[]): Partial<Jotting> => ({
  imageFileId: images[0]!.id,
  imageFileIds: images.map(({ id }) => id),
  imageUrl: images[0]!.url,
  imageUrls: images.map(({ url = '' }) => url),
  imageFiles: [...images],
})

const videoFields = (videos: readonly ChatFile[]): Partial<Jotting> => ({
  videoFileId: videos[0]!.id,
  videoUrl: videos[0]!.url,
  videoFile: videos[0],
  uploadProgress: undefined,
})

async function uploadOne(
  entry: AttachmentEntry,
  { uploads, onCompressed }: Pick<UploadOptions, 'uploads' | 'onCompressed'>,
  show: (patch: SentMediaItem) => void,
): Promise<ChatFile> {
  if (isImage(entry)) {
    const { file, videoFile, exif } = entry.image
    const { image, livePhotoVideo } = await uploads.uploadLivePhotoOrImage(file, { videoFile, exif })
    return { ...toChatFile(image), livePhotoVideo }
  }
  void extractVideoFirstFrame(entry.file.file).then(({ url, width, height, duration }) =>
    show(given({ thumbUrl: url ?? undefined, width: width || undefined, height: height || undefined, duration })),
  )
  const onProgress = (percent: number) => show({ progress: Math.round(percent) })
  return toChatFile(await uploads.uploadVideo(entry.file.file, { onProgress, onCompressed }))
}
