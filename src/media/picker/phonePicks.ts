/*
 * Turns what the user picks in the phone's gallery or takes with its camera into `PickedImage`
 * objects. Gallery picks are capped and then read in order: videos may be compressed on the way,
 * photos come from a blob or a path. A file that can't be read becomes null and is reported by
 * name, while the rest go on. When the gallery or camera call itself rejects, for instance because
 * the user cancelled, the caller has to handle it.
 */
import type { CameraResultType, CameraSource } from '@capacitor/camera'
import type { PickedFile } from '@capawesome/capacitor-file-picker'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { readNativeFile } from '@/core/platform/readNativeFile'
import { base64ToBytes } from '@/core/text/base64'
import { isVideoFile } from '../files/isVideoFile'
import { capFileCount } from './capFileCount'
import { readPickedImage, type PickedImage } from './PickedImage'
import { resolvePickedVideo } from './resolvePickedVideo'

/**
 * `takePhoto` depends on `resultType`, since it reads only `dataUrl`. The strings are cast because
 * the enums are imported as types and have no values at runtime.
 */
const PHOTO_OPTIONS = {
  quality: 90,
  allowEditing: false,
  resultType: 'dataUrl' as CameraResultType,
  source: 'CAMERA' as CameraSource,
}

interface GalleryOptions {
  /**
   * Undefined means no limit.
   */
  maxSelect?: number
  acceptVideo: boolean
}

/** Lets the user choose files in the phone's own gallery. */
export async function pickFromGallery({ maxSelect, acceptVideo }: GalleryOptions): Promise<PickedImage[]> {
  const { filePicker } = nativePlugins
  // A `limit` of 0 lets the user choose any number; the cap is applied afterwards, where a toast
  // can explain it. Without `readData` the plugin doesn't send whole files as base64, and they are
  // read from their paths later.
  const options = { limit: 0, readData: false }
  const { files } = await (acceptVideo ? filePicker.pickMedia(options) : filePicker.pickImages(options))
  const chosen = capFileCount(files, maxSelect)
  const picked: PickedImage[] = []
  // Compressing a video on the phone may take more than a minute.
  const reading = chosen.some(isVideo) ? toast.loading('正在读取视频…') : undefined
  // `readPick` turns a failed photo read into null, but `readPickedImage` can still throw. The
  // `finally` removes the loading toast in that case too.
  try {
    // Files are read one after the other: twenty photos at once would fill a phone's memory.
    for (const each of chosen) {
      const file = await readPick(each)
      if (file) picked.push(await readPickedImage(file, new Date()))
      else toast.error(`「${each.name}」读取失败，请重新选择`)
    }
  } finally {
    if (reading !== undefined) toast.dismiss(reading)
  }
  return picked
}

const isVideo = ({ name, mimeType }: PickedFile): boolean => isVideoFile({ name, type: mimeType })

async function readPick(pick: PickedFile): Promise<File | null> {
  const { path = '', name, mimeType, size, blob } = pick
  if (isVideo(pick))
    return resolvePickedVideo({ path, name: name || 'video.mp4', mimeType: mimeType || 'video/mp4', size })
  // `||` and not `??`, because a phone may give an empty string, which must be replaced as well.
  const photo = { name: name || 'photo.jpg', mimeType: mimeType || 'image/jpeg' }
  if (blob) return new File([blob], photo.name, { type: photo.mimeType })
  try {
    return await readNativeFile({ uri: path, ...photo }, '图片')
  } catch (failure) {
    appLogger.error('[ImagePicker] 从 path fetch 图片失败', { error: failureText(failure) })
    return null
  }
}

/** Lets the user take a photo. Returns an empty list if the app may not use the camera. */
export async function takePhoto(): Promise<PickedImage[]> {
  if (!(await mayUseCamera())) return []
  const { dataUrl } = await nativePlugins.camera.getPhoto(PHOTO_OPTIONS)
  if (!dataUrl) return []
  // Base64 contains no comma, so the split gives exactly the head and the data. From
  // `data:image/png;base64,…` come the type `image/png` and the name `photo.png`.
  const [head = '', data = ''] = dataUrl.split(',')
  const type = /^data:([^;]+)/.exec(head)?.[1] ?? 'image/jpeg'
  const file = new File([base64ToBytes(data)], `photo.${type.slice('image/'.length)}`, { type })
  return [{ file, exif: { shotAt: new Date() } }]
}

/**
 * The two failures have opposite results. If the check fails, the camera is tried anyway and can
 * still refuse by itself; if the request fails, the photo is given up.
 */
async function mayUseCamera(): Promise<boolean> {
  const { camera } = nativePlugins
  try {
    if ((await camera.checkPermissions()).camera === 'granted') return true
  } catch (failure) {
    appLogger.warn('[ImagePicker] Failed to check permissions', { error: failureText(failure) })
    return true
  }
  try {
    return (await camera.requestPermissions({ permissions: ['camera'] })).camera === 'granted'
  } catch (failure) {
    appLogger.warn('[ImagePicker] Failed to request permissions', { error: failureText(failure) })
    return false
  }
}
