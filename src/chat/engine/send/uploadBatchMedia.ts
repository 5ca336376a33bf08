import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import type { UploadRecord } from '@/core/upload/uploadRequest'
import type { AttachmentEntry } from '../attachments/pendingAttachments'
import type { SentMediaItem } from '../attachments/sendingMedia'
import { extractVideoFirstFrame } from './extractVideoFirstFrame'
import type { TurnChat } from './TurnChat'

/** Uploads the images first, because they are small, and then the videos. The result has the same order as `media`. */
export async function uploadBatchMedia(
  chat: TurnChat,
  media: readonly AttachmentEntry[],
  show: (place: number, patch: SentMediaItem) => void,
): Promise<{ id?: string }[]> {
  const uploads = media.map((): { id?: string } => ({}))
  const films = media.map(async (entry, at) => {
    if (entry.kind === 'image') return
    const { url, width, height, duration } = await extractVideoFirstFrame(entry.file.file)
    show(at, {
      ...(url && { thumbUrl: url }),
      ...(width && height && { width, height }),
      ...(duration && { duration }),
    })
  })
  await Promise.all(films)

  const upload = async (entry: AttachmentEntry, at: number) => {
    try {
      const [record, livePhotoVideo] = await uploadEntry(chat, entry, (progress) => show(at, { progress }))
      const { id, url } = record
      const thumbUrl = record.thumbnailUrl as string | undefined
      uploads[at] = { id }
      show(at, { id, url, livePhotoVideo, uploading: false, ...(thumbUrl && { thumbUrl }) })
      releaseLocal(entry)
    } catch (failure) {
      appLogger.error(entry.kind === 'image' ? '[AIChat] 附件批次图片上传失败' : '[AIChat] 附件批次视频上传失败', {
        error: failureText(failure),
      })
      show(at, { uploading: false, uploadError: true })
    }
  }
  for (const kind of ['image', 'file'])
    for (const [at, entry] of media.entries()) if (entry.kind === kind) await upload(entry, at)
  return uploads
}

type LivePhotoVideo = SentMediaItem['livePhotoVideo']

async function uploadEntry(
  chat: TurnChat,
  entry: AttachmentEntry,
  onProgress: (percent: number) => void,
): Promise<[UploadRecord, LivePhotoVideo]> {
  if (entry.kind === 'file')
    return [await chat.uploadVideo(entry.file.file, { onProgress: (percent) => onProgress(Math.round(percent)) }), null]
  const { file, videoFile, exif } = entry.image
  const { image, livePhotoVideo } = await chat.uploadLivePhotoOrImage(file, { videoFile, exif })
  return [image, livePhotoVideo]
}

/** Revokes the object URL of an image. The URL of a video stays valid, because an open player may still use it. */
function releaseLocal(entry: AttachmentEntry): void {
  if (entry.kind === 'image' && entry.image.url) URL.revokeObjectURL(entry.image.url)
}
