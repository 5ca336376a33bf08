import { shouldSendLater } from '@/core/http/classifyError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { generateLocalId } from '@/core/storage/localIds'
import { UnknownPicture } from '@/core/upload/media/compressImage'
import { uploadImageFile } from '@/core/upload/uploadFileByKind'
import { fileStorageService } from '@/localdata/files/fileStorageService'
import { shrinkPhoto } from '@/services/uploads/shrinkPhoto'
import type { DiaryPhoto } from '../../reading/diaryPhotos'

export interface ChosenPhoto extends Pick<DiaryPhoto, 'id' | 'width' | 'height'> {
  file: File
  /** Whether this device could store the file. It can then be uploaded later with its diary. */
  keeping: Promise<boolean>
}

/** Prepares a photo for the upload, and stores it on this device, so that closing the app doesn't lose it. */
export async function prepareDiaryImage(picked: File): Promise<ChosenPhoto> {
  const photo = await shrinkPhoto(picked).catch((failure: unknown) => {
    // This browser can't draw some formats, such as those of iPhones. The original is uploaded then, because other
    // browsers may be able to show it.
    if (failure instanceof UnknownPicture) return { file: picked, width: undefined, height: undefined }
    throw failure
  })
  // Each attempt to upload the photo uses this id. If only the response was lost, the server recognises the photo.
  const id = generateLocalId()
  const keeping = fileStorageService.saveFile(photo.file, 'image', id).then(Boolean, () => false)
  return { ...photo, id, keeping }
}

/** Uploads a photo. Offline it stays on this device and is uploaded with its diary. */
export async function uploadDiaryImage({ id, file, width, height, keeping }: ChosenPhoto): Promise<DiaryPhoto> {
  if (networkStatusMonitor.canRequest() || !(await keeping))
    try {
      const photo = await uploadImageFile(file, file.name, id)
      // Stores the server's id of the photo, because a diary that is being sent may still refer to the photo by its
      // local id.
      void keeping.then(() => fileStorageService.markSynced(id, photo.id, photo.url)).catch(() => undefined)
      return { ...photo, width, height }
    } catch (failure) {
      if (!shouldSendLater(failure) || !(await keeping)) throw failure
    }
  appLogger.info('[CreateDiary] 图片离线暂存，待同步补传', { localId: id })
  return { id, url: '', width, height }
}
