import { toast } from 'sonner'
import { openExternalUrl } from '@/core/navigation/externalUrl'
import { isNativeApp } from '@/core/platform/platform'

const FRAME_STAYS_MS = 60_000

/**
 * Asks for the address of an archive and downloads it. A window of its own would stay open and empty, and one that
 * opens only after a slow answer is taken for an advertisement: a hidden frame has neither fault.
 */
export async function openDownload(ask: () => Promise<{ downloadUrl: string }>): Promise<void> {
  const { downloadUrl } = await ask()
  if (isNativeApp()) return openExternalUrl(downloadUrl)
  // A frame would run script from an address.
  if (!/^https?:$/.test(new URL(downloadUrl, window.location.href).protocol)) throw new Error('下载失败')
  const frame = document.createElement('iframe')
  frame.hidden = true
  frame.src = downloadUrl
  // An archive is saved and never shown. What loads is the page of a refusal.
  frame.onload = () => toast.error('下载失败')
  document.body.append(frame)
  setTimeout(() => frame.remove(), FRAME_STAYS_MS)
}
