import { isVideoFile } from '@/media/files/isVideoFile'

const MEGABYTE = 1024 * 1024
export const VIDEO_ATTACHMENT_MAX_BYTES = 100 * MEGABYTE

const MAX_BYTES = { video: VIDEO_ATTACHMENT_MAX_BYTES, audio: 50 * MEGABYTE, document: 200 * MEGABYTE }
const AUDIO_NAME = /\.(mp3|wav|m4a|aac|ogg|flac|amr)$/i

export type AttachmentKind = keyof typeof MAX_BYTES

type Named = Pick<File, 'name' | 'type'>

/** Checks the file name too, because many phones pick files without a MIME type. */
export function attachmentKind({ name, type }: Named): AttachmentKind {
  if (type.startsWith('audio/') || AUDIO_NAME.test(name)) return 'audio'
  return isVideoFile({ name, type }) ? 'video' : 'document'
}

/** Returns an error message for the user if the file is too large, otherwise null. */
export function checkAttachmentSize(file: File): string | null {
  const limit = MAX_BYTES[attachmentKind(file)]
  return file.size > limit ? `「${file.name}」超过 ${limit / MEGABYTE}MB，无法发送` : null
}
