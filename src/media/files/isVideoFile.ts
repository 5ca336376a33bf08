import { isCodeFileName } from './codeLanguages'

const VIDEO_NAME = /\.(mp4|mov|m4v|avi|webm|mkv)$/i

/**
 * The name counts first, because phones often give no MIME type. Browsers report TypeScript files (.ts, .mts) as video,
 * so these are excluded.
 */
export const isVideoFile = ({ name, type }: Pick<File, 'name' | 'type'>): boolean =>
  VIDEO_NAME.test(name) || (type.startsWith('video/') && !isCodeFileName(name))
