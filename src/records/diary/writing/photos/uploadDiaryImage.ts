import { toast } from 'sonner'
import { isNetworkClassError } from '@/core/http/classifyError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { generateLocalId } from '@/core/storage/localIds'
import { messageOf } from '@/core/text/messageOf'
import { UnknownPicture } from '@/core/upload/media/compressImage'
import { uploadImageFile } from '@/core/upload/uploadFileByKind'
import { fileStorageService } from '@/localdata/files/fileStorageService'
import { shrinkPhoto } from '@/services/uploads/shrinkPhoto'
import type { DiaryPhoto } from '../../reading/diaryPhotos'

/** Brings a photo to the server. Without a link it waits on this device and goes up with its diary. */
export async function uploadDiaryImage(picked: File): Promise<DiaryPhoto | undefined> {
  try {
    const {
      file: photo,
      width,
      height,
    } = await shrinkPhoto(picked).catch((failure: unknown) => {
      // What an iPhone takes this browser may not draw, and others do.
      if (failure instanceof UnknownPicture) return { file: picked, width: undefined, height: undefined }
      throw failure
    })
    // The server may have it already, and only the answer was lost: the next try must be known as the same photo.
    const id = generateLocalId()
    if (networkStatusMonitor.canRequest()) {
      try {
        return { ...(await uploadImageFile(photo, photo.name, id)), width, height }
      } catch (failure) {
        if (!isNetworkClassError(failure)) throw failure
      }
    }
    await fileStorageService.saveFile(photo, 'image', id)
    appLogger.info('[CreateDiary] 图片离线暂存，待同步补传', { localId: id })
    return { id, url: '', width, height }
  } catch (failure) {
    appLogger.error('[CreateDiary] Failed to upload image', { error: failureText(failure) })
    // Among many photos a missing one is easily overlooked.
    toast.error(`「${picked.name}」未能加入日记`, { description: messageOf(failure, '') || undefined })
    return undefined
  }
}
