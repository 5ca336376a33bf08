import { attachmentKind } from '@/chat/engine/attachments/attachmentKinds'
import type { AttachmentEntry } from '@/chat/engine/attachments/pendingAttachments'
import { formatDurationClock } from '@/core/text/dateTexts'
import { messageOf } from '@/core/text/messageOf'
import type { MediaUploads } from '@/services/uploads/mediaUploads'
import { mediaParcel } from './mediaParcel'
import type { Parcel } from './Parcel'
import { toChatFile } from './toChatFile'
import { waitingFields } from './waitingFields'

interface ParcelOptions {
  uploads: MediaUploads
  isOnline: boolean
  /** The text of the message. The first jotting gets it. */
  text: string
}

/**
 * Divides the attachments of one message into jottings. Photos and videos become a single jotting only if the app is
 * online. When offline, they are sent later by the upload queue, which can't combine them.
 */
export function toParcels(
  entries: readonly AttachmentEntry[],
  { uploads, isOnline, text }: ParcelOptions,
): { entries: AttachmentEntry[]; parcel: Parcel }[] {
  const images = entries.filter((entry) => kindOf(entry) === 'image')
  const videos = entries.filter((entry) => kindOf(entry) === 'video')
  const others = entries.filter((entry) => !images.includes(entry) && !videos.includes(entry))
  const isSet = isOnline && images.length > 0 && videos.length > 0
  const media = isSet ? [entries.filter((entry) => !others.includes(entry))] : [images, ...videos.map((each) => [each])]
  return [...media.filter(({ length }) => length > 0), ...others.map((each) => [each])].map((group, at) => {
    const words = at ? '' : text
    const [first] = group
    const isMedia = !others.includes(first!)
    const parcel = isMedia
      ? mediaParcel(group, words, uploads)
      : fileParcel((first as FileEntry).file.file, words, uploads)
    return { entries: group, parcel }
  })
}

type FileEntry = Extract<AttachmentEntry, { kind: 'file' }>

const kindOf = (entry: AttachmentEntry): string => (entry.kind === 'image' ? 'image' : attachmentKind(entry.file.file))

/** Prepares an audio file or a document to be sent as one jotting. */
function fileParcel(file: File, text: string, uploads: MediaUploads): Parcel {
  const content = text || file.name
  const refusal = (failure: unknown) => messageOf(failure, '发送失败，请重试')
  if (attachmentKind(file) === 'audio')
    return {
      jotting: { ...waitingFields('file'), type: 'audio', content, audioUrl: URL.createObjectURL(file) },
      kept: [{ type: 'audio', files: [file], context: { content, isAudioFile: true } }],
      refusal,
      upload: async () => {
        const record = await uploads.uploadAudio(file, file.name)
        const duration = record.duration ?? 0
        const voiceDuration = formatDurationClock(duration)
        return {
          fileIds: [[record.id]],
          note: { hasVoice: true, isAudioFile: true, audioFileId: record.id, duration, voiceDuration },
          shown: { audioFileId: record.id, audioUrl: record.url, audioFile: toChatFile(record), duration },
        }
      },
    }
  return {
    jotting: { ...waitingFields('file'), type: 'file', content, fileFileId: '', uploadProgress: 0 },
    kept: [{ type: 'file', files: [file], context: { content } }],
    refusal,
    upload: async (change) => {
      const onProgress = (percent: number) => change({ uploadProgress: Math.round(percent) })
      const record = await uploads.uploadFile(file, { onProgress })
      return {
        fileIds: [[record.id]],
        note: { hasFile: true, fileId: record.id },
        shown: { fileFileId: record.id, fileUrl: record.url, fileFile: toChatFile(record), uploadProgress: undefined },
      }
    },
  }
}
