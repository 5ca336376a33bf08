import { isNotFound } from '@/core/http/ApiError'
import { setImageViewerCloseHook, type ImageViewerMetadata } from '@/core/navigation/imageViewerStore'
import { isLocalId } from '@/core/storage/localIds'
import { fileStorageService } from '@/localdata/files/fileStorageService'
import { openImageViewer } from '@/media/viewer/openImageViewer'
import { UploadApi } from '@/services/UploadApi'

/** A photo of a diary as the server describes it. */
export interface DiaryPhoto {
  id: string
  /** Empty until the photo is uploaded. */
  url: string
  thumbnailUrl?: string | null
  width?: number | null
  height?: number | null
  shotAt?: string
  locationName?: string
  livePhotoVideo?: { url?: string } | null
}

const describe = ({ id, thumbnailUrl, shotAt, locationName, livePhotoVideo }: DiaryPhoto): ImageViewerMetadata => ({
  ...(id && !isLocalId(id) && { fileId: id }),
  thumbnailSrc: thumbnailUrl ?? undefined,
  shotAt,
  locationName,
  livePhotoVideoUrl: livePhotoVideo?.url,
})

/** Opens the photos in the image viewer, including those that only this device has. */
export async function openDiaryPhotos(
  photos: readonly DiaryPhoto[],
  index: number,
  /** Called when one of the photos was deleted for good in the viewer. */
  onDeleted?: () => void,
): Promise<void> {
  const urls = await Promise.all(photos.map(addressOf))
  const metadataList = photos.map(describe)
  const aiDescriptions = photos.map(() => '')
  openImageViewer(urls[index] ?? '', urls, { explicitIndex: index, metadataList, aiDescriptions, onDeleted })
  const own = urls.filter((url) => url.startsWith('blob:'))
  if (own.length) setImageViewerCloseHook(() => own.forEach((url) => URL.revokeObjectURL(url)))
}

async function addressOf({ id, url }: DiaryPhoto): Promise<string> {
  if (url || !isLocalId(id)) return url
  return (await fileStorageService.getLocalUrl(id).catch(() => null)) ?? ''
}

/** Removes the photos that no longer exist on the server. */
export async function withoutDeletedPhotos<Photo extends DiaryPhoto>(photos: readonly Photo[]): Promise<Photo[]> {
  const isThere = async ({ id }: Photo) =>
    isLocalId(id) ||
    UploadApi.getFileUrl(id).then(
      () => true,
      (failure: unknown) => !isNotFound(failure),
    )
  const there = await Promise.all(photos.map(isThere))
  return photos.filter((_, at) => there[at])
}
