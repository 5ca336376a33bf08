import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { openExternalUrl } from '@/core/navigation/externalUrl'
import { twoDigits } from '@/core/text/twoDigits'
import { isAnimated } from '@/core/upload/media/isAnimated'
import { downloadBlob } from '../saving/downloadBlob'
import { nameWithExtension } from '../saving/fileNames'
import { drawPicture, encodeCanvas, readPicture } from './readPicture'

const QUALITY = 0.92
/** How many rows of pixels are read at a time. Reading a large photo as a whole would take too much memory. */
const BAND = 256

/** Downloads a picture through the browser. If its data can't be read, it is opened in a new tab instead. */
export async function downloadImage(url: string): Promise<'saved' | 'opened'> {
  const stem = downloadStem(url, new Date())
  let picture: Blob
  try {
    picture = await readPicture(url)
  } catch (failure) {
    appLogger.warn('[downloadImage] 图片代理失败，改为打开原图', { error: failureText(failure) })
    openExternalUrl(url)
    return 'opened'
  }
  const saved = await encode(picture).catch(() => picture)
  downloadBlob(saved, nameWithExtension(stem, saved.type))
  return 'saved'
}

/**
 * Encodes photos as JPEG, which is far smaller, but pictures with transparency as PNG: in a JPEG a black QR code on a
 * transparent background would become a black rectangle.
 */
async function encode(picture: Blob): Promise<Blob> {
  if (picture.type === 'image/jpeg' || (await isAnimated(picture))) return picture
  const canvas = await drawPicture(picture)
  return isSeeThrough(canvas) ? encodeCanvas(canvas, 'image/png') : encodeCanvas(canvas, 'image/jpeg', QUALITY)
}

function isSeeThrough(canvas: HTMLCanvasElement): boolean {
  const { width, height } = canvas
  const context = canvas.getContext('2d')!
  for (let top = 0; top < height; top += BAND) {
    const { data } = context.getImageData(0, top, width, Math.min(BAND, height - top))
    for (let at = 3; at < data.length; at += 4) if (data[at]! < 255) return true
  }
  return false
}

/** A file name made of the download time and the first characters of the picture's key in the object store. */
export function downloadStem(url: string, now: Date): string {
  const date = `${now.getFullYear()}${twoDigits(now.getMonth() + 1)}${twoDigits(now.getDate())}`
  const time = [now.getHours(), now.getMinutes(), now.getSeconds()].map(twoDigits).join('')
  const key = /\/\d{4}\/\d{2}\/\d{2}\/([0-9a-f]+)\./i.exec(url)?.[1]
  return ['velmorine', date, time, ...(key ? [key.slice(0, 8)] : [])].join('_')
}
