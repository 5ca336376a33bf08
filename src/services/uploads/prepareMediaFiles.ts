import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { prepareVideoForUpload } from './prepareVideoForUpload'
import { shrinkPhoto } from './shrinkPhoto'

/** Compresses photos or videos that the upload queue sends. If that isn't possible, returns the originals. */
export const prepareMediaFiles = (type: 'image' | 'video', files: readonly File[]): Promise<File[]> =>
  Promise.all(files.map(type === 'image' ? prepareImage : prepareVideo))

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
    const compress = async () => (await prepareVideoForUpload(file, { onStart: ignore, onProgress: ignore })).file
    const smaller = await compress()
    // The upload queue starts together with the app. The device is often too busy then, and the first attempt fails.
    return smaller === file ? await compress() : smaller
  } catch (failure) {
    appLogger.warn('[MediaPrepare] 视频压缩失败，回退原文件', { error: failureText(failure) })
    return file
  }
}
