import { useImageViewerStore, type ImageViewerMetadata } from '@/core/navigation/imageViewerStore'
import { setImageViewerCloseHook } from '@/core/navigation/imageViewerStore'
import { isLocalId } from '@/core/storage/localIds'
import { fileStorageService } from '@/localdata/files/fileStorageService'

/** A photo of a diary as the server describes it. */
export interface DiaryPhoto {
  id: string
  /** Empty while the photo waits on this device. */
  url: string
  shotAt?: string
  locationName?: string
  livePhotoVideo?: { url?: string } | null
}

const describe = ({ id, shotAt, locationName, livePhotoVideo }: DiaryPhoto): ImageViewerMetadata => ({
  ...(id && { fileId: id }),
  shotAt,
  locationName,
  livePhotoVideoUrl: livePhotoVideo?.url,
})

/** Shows the photos on the whole screen, those of this device too. */
export async function openDiaryPhotos(photos: readonly DiaryPhoto[], index: number): Promise<void> {
  const urls = await Promise.all(photos.map(addressOf))
  const metadataList = photos.map(describe)
  useImageViewerStore.getState().open({
    ...metadataList[index],
    url: urls[index] ?? '',
    urls,
    index,
    metadataList,
    aiDescriptions: photos.map(() => ''),
  })
  const own = urls.filter((url) => url.startsWith('blob:'))
  if (own.length) setImageViewerCloseHook(() => own.forEach((url) => URL.revokeObjectURL(url)))
}

async function addressOf({ id, url }: DiaryPhoto): Promise<string> {
  if (url || !isLocalId(id)) return url
  return (await fileStorageService.getLocalUrl(id).catch(() => null)) ?? ''
}
