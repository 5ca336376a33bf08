import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { drawPicture, encodeCanvas, readPicture } from './readPicture'

/** Clipboards take PNG only. */
async function readAsPng(url: string): Promise<Blob> {
  const picture = await readPicture(url)
  return picture.type === 'image/png' ? picture : encodeCanvas(await drawPicture(picture), 'image/png')
}

/** True when it was copied, which the user is told; a failure is the caller's to tell. */
export async function copyImageToClipboard(url: string): Promise<boolean> {
  try {
    // Handed over before it is there: some browsers refuse a copy that begins long after the press.
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': readAsPng(url) })])
    toast.success('图片已复制到剪贴板')
    return true
  } catch (failure) {
    appLogger.warn('[copyImage] 复制图片失败', { error: failureText(failure) })
    return false
  }
}
