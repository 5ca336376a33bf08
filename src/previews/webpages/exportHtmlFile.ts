import { isNativeApp } from '@/core/platform/platform'
import { sanitizeFileName } from '@/media/files/deviceFileNames'
import { shareWithAppChooser } from '@/media/files/fileActions'
import { downloadBlob } from '@/media/saving/downloadBlob'
import { resolveWebPageAssetRefs } from './webPageLinks'

/** Hands a page to the user as a file, with its pictures: by the phone's share sheet, or as a download. */
export async function exportHtmlFile(title: string, html: string): Promise<void> {
  const name = `${sanitizeFileName(title || '网页')}.html`
  const file = new Blob([resolveWebPageAssetRefs(html)], { type: 'text/html;charset=utf-8' })
  if (isNativeApp()) await shareWithAppChooser(file, name)
  else downloadBlob(file, name)
}
