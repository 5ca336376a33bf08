import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { drawPicture, encodeCanvas, readPicture } from './readPicture'

/** Returns the picture as PNG, because clipboards accept no other format. */
async function readAsPng(url: string): Promise<Blob> {
  const picture = await readPicture(url)
  return picture.type === 'image/png' ? picture : encodeCanvas(await drawPicture(picture), 'image/png')
}

/** Copies a picture and confirms it with a toast. Returns false on a failure, which the caller has to report. */
export async function copyImageToClipboard(url: string): Promise<boolean> {
  try {
    // `ClipboardItem` gets a promise: some browsers refuse to copy if `write` is called too long after the click.
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': readAsPng(url) })])
    toast.success('图片已复制到剪贴板')
    return true
  } catch (failure) {
    appLogger.warn('[copyImage] 复制图片失败', { error: failureText(failure) })
    return false
  }
}
