import {
  Clapperboard,
  File,
  FileArchive,
  FileCode,
  FileSpreadsheet,
  FileText,
  Globe,
  Image,
  MessagesSquare,
  Music,
  Package,
  Presentation,
  type LucideIcon,
} from 'lucide-react'
import { isWechatRecordZipName } from './chatRecordNames'
import { isCodeFileName } from './codeLanguages'

/** The kind of a file, according to its name. It decides how the file looks in a list and which preview opens it. */
export type FileKind =
  | 'image'
  | 'video'
  | 'audio'
  | 'code'
  | 'pdf'
  | 'docx'
  | 'xlsx'
  | 'ppt'
  | 'pptx'
  | 'text'
  | 'markdown'
  | 'html'
  | 'apk'
  | 'zip'
  | 'unsupported'

/** The app doesn't list the files in an archive above this size. */
export const ZIP_PREVIEW_MAX_BYTES = 5 * 1024 * 1024
/** A text file above this size can only be downloaded. A single file of an archive can't be opened above this size. */
export const TEXT_PREVIEW_MAX_BYTES = 10 * 1024 * 1024
/** A file of an unknown kind isn't opened as text above this size. */
export const TEXT_PROBE_MAX_BYTES = 5 * 1024 * 1024

export const IMAGE_EXTENSIONS: ReadonlySet<string> = new Set('jpg jpeg png gif webp bmp avif svg'.split(' '))
const VIDEO_EXTENSIONS: ReadonlySet<string> = new Set('mp4 m4v mov webm mkv avi 3gp'.split(' '))
const AUDIO_EXTENSIONS: ReadonlySet<string> = new Set('mp3 wav m4a aac ogg flac amr'.split(' '))

const KINDS = new Map<string, FileKind>([
  ['pdf', 'pdf'],
  ['docx', 'docx'],
  ['xlsx', 'xlsx'],
  ['ppt', 'ppt'],
  ['pptx', 'pptx'],
  ['txt', 'text'],
  ['csv', 'text'],
  ['md', 'markdown'],
  ['markdown', 'markdown'],
  ['html', 'html'],
  ['htm', 'html'],
  ['apk', 'apk'],
  ['zip', 'zip'],
])

/** The lower-cased text after the last dot; empty when there is none. */
export const fileExtension = (name: string): string => /\.([^.]+)$/s.exec(name)?.[1]?.toLowerCase() ?? ''

type MediaKind = 'image' | 'video' | 'audio'

function mediaKindOfExtension(extension: string): MediaKind | undefined {
  if (IMAGE_EXTENSIONS.has(extension)) return 'image'
  if (VIDEO_EXTENSIONS.has(extension)) return 'video'
  return AUDIO_EXTENSIONS.has(extension) ? 'audio' : undefined
}

/**
 * The MIME type counts more than the name, because phones choose names freely. Browsers report TypeScript files (.ts)
 * as video, so these are excluded.
 */
export function mediaKindOf(name: string, mimeType = ''): MediaKind | undefined {
  const typed = /^(image|video|audio)\//.exec(mimeType.toLowerCase())?.[1]
  if (typed === 'video' && isCodeFileName(name)) return undefined
  return (typed as MediaKind | undefined) ?? mediaKindOfExtension(fileExtension(name))
}

export const isMediaKind = (kind: FileKind): kind is MediaKind => kind in MEDIA_STYLES

export function fileKindFromName(name: string): FileKind {
  const extension = fileExtension(name)
  const media = mediaKindOfExtension(extension)
  if (media) return media
  return isCodeFileName(name) ? 'code' : (KINDS.get(extension) ?? 'unsupported')
}

export interface FileKindStyle {
  icon: LucideIcon
  label: string
}

const STYLES = new Map<string, FileKindStyle>([
  ['pdf', { icon: FileText, label: 'PDF' }],
  ['doc', { icon: FileText, label: 'Word' }],
  ['docx', { icon: FileText, label: 'Word' }],
  ['xls', { icon: FileSpreadsheet, label: 'Excel' }],
  ['xlsx', { icon: FileSpreadsheet, label: 'Excel' }],
  ['ppt', { icon: Presentation, label: 'PPT' }],
  ['pptx', { icon: Presentation, label: 'PPT' }],
  ['txt', { icon: FileText, label: '文本' }],
  ['md', { icon: FileText, label: '文本' }],
  ['markdown', { icon: FileText, label: '文本' }],
  ['csv', { icon: FileText, label: 'CSV' }],
  ['html', { icon: Globe, label: '网页' }],
  ['htm', { icon: Globe, label: '网页' }],
  ['apk', { icon: Package, label: '安装包' }],
  ['zip', { icon: FileArchive, label: '压缩包' }],
])

const MEDIA_STYLES: Record<MediaKind, FileKindStyle> = {
  image: { icon: Image, label: '图片' },
  video: { icon: Clapperboard, label: '视频' },
  audio: { icon: Music, label: '音频' },
}

/** How a file's card looks. The icons are neutral: photos are the only colourful thing in a list. */
export function fileKindStyle(name: string): FileKindStyle {
  const extension = fileExtension(name)
  const media = mediaKindOfExtension(extension)
  if (isWechatRecordZipName(name)) return { icon: MessagesSquare, label: '微信聊天记录' }
  if (media) return MEDIA_STYLES[media]
  if (isCodeFileName(name)) return { icon: FileCode, label: '代码' }
  return STYLES.get(extension) ?? { icon: File, label: '文件' }
}

/** Says what a tap on the card does. This text is shown after the file's size. */
export function fileKindHint(kind: FileKind, size?: number): string {
  if (kind === 'apk') return ' · 仅支持下载'
  if (kind === 'image') return ' · 点击查看大图'
  if (kind === 'video' || kind === 'audio') return ' · 点击播放'
  if (kind === 'zip') return size && size > ZIP_PREVIEW_MAX_BYTES ? ' · 仅支持下载' : ''
  if (kind !== 'unsupported') return ''
  return size && size <= TEXT_PROBE_MAX_BYTES ? ' · 可尝试以文本打开' : ' · 仅支持下载'
}

export function formatPreviewSize(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`
  const kilobytes = bytes / 1024
  return kilobytes < 1024 ? `${kilobytes.toFixed(1)} KB` : `${(kilobytes / 1024).toFixed(1)} MB`
}
