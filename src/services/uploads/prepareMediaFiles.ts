import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import type { MediaUploadTask } from '@/localdata/db'
import { prepareVideoForUpload } from './prepareVideoForUpload'
import { shrinkPhoto } from './shrinkPhoto'

/** Compresses files that will be stored on this device. If that isn't possible, returns the originals. */
export async function prepareMediaFiles(type: MediaUploadTask['type'], files: readonly File[]): Promise<File[]> {
  if (type === 'image') return Promise.all(files.map(prepareImage))
  if (type === 'video') return Promise.all(files.slice(0, 1).map(prepareVideo))
  return [...files]
}

async function prepareImage(file: File): Promise<File> {
  try {
    return (await shrinkPhoto(file)).file
  } catch (failure) {
    appLogger.warn('[MediaPrepare] 图片压缩失败，回退原文件', { error: failureText(failure) })
    return file
  }
}

async function prepareVideo(file: File): Promise<File> {
  try {
    const ignore = () => undefined
    return (await prepareVideoForUpload(file, { onStart: ignore, onProgress: ignore })).file
  } catch (failure) {
    appLogger.warn('[MediaPrepare] 视频压缩失败，回退原文件', { error: failureText(failure) })
    return file
  }
}
