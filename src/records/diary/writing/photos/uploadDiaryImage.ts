import { isNetworkClassError } from '@/core/http/classifyError'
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
  /** Whether this device has it, from where it can go up with its diary. */
  keeping: Promise<boolean>
}

/** Makes a photo ready to go up, and has the device keep it: a closed app would lose what only the page has. */
export async function prepareDiaryImage(picked: File): Promise<ChosenPhoto> {
  const photo = await shrinkPhoto(picked).catch((failure: unknown) => {
    // What an iPhone takes this browser may not draw, and others do.
    if (failure instanceof UnknownPicture) return { file: picked, width: undefined, height: undefined }
    throw failure
  })
  // The server may have it already, and only the answer was lost: each try must be known as the same photo.
  const id = generateLocalId()
  const keeping = fileStorageService.saveFile(photo.file, 'image', id).then(Boolean, () => false)
  return { ...photo, id, keeping }
}

/** Brings a photo to the server. Without a link it waits on this device and goes up with its diary. */
export async function uploadDiaryImage({ id, file, width, height, keeping }: ChosenPhoto): Promise<DiaryPhoto> {
  if (networkStatusMonitor.canRequest() || !(await keeping))
    try {
      const photo = await uploadImageFile(file, file.name, id)
      // A diary may be on its way already that knows it by its name here.
      void keeping.then(() => fileStorageService.markSynced(id, photo.id, photo.url)).catch(() => undefined)
      return { ...photo, width, height }
    } catch (failure) {
      if (!isNetworkClassError(failure) || !(await keeping)) throw failure
    }
  appLogger.info('[CreateDiary] 图片离线暂存，待同步补传', { localId: id })
  return { id, url: '', width, height }
}
