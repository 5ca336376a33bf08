import { appLogger } from '../../log/appLogger'

/** What a photo tells of its making. Empty when it carries nothing readable. */
export interface ExifMetadata {
  shotAt?: Date
  latitude?: number
  longitude?: number
  cameraMake?: string
  cameraModel?: string
}

/** Must read the picked file: compression drops these records. */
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

/** "2026:03:05 09:07:11", on the clock of the place where the photo was taken. */
function parseExifTime(text = ''): Date | undefined {
  const date = new Date(text.replace(/^(\d+):(\d+):(\d+) /, '$1-$2-$3T'))
  return Number.isNaN(date.getTime()) ? undefined : date
}

/** Degrees, minutes and seconds; some cameras leave out the hemisphere, and then the reader doesn't compute them. */
export function decimalDegrees(parts: readonly unknown[] | null | undefined): number | undefined {
  const [degrees, minutes, seconds] = parts ?? []
  if (typeof degrees !== 'number' || typeof minutes !== 'number' || typeof seconds !== 'number') return undefined
  return degrees + minutes / 60 + seconds / 3600
}
