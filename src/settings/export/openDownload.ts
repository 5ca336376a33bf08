import { openExternalUrl } from '@/core/navigation/externalUrl'
import { isNativeApp } from '@/core/platform/platform'

/**
 * Asks for the address of an archive and opens it. The window is there from the press on: one that opened only after a
 * slow answer would be taken for an advertisement, and blocked without a word.
 */
export async function openDownload(ask: () => Promise<{ downloadUrl: string }>): Promise<void> {
  const opened = isNativeApp() ? null : window.open('', '_blank')
  try {
    const { downloadUrl } = await ask()
    if (opened) {
      opened.opener = null
      opened.location.href = downloadUrl
    } else openExternalUrl(downloadUrl)
  } catch (failure) {
    opened?.close()
    throw failure
  }
}
