import { appLogger } from '../../log/appLogger'

/** The date, place and camera of a photo. Empty if it has no readable metadata. */
export interface ExifMetadata {
  shotAt?: Date
  latitude?: number
  longitude?: number
  cameraMake?: string
  cameraModel?: string
}

/** Call this with the original file: compression removes the metadata. */
export async function extractExifMetadata(file: Blob): Promise<ExifMetadata> {
  try {
    const { load } = await import('exifreader')
    const { exif, gps } = load(await file.arrayBuffer(), { expanded: true, computed: true })
    if (!exif && !gps) return {}
    const hasPosition = typeof gps?.Latitude === 'number' && typeof gps.Longitude === 'number'
    return {
      shotAt: parseExifTime(exif?.DateTimeOriginal?.description),
      latitude: hasPosition ? gps.Latitude : decimalDegrees(exif?.GPSLatitude?.computed),
      longitude: hasPosition ? gps.Longitude : decimalDegrees(exif?.GPSLongitude?.computed),
      cameraMake: exif?.Make?.description || undefined,
      cameraModel: exif?.Model?.description || undefined,
    }
  } catch (error) {
    appLogger.debug('[extractExifMetadata] 提取 EXIF 数据失败', { error: String(error) })
    return {}
  }
}

/** Parses "2026:03:05 09:07:11", the local time at the place where the photo was taken. */
function parseExifTime(text = ''): Date | undefined {
  const date = new Date(text.replace(/^(\d+):(\d+):(\d+) /, '$1-$2-$3T'))
  return Number.isNaN(date.getTime()) ? undefined : date
}

/**
 * Converts degrees, minutes and seconds to a decimal number. The EXIF reader does this itself, but not for photos of
 * cameras that don't store the hemisphere.
 */
export function decimalDegrees(parts: readonly unknown[] | null | undefined): number | undefined {
  const [degrees, minutes, seconds] = parts ?? []
  if (typeof degrees !== 'number' || typeof minutes !== 'number' || typeof seconds !== 'number') return undefined
  return degrees + minutes / 60 + seconds / 3600
}
