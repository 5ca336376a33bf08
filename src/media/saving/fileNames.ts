/** The lower-cased extension of a name or an address, without its query; empty when there is none. */
export function fileExtensionOf(nameOrUrl: string): string {
  const name = nameOrUrl.replace(/\?.*$/s, '')
  return /\.([^./\\]+)$/.exec(name)?.[1]?.toLowerCase() ?? ''
}

/** Replaces characters that some devices don't allow in file names. */
export const safeFileName = (name: string): string =>
  name
    .replace(/[\\/:*?"<>|]/g, '_')
    .replace(/^\.+/, '')
    .trim() || 'file'

/** "a.pdf" becomes "a (2).pdf" when the name is taken. */
export function numberedName(name: string, isTaken: (name: string) => boolean): string {
  const [, stem = name, ending = ''] = /^(.+?)(\.[^.]+)?$/s.exec(name) ?? []
  let free = name
  for (let at = 2; isTaken(free); at += 1) free = `${stem} (${at})${ending}`
  return free
}

const TYPES: Record<string, string> = {
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
  webp: 'image/webp',
  gif: 'image/gif',
  heic: 'image/heic',
  heif: 'image/heif',
  bmp: 'image/bmp',
  mp4: 'video/mp4',
  mov: 'video/quicktime',
  m4v: 'video/x-m4v',
  '3gp': 'video/3gpp',
  webm: 'video/webm',
  avi: 'video/x-msvideo',
  mkv: 'video/x-matroska',
  pdf: 'application/pdf',
}

export const mimeTypeOfName = (name: string): string => TYPES[fileExtensionOf(name)] ?? 'application/octet-stream'

/** The kind of a file. On phones, pictures and videos are saved in the photo library. */
export function savedKindOf(name: string, mimeType = ''): 'image' | 'video' | 'file' {
  const [kind] = (/^(image|video)\//.test(mimeType) ? mimeType : mimeTypeOfName(name)).split('/')
  return kind === 'image' || kind === 'video' ? kind : 'file'
}

/** The name with an extension that suits its content, if it has none of its own. */
export function nameWithExtension(name: string, mimeType: string): string {
  if (fileExtensionOf(name)) return name
  return `${name || 'file'}.${extensionOfType(mimeType)}`
}

function extensionOfType(type: string): string {
  if (type.startsWith('image/')) return ['png', 'webp', 'gif'].find((each) => type.includes(each)) ?? 'jpg'
  if (type.startsWith('video/')) return 'mp4'
  if (type.startsWith('audio/')) return 'mp3'
  return type === 'application/pdf' ? 'pdf' : 'bin'
}
