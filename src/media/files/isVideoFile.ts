import { isCodeFileName } from './codeLanguages'

const VIDEO_NAME = /\.(mp4|mov|m4v|avi|webm|mkv)$/i

/** Phones hand over many files without a type, and browsers take TypeScript (.ts, .mts) for an MPEG stream. */
export const isVideoFile = ({ name, type }: Pick<File, 'name' | 'type'>): boolean =>
  VIDEO_NAME.test(name) || (type.startsWith('video/') && !isCodeFileName(name))
