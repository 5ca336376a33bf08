import { isCodeFileName } from '@/media/files/codeLanguages'

const MEGABYTE = 1024 * 1024
export const VIDEO_ATTACHMENT_MAX_BYTES = 100 * MEGABYTE

const MAX_BYTES = { video: VIDEO_ATTACHMENT_MAX_BYTES, audio: 50 * MEGABYTE, document: 200 * MEGABYTE }
const AUDIO_NAME = /\.(mp3|wav|m4a|aac|ogg|flac|amr)$/i
const VIDEO_NAME = /\.(mp4|mov|m4v|avi|webm|mkv)$/i

export type AttachmentKind = keyof typeof MAX_BYTES

type Named = Pick<File, 'name' | 'type'>

/** Phones hand over many files without a type: then the name decides. */
export function attachmentKind({ name, type }: Named): AttachmentKind {
  if (type.startsWith('audio/') || AUDIO_NAME.test(name)) return 'audio'
  return isVideoFile({ name, type }) ? 'video' : 'document'
}

/** Browsers take TypeScript (.ts, .mts) for an MPEG stream. */
export const isVideoFile = ({ name, type }: Named): boolean =>
  VIDEO_NAME.test(name) || (type.startsWith('video/') && !isCodeFileName(name))

/** What to tell the user of a file that is too large; null for any other. */
export function checkAttachmentSize(file: File): string | null {
  const limit = MAX_BYTES[attachmentKind(file)]
  return file.size > limit ? `「${file.name}」超过 ${limit / MEGABYTE}MB，无法发送` : null
}
