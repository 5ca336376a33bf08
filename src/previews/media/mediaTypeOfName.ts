/** The local server imports this file too, so it must not import anything by `@/`. */

const TYPES: Record<string, string> = {
  svg: 'image/svg+xml',
  avif: 'image/avif',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  gif: 'image/gif',
  webp: 'image/webp',
  bmp: 'image/bmp',
  heic: 'image/heic',
  heif: 'image/heif',
  mp4: 'video/mp4',
  m4v: 'video/x-m4v',
  mov: 'video/quicktime',
  webm: 'video/webm',
  mkv: 'video/x-matroska',
  avi: 'video/x-msvideo',
  '3gp': 'video/3gpp',
  mp3: 'audio/mpeg',
  wav: 'audio/wav',
  m4a: 'audio/mp4',
  aac: 'audio/aac',
  ogg: 'audio/ogg',
  flac: 'audio/flac',
  amr: 'audio/amr',
}

const UNKNOWN = 'application/octet-stream'

/** The MIME type by the file name, for players and images. */
export const mediaTypeOfName = (path: string): string => TYPES[path.split('.').at(-1)!.toLowerCase()] ?? UNKNOWN

/** Adds the MIME type if it is missing, as in copies that were cached on a phone. */
export const withMediaType = (blob: Blob, name: string): Blob =>
  blob.type && blob.type !== UNKNOWN ? blob : new Blob([blob], { type: mediaTypeOfName(name) })
