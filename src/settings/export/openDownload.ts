import { toast } from 'sonner'
import { openExternalUrl } from '@/core/navigation/externalUrl'
import { isNativeApp } from '@/core/platform/platform'

const FRAME_STAYS_MS = 60_000

/**
 * Requests the URL of an archive and downloads it in a hidden frame. A new window would stay open and empty, and the
 * browser would block it as a popup after a slow response.
 */
export async function openDownload(ask: () => Promise<{ downloadUrl: string }>): Promise<void> {
  const { downloadUrl } = await ask()
  if (isNativeApp()) return openExternalUrl(downloadUrl)
  // A `javascript:` URL would be executed in the frame.
  if (!/^https?:$/.test(new URL(downloadUrl, window.location.href).protocol)) throw new Error('下载失败')
  const frame = document.createElement('iframe')
  frame.hidden = true
  frame.src = downloadUrl
  // A download fires no load event. If the frame loads a page, it is an error page.
  frame.onload = () => toast.error('下载失败')
  document.body.append(frame)
  setTimeout(() => frame.remove(), FRAME_STAYS_MS)
}
