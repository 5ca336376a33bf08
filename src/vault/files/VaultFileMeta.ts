import type { VaultFile } from '../api/VaultFile'

/** The descriptive fields of a file. In the private space they are encrypted. */
export interface VaultFileMeta {
  filename: string
  mimeType: string
  size: number
  duration?: number | null
  title?: string | null
  artist?: string | null
  album?: string | null
  width?: number | null
  height?: number | null
  aiDescription?: string | null
  aiSegments?: unknown
  subtitleText?: string | null
  subtitleSegments?: unknown
  cameraMake?: string | null
  cameraModel?: string | null
  originalSize?: number | null
  sourceFileId?: string | null
  shotAt?: string | null
  locationName?: string | null
  latitude?: number | string | null
  longitude?: number | string | null
}

const known = <T>(value: T | null | undefined): T | null => value ?? null

export const buildVaultFileMeta = (file: VaultFile): VaultFileMeta => ({
  filename: file.filename || '未命名文件',
  mimeType: file.mimeType || 'application/octet-stream',
  size: file.size,
  duration: known(file.duration),
  title: known(file.title),
  artist: known(file.artist),
  album: known(file.album),
  width: known(file.width),
  height: known(file.height),
  aiDescription: known(file.aiDescription),
  aiSegments: file.aiSegments,
  subtitleText: known(file.subtitleText),
  subtitleSegments: file.subtitleSegments,
  cameraMake: known(file.cameraMake),
  cameraModel: known(file.cameraModel),
  originalSize: file.originalSize ?? file.size,
  sourceFileId: known(file.sourceFileId),
  shotAt: known(file.shotAt),
  locationName: known(file.locationName),
  latitude: known(file.latitude),
  longitude: known(file.longitude),
})

export const buildLivePhotoVideoMeta = ({ filename, mimeType, size, duration }: VaultFile): VaultFileMeta => ({
  filename: filename || '实况视频.mov',
  mimeType: mimeType || 'video/quicktime',
  size,
  duration: known(duration),
})
