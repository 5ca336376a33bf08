import type { ImageViewerMetadata } from '@/core/navigation/imageViewerStore'
import { formatDateTimeWithSeconds } from '@/core/text/dateTexts'
import { formatFileSize } from '@/core/text/formatFileSize'

/** The rows of the details sheet: everything that is known about a picture. */
export function pictureFacts(metadata: ImageViewerMetadata): { label: string; value: string }[] {
  const { filename, createdAt, shotAt, locationName, cameraMake, cameraModel, size, width, height } = metadata
  const { sourcePath, storagePath, fileId } = metadata
  const camera = [cameraMake, cameraModel].map((part) => String(part ?? '').trim()).filter(Boolean)
  const facts: Record<string, string | null | undefined> = {
    文件名: filename,
    上传时间: createdAt && formatDateTimeWithSeconds(createdAt),
    拍摄时间: shotAt && formatDateTimeWithSeconds(shotAt),
    拍摄地点: locationName,
    拍摄设备: camera.join(' '),
    文件大小: size && size > 0 ? formatFileSize(size) : '',
    分辨率: width && height ? `${width} × ${height}` : '',
    格式: pictureFormat(metadata),
    上传路径: sourcePath,
    存储路径: storagePath,
    '文件 ID': fileId,
  }
  return Object.entries(facts)
    .map(([label, value]) => ({ label, value: value?.trim() ?? '' }))
    .filter(({ value }) => value)
}

function pictureFormat({ filename, mimeType }: ImageViewerMetadata): string {
  const extension = /\.([a-z0-9]{1,8})$/i.exec(filename ?? '')?.[1]?.toUpperCase()
  return extension && mimeType ? `${extension}（${mimeType}）` : (extension ?? mimeType ?? '')
}
